// Drawing units, one and ten, and all that the server may answer instead.
#include <random>

#include "app/chrome/header_view.h"
#include "client/data/unit_cache.h"
#include "client/data/unit_local_db.h"
#include "play/scenes.h"
#include "play/title/title.h"

namespace {

using namespace title;
using Json = LocalServer::Json;

const std::string kOffers = "/api/v1/gacha/items", kTransaction = "/api/v1/gacha/*/transactions",
                  kExecution = "/api/v1/gacha/*/transactions/*";
constexpr const char *kFriendDraw = "gacha_button_friend_2_0_1.png",
                     *kFriendTen = "gacha_button_friend10_2_0_1.png", *kEventDraw = "gacha_button_event.png",
                     *kEventTen = "gacha_button_event10.png", *kYes = "cmn_btn_gacha.png";
constexpr engine::Point kAside{2, 300};

struct AtGacha : AtHome {
    explicit AtGacha(int points, const std::string& language = "en")
        : AtHome({language, [=](LocalServer& itsServer, const LocalServer::Player& itsAccount) {
                      itsServer.sql("UPDATE players SET kpoint = ?1, friend_point = ?1 WHERE id = ?2",
                                    {points, itsAccount.id});
                  }}) {
        openScene<GachaScene>(player);
        player.waitFor(picture(kFriendDraw));
        player.pass(1);
    }

    void scroll(float points) { player.drag(engine::Point{4, 130}, engine::Point{4, 130 + points}); }
    void draw(const char* button) {
        press(player, button);
        player.savePicture("question");
        player.tap(picture(kYes));
    }
    // Premium and friend points, as the header holds them.
    std::string purse() {
        return player.inside([] {
            const DashboardInfo& shown = HeaderControler::m_view->getDashboardInfoData();
            return std::to_string(shown.kpoint) + " " + std::to_string(shown.friend_point);
        });
    }
    // Taps at odd times until the list is asked for again. Gives the units that were presented, in order.
    std::vector<std::string> tapThrough(const std::vector<std::string>& names = {}) {
        std::vector<std::string> presented;
        std::mt19937 random(1);
        server.forgetRequests();
        for (int taps = 0; taps < 200 && server.requests(kOffers).empty(); ++taps) {
            player.tap(kAside);
            player.pass(0.05f * float(1 + random() % 16));
            for (const std::string& name : names)
                if (player.sees(part(name)) && (presented.empty() || presented.back() != name))
                    presented.push_back(name);
        }
        player.pass(1);
        EXPECT_EQ(server.requests(kOffers).size(), 1u);
        return presented;
    }
};

class Gacha : public testing::TestWithParam<std::string> {};
INSTANTIATE_TEST_SUITE_P(In, Gacha, kLanguages, languageName);

TEST_P(Gacha, ADrawIsAskedPaidAndShown) {
    AtGacha gacha(50, GetParam());
    auto& [server, account, player] = static_cast<AtHome&>(gacha);
    player.savePicture("offers");
    press(player, kFriendTen);
    EXPECT_FALSE(player.sees(ofClass("CommonPopupLayer")));

    gacha.scroll(330);
    player.savePicture("events");
    press(player, kEventTen);
    EXPECT_TRUE(player.sees(textOf(player, 608)));
    player.savePicture("short");
    press(player, "cmn_btn_cancel.png");

    server.inject({.path = kExecution, .effect = Fault::loseReply});
    gacha.draw(kEventDraw);
    confirm(player, kRetrying);
    player.waitFor(ofClass("GachaEffectLayer"));
    player.back();
    EXPECT_EQ(gacha.purse(), "0 50");
    gacha.tapThrough();
    player.back();
    player.waitForScene(kHomeScene);
    EXPECT_EQ(gacha.purse(), "0 50");
}

TEST(TenDraws, NewUnitsArePresentedInOrderAndTheBonusComesLast) {
    AtGacha gacha(500);
    auto& [server, account, player] = static_cast<AtHome&>(gacha);
    const Json::Array units = server.sql("SELECT id FROM units WHERE player_id = ? LIMIT 3", {account.id});
    std::vector<std::string> names;
    for (const Json& unit : units)
        names.push_back(player.inside(
            [](std::int64_t id) {
                return UnitLocalDB::getInitialStatus(UnitCache::getInstance()->getCacheByID(id)->card_id)
                    .getFullName();
            },
            unit["id"].integer()));
    Json::Array contents(11, Json{{"id", units[0]["id"]}});
    for (const auto& [place, unit] : {std::pair{0, 2}, {4, 0}, {9, 1}, {10, 2}})
        contents[place] = {{"id", units[unit]["id"]}, {"is_new", true}};
    const Json bonus{{"content_type", "EvolutionItem"}, {"content_id", 60}};
    server.answer(kExecution, Json{{"contents", contents}, {"bonus", bonus}}.dump());

    gacha.scroll(330);
    gacha.draw(kEventTen);
    player.waitFor(ofClass("GachaMultiEffectLayer"));
    EXPECT_EQ(gacha.tapThrough(names), std::vector({names[2], names[0], names[1]}));
    EXPECT_EQ(gacha.purse(), "0 500");
}

TEST(TenDraws, FriendPointsBringCardsOfEveryKind) {
    AtGacha gacha(500);
    gacha.draw(kFriendTen);
    gacha.player.waitFor(ofClass("GachaMultiEffectLayer"));
    gacha.tapThrough();
    EXPECT_EQ(gacha.purse(), "500 50");
}

TEST(FailedDraws, EachIsToldAndLeavesAScreenThatAnswers) {
    AtGacha gacha(500);
    auto& [server, account, player] = static_cast<AtHome&>(gacha);
    const auto isTold = [&](const char* button, const std::vector<int>& texts) {
        std::string words;
        for (const int text : texts) words += textOf(player, text);
        gacha.draw(button);
        confirm(player, words);
        player.pass(1);
    };
    server.refuse(kTransaction, 31002);
    isTold(kFriendDraw, {116, 13, 117});
    server.refuse(kExecution, 31003);
    isTold(kFriendDraw, {118});
    for (const char* const body : {R"({"contents": []})", "no JSON"}) {
        server.answer(kExecution, body);
        isTold(kFriendDraw, {47});
    }
    server.fail("/api/v1/user_active_skills", 404);
    isTold(kFriendDraw, {47});
    EXPECT_EQ(gacha.purse(), "500 450");

    gacha.scroll(330);
    server.refuse(kExecution, 31008);
    isTold(kEventDraw, {135, 12, 136});
    server.sql("UPDATE players SET tutorial_status = 2 WHERE id = ?", {account.id});  // closes the events
    isTold(kEventDraw, {139});
    player.waitFor(picture("gacha_caption_rare.png"));
    EXPECT_FALSE(player.sees(picture(kEventDraw)));

    server.answer(kExecution, R"({"contents": []})");
    isTold("gacha_button_0001.png", {47});
    player.back();
    player.waitForScene(kHomeScene);
}

}  // namespace
