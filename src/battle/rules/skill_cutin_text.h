// The words of a skill's cut-in: its name and what it does. The cut-in's animation says when they show.
#pragma once

#include <string>

#include "app/widgets/screen.h"
#include "app/widgets/zqss_player.h"

namespace Battle {

// The look of a skill's name wherever it is announced.
ZQLabelTTF* addSkillLabel(engine::Node* parent, const std::string& text, const screen::Placement& placement,
                          engine::Color color = engine::kWhite);

// At the animation's end it takes the player, the labels and itself away.
class SkillTriggerCutinText : public engine::Node, public ZQSSPlayerDelegate {
public:
    // Hides both.
    static SkillTriggerCutinText* create(ZQLabelTTF* name, ZQLabelTTF* text);

    void onUserData(SSPlayer* player, SSUserDataEventArgs* args) override;
    void onPlayEnd(SSPlayer* player, SSPlayEndEventArgs* args) override;

private:
    void hideLabels();

    engine::Ref<ZQLabelTTF> name_, text_;
};

}  // namespace Battle
