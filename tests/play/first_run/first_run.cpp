#include "first_run.h"

#include "app/guide/single_draw_node.h"
#include "app/guide/spotlight_layer.h"
#include "engine/ui/edit_box.h"

namespace first_run {

void awaitSpeech(Player& player, int text, Line line) {
    player.waitFor(part(textOf(player, text), line));
    player.pass(0.8);
    player.savePicture("speech_" + std::to_string(text));
}

void hearOut(Player& player, const std::vector<int>& texts, Line line) {
    for (const int text : texts) {
        awaitSpeech(player, text, line);
        player.tap(kAside);
    }
}

engine::Rect spotlight(Player& player) {
    player.pass(0.2);  // it shrinks onto its place
    return player.inside([] {
        const auto* const darkness = static_cast<SpotlightLayer*>(node(ofClass("SpotlightLayer")));
        const SpotlightLayer::ClipNodePair* const pair = darkness->findClipNode(0);
        if (!pair) return engine::Rect();
        const engine::Point corner = static_cast<SingleDrawNode*>(pair->hole.get())->getVertices().front();
        return engine::Rect(pair->hole->convertToWorldSpace(corner), {-2 * corner.x, -2 * corner.y});
    });
}

testing::AssertionResult isLit(Player& player, const Target& control) {
    constexpr float kSlack = 16;
    const engine::Rect light = spotlight(player), box = player.find(control).box;
    player.savePicture("spotlight");
    const float farthest =
        std::max({std::abs(light.getMinX() - box.getMinX()), std::abs(light.getMaxX() - box.getMaxX()),
                  std::abs(light.getMinY() - box.getMinY()), std::abs(light.getMaxY() - box.getMaxY())});
    if (farthest <= kSlack) return testing::AssertionSuccess();
    return testing::AssertionFailure() << "an edge of the spotlight lies " << farthest << " points off";
}

void comeInAsGuest(Player& player) {
    constexpr int kContinueAsGuest = 1122;
    press(player, "plm_guess_btn.png");
    answer(player, kContinueAsGuest, true);
    player.waitForScene(kOpening);
}

void wakeTheGuide(Player& player) {
    player.pass(3.7);  // he falls, and a hand tells what to do
    player.savePicture("asleep");
    player.tap(kAside);
    hearOut(player, {921, 923, 925});
    player.waitFor(picture("cmn_btn_skip.png"));
}

void hearTheStory(Player& player) {
    wakeTheGuide(player);
    hearOut(player, {928, 932, 936, 940, 943, 946, 950, 953, 957, 961, 963});
    player.waitForScene(kPractice);
}

void skipTheStory(Player& player) {
    wakeTheGuide(player);
    player.tap(picture("cmn_btn_skip.png"));
    player.waitForScene(kPractice);
}

void chooseLeader(Player& player, const std::string& element) {
    hearOut(player, {886});
    player.pass(0.2);
    player.savePicture("leaders");
    press(player, "tutorial_icon_" + element + ".png");
    player.savePicture("leader");
    player.tap(picture("cmn_btn_yes.png"));
}

void enterName(Player& player, const std::string& name) {
    player.tap(ofClass("EditBox"));
    player.inside([] { engine::EditBox::getEditing()->setText(""); });
    player.type(name);
    player.pressReturn();
    player.tap(okButton());
}

}  // namespace first_run
