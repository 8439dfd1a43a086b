// What the play-throughs of the quest screens share: a player at a known hour, his wins, and the buttons.
#pragma once

#include "app/chrome/header_view.h"
#include "client/storage/zq_database_manager.h"
#include "play/home.h"
#include "play/scenes.h"
#include "play/waiting.h"

namespace play {

// In Thailand.
inline constexpr std::int64_t kLastSundayOfJanuaryAt2310 = 1'801'411'800;
inline constexpr std::int64_t kMondayAt1130 = 1'801'456'200;

inline constexpr const char *kSingle = "qst_btn_single_v_1_3_0.png",
                            *kHost = "qst_btn_recruit_fellow_v_1_3_0.png",
                            *kGuest = "qst_btn_party_participation_v_1_3_0.png",
                            *kNeighbours = "qst_btn_neighbor_v_1_3_0.png",
                            *kNormal = "qst_btn_normal_v_1_3_0.png", *kSpecial = "qst_btn_sp_v_1_3_0.png",
                            *kTicket = "qst_btn_chicket_v_1_3_0.png", *kOk = "cmn_btn_ok.png",
                            *kYes = "cmn_btn_yes.png", *kNo = "cmn_btn_no.png";

struct OnQuestRoad : AtHome {
    // He has read the advice.
    explicit OnQuestRoad(std::int64_t time = kMondayAt1130, const std::string& language = "en")
        : AtHome({.language = language,
                  .prepare = [time](LocalServer& server, const auto&) { server.setClock(time); }}) {
        player.inside([] {
            ZQDatabaseManager* const records = ZQDatabaseManager::getInstance();
            records->loadAdviceHistory();
            records->advice.quest = records->advice.multi = false;
        });
        refreshHeader();
    }

    // With what the server says of him now.
    void refreshHeader() {
        player.inside(
            [](const std::string& user) {
                const JSON::Document json = JSON::parse(user);
                DashboardInfo dashboard;
                GameStruct::createDashboardInfo(json, dashboard);
                HeaderControler::m_view->setData(dashboard);
            },
            server.ask(account, "GET", "/api/v1/dashboard").json["user"].dump());
    }

    // A window's button, once the window is open.
    void answer(const char* button) {
        player.waitFor(picture(button));
        player.pass(1);
        player.tap(picture(button));
    }

    void clear(std::initializer_list<int> quests) {
        for (const int quest : quests)
            server.sql("INSERT INTO cleared_quests VALUES (?, ?, 0)", {account.id, quest});
    }

    // Until its buttons answer.
    void openMenu() {
        openScene<QuestSelectScene>(player, tamselBase::Transition::Top);
        awaitMenu();
    }
    void awaitMenu() {
        player.waitForScene("QuestSelectScene");
        player.waitFor(picture("qst_bnr_bg_v_1_3_0.png"));
        waitForScreen(player);
        player.pass(1);
    }

    // From the menu's first page to a list of stages.
    void choose(std::initializer_list<const char*> buttons) {
        for (const char* const button : buttons) {
            player.tap(picture(button));
            player.pass(1.3f);
        }
        player.waitForScene("QuestStageScene");
    }

    // The paths asked for since the last call, without their common beginning.
    std::vector<std::string> asked() {
        std::vector<std::string> paths;
        for (const auto& request : server.requests("/api/v1/*"))
            paths.push_back(request.path.substr(std::string_view("/api/v1").size()));
        server.forgetRequests();
        return paths;
    }
};

}  // namespace play
