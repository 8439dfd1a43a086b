// The labels of a skill's cut-in animation: the skill's name and description. Cues in the animation show and
// hide them.
#pragma once

#include <string>

#include "app/widgets/screen.h"
#include "app/widgets/zqss_player.h"

namespace Battle {

// Adds a label in the style used to announce skills.
ZQLabelTTF* addSkillLabel(engine::Node* parent, const std::string& text, const screen::Placement& placement,
                          engine::Color color = engine::kWhite);

// Shows and hides the two labels on cue. Removes the animation, the labels and itself when the animation
// ends.
class SkillTriggerCutinText : public engine::Node, public ZQSSPlayerDelegate {
public:
    // Hides both labels until the animation shows them.
    static SkillTriggerCutinText* create(ZQLabelTTF* name, ZQLabelTTF* text);

    void onUserData(SSPlayer* player, SSUserDataEventArgs* args) override;
    void onPlayEnd(SSPlayer* player, SSPlayEndEventArgs* args) override;

private:
    void hideLabels();

    engine::Ref<ZQLabelTTF> name_, text_;
};

}  // namespace Battle
