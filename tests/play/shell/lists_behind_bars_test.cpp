// Tests that the bars at the top and bottom of a screen protect the lists that extend behind them.
#include <algorithm>

#include "play/home.h"
#include "play/quest_menu.h"

namespace {

using namespace play;

// Heights of points on the bars.
constexpr float kHeader = 538, kTitle = 508, kQuestHeader = 505, kHint = 90;

// Returns a value that changes when a window or another scene opens.
std::pair<std::string, std::size_t> openScreen(Player& player) {
    return {player.scene(),
            player.inside([] { return tamselBase::QVSceneBaseLayer::running()->getChildrenCount(); })};
}

// Scrolls one of the list's buttons as close to this height as possible, taps it, and returns its height.
float tapAtHeight(Player& player, const std::string& button, float height) {
    player.waitFor(picture(button));
    const auto nearest = [&] {
        return std::ranges::min(player.findAll(picture(button)), {},
                                [&](const ScreenMatch& match) { return std::abs(match.place.y - height); })
            .place;
    };
    player.drag(engine::Point{3, 250}, engine::Point{3, 250 + height - nearest().y});
    player.pass(1);
    const engine::Point place = nearest();
    player.tap(place);
    player.pass(1);
    return place.y;
}

void expectCovered(Player& player, const std::string& button, float bar, Line line = Line::current()) {
    SCOPED_TRACE("line " + std::to_string(line.line()));
    waitForScreen(player);
    player.pass(1);
    const auto before = openScreen(player);
    player.drag(engine::Point{3, 200}, engine::Point{3, 300});
    EXPECT_NEAR(tapAtHeight(player, button, bar), bar, 5);
    EXPECT_EQ(openScreen(player), before) << "the button is hidden behind the bar";
    tapAtHeight(player, button, 300);
    EXPECT_NE(openScreen(player), before) << "the button is visible";
}

TEST(ListsBehindBars, IgnoreTapsOnBars) {
    constexpr int kUnits = 60, kSkills = 60;
    AtHome home({.prepare = [](LocalServer& server, const LocalServer::Player& account) {
        server.sql("UPDATE players SET friend_point = 10000, unit_box = 100, skill_box = 100 WHERE id = ?",
                   {account.id});
        for (int unit = 0; unit < kUnits; ++unit)
            server.sql(
                "INSERT INTO units (player_id, card_id, is_item_card, level, exp, created_at, changed_at)"
                " VALUES (?, 100101, FALSE, 1, 0, 0, 0)",
                {account.id});
        for (int skill = 0; skill < kSkills; ++skill)
            server.sql(
                "INSERT INTO skills (player_id, skill_id, rarity, is_mastered, unit_id, slot)"
                " VALUES (?, 10110011, 2, TRUE, 0, 0)",
                {account.id});
        server.winUpTo(account, 10020);
    }});
    Player& player = home.player;
    skipAdvice(player);

    openScene<GachaScene>(player);
    expectCovered(player, "gacha_button_friend10_2_0_1.png", kHeader);
    openScene<UnitListScene>(player);
    expectCovered(player, "unit_flame_status_v_2_1_0.png", kTitle);
    openScene<SkillListScene>(player);
    expectCovered(player, "cmn_btn_sealed_v_2_1_0.png", kHint);
    openQuestMenu(player);
    chooseStages(player, {kSingle, kNormal});
    expectCovered(player, "qst_btn_stage_bg_nomal_v_1_1_0.png", kQuestHeader);
    openScene<ShopScene>(player);
    player.tap(picture("shop_btn_top_0001.png"));
    expectCovered(player, "shop_btn_purchase_q.png", kTitle);
}

}  // namespace
