#include "app/widgets/animations.h"

namespace screen {

ZQSSPlayer* addAnimation(engine::Node* parent, const std::string& file, int loops, const Placement& placement,
                         const SSPlayer::Replacements& pictures) {
    return add(parent, ZQSSPlayer::create(file, pictures, nullptr, loops), placement);
}

ZQSSPlayer* playAnimation(engine::Node* parent, const std::string& file, int loops,
                          const Placement& placement, const SSPlayer::Replacements& pictures) {
    ZQSSPlayer* const player = addAnimation(parent, file, loops, placement, pictures);
    if (player) player->play();
    return player;
}

}  // namespace screen
