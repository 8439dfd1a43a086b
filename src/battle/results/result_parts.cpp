#include "battle/results/result_parts.h"

using namespace engine;

namespace BattleResultParts {

Point pointInNode(const Node* node, float x, float y) {
    return {x * node->getContentSize().width, y * node->getContentSize().height};
}

Point pointInWindow(float x, float y) {
    return {x * screen::size().width, y * screen::size().height};
}

BitmapLabel* addNumber(Node* parent, const std::string& text, const Color& color,
                       const screen::Placement& placement) {
    BitmapLabel* const label = screen::addNumber(parent, text, placement);
    label->setColor(color);
    return label;
}

void FadingSprite::setOpacity(unsigned char opacity) {
    Sprite::setOpacity(opacity);
    for (const Ref<Node>& child : getChildren())
        if (auto* const tinted = dynamic_cast<Tinted*>(child.get())) tinted->setOpacity(opacity);
}

void showAtOnce(Sprite* fading) {
    if (!fading) return;
    fading->stopAllActions();
    fading->setOpacity(kOpaque);
}

// ---- Animations

void showAndPlay(SSPlayer* player) {
    if (!player) return;
    player->setVisible(true);
    player->play();
}

void fastForward(SSPlayer& player, int frame, const std::function<void(const std::string&)>& onCue) {
    std::vector<SSUserData> marks;
    std::vector<std::string> cues;
    // Start at the next frame, because the current frame has already sent its cues.
    for (int next = static_cast<int>(player.m_playingFrame) + 1; next <= frame; ++next) {
        player.m_playingFrame = static_cast<float>(next);
        player.getFrameUserData(next, marks);
        for (const SSUserData& mark : marks)
            if (mark.text) ZQSSPlayerDelegate::parseUserData(mark.text, ",", &cues);
    }
    for (const std::string& cue : cues) onCue(cue);
}

}  // namespace BattleResultParts
