// A unit's detail: what it shows at the edges of its numbers, and that nothing reaches the screen under it.
#include "app/units/unit_detail_layer.h"
#include "client/data/unit_local_db.h"
#include "play/units/unit_box.h"

namespace {

using namespace unit_box;

constexpr Id kUnit = 501, kStack = 502;
const std::vector<Unit> kUnits{{.id = kUnit, .card = kRareCard}, {.id = kStack, .card = kDumpling}};

TEST(UnitDetail, ShowsLevelAndBondUpToTheirCaps) {
    UnitBox box(kUnits);
    Player& player = box.player;
    constexpr int kCapacity = 37;  // every card of the content has 99
    const int firstLevel = player.inside([] {
        auto& card = const_cast<MasterCardInfo&>(UnitLocalDB::getInitialStatus(kCommonCard));
        card.luck_capacity = kCapacity;
        return UnitLocalDB::getUnitMaxExp(card.level_category, 1);
    });
    const Target remaining = part("Remaining"), topLevel = picture("unit_unitlv_max_v_2_1_0.png"),
                 topBond = picture("unit_flame_kizuna_max_v_1_3_0.png");
    const struct {
        UserCardInfo unit;
        bool foreign;
        std::vector<Target> shown, absent;
    } cases[] = {
        {{.card_id = kCommonCard, .level = 1},
         false,
         {"Remaining " + std::to_string(firstLevel + 1), "(MAX 20)"},
         {topLevel, topBond}},
        {{.card_id = kCommonCard, .luck_with_bonus = kCapacity + 1, .level = 20},
         false,
         {topLevel, topBond, picture("unit_gauge_unitlvmax.png"), picture("kizuna_bonus_03_v_1_3_0.png")},
         {remaining, std::to_string(kCapacity + 1)}},
        {{.card_id = kCommonCard, .luck_with_bonus = 99, .level = 5}, true, {"MAX"}, {remaining, topBond}},
        {{.card_id = kDumpling, .luck_with_bonus = 1, .level = 1},
         false,
         {topLevel, "(MAX 1)"},
         {remaining, topBond}},
    };
    openScene<UnitMenuScene>(player);
    for (const auto& [unit, foreign, shown, absent] : cases) {
        player.inside(
            [](UserCardInfo shownUnit, bool hidesProgress) {
                UnitDetailLayer* const detail = UnitDetailLayer::create(shownUnit, true, true);
                tamselBase::QVSceneBaseLayer::running()->addChild(detail, 9);
                detail->setCloseButtonCallback([detail] { detail->close(); });
                detail->open(hidesProgress);
            },
            unit, foreign);
        player.pass(0.6f);
        player.savePicture("detail");
        for (const Target& target : shown) EXPECT_TRUE(player.sees(target));
        for (const Target& target : absent) EXPECT_FALSE(player.sees(target)) << unit.level;
        player.tap(picture("cmn_btn_cancel.png"));
        player.waitUntilGone(ofClass("UnitDetailLayer"));
    }
}

TEST(UnitDetail, ThreeDeepEachBackKeyClosesOneLayerAndTheEditorSavesOnce) {
    UnitBox box(kUnits);
    auto& [server, account, player] = static_cast<AtHome&>(box);
    // Where the list has its back and sort buttons, the footer its tabs, the header its buttons.
    const auto tapAround = [&] {
        for (const engine::Point place :
             {engine::Point{8, 84}, {312, 84}, {20, 20}, {300, 20}, {20, 555}, {314, 555}})
            player.tap(place);
        player.pass(0.5f);
        EXPECT_EQ(player.scene(), "UnitListScene");
        EXPECT_FALSE(player.sees(picture("cmn_btn_sort_atk.png")));
    };
    const auto goBack = [&] {
        player.back();
        player.pass(0.7f);
    };
    box.open<UnitListScene>();

    box.tapUnit(kStack);
    player.pass(0.6f);
    player.tap(picture("unit_btn_favorite_before.png"));
    player.pass(0.7f);
    tapAround();
    confirm(player, textOf(player, 1006));
    player.pass(0.7f);
    press(player, "unit_btn_confirmation.png");
    confirm(player, textOf(player, 1007));
    player.pass(0.7f);
    EXPECT_TRUE(player.sees(picture("unit_btn_favorite_before.png")));
    EXPECT_TRUE(server.requests("*favorite").empty());
    goBack();

    box.tapUnit(kUnit);
    player.pass(0.6f);
    tapAround();
    player.tap(picture("unit_box_kizuna.png"));
    player.pass(0.7f);
    tapAround();
    player.tap(picture("unit_skill_btn_put.png"));
    player.pass(0.5f);
    for (const char* const layer : {"SkillListLayer", "SkillEquipLayer", "UnitDetailLayer"}) {
        EXPECT_TRUE(player.sees(ofClass(layer)));
        goBack();
        EXPECT_FALSE(player.sees(ofClass(layer))) << layer;
    }
    EXPECT_EQ(server.requests("/api/v1/user_cards/501/skill_slot").size(), 1u);
    goBack();
    EXPECT_EQ(player.scene(), "UnitMenuScene");
}

}  // namespace
