#include "play/battle.h"

#include "battle/engine/battle_scene.h"
#include "battle/engine/battle_setup.h"
#include "client/resources/battle_resource_controller.h"
#include "framework/media/spritestudio/load_workers.h"
#include "game/sight.h"

namespace play {

namespace {

using server::Json;

constexpr int kQuestsPerStage = 100, kFirstSpecialStage = 20001;
constexpr float kLongestEnd = 60;  // seconds

void loadWhatABattleShows() {
    static struct : ISSPlayerTextureAsyncLoadWorkerEventListner {
        void onLoadExit(SSPlayerTextureAsyncLoadWorker*) override { isDone = true; }
        bool isDone = false;
    } pictures;
    pictures.isDone = false;
    tamselApp::util::QXScheduler::start(
        new SSPlayerTextureAsyncLoadWorker(Battle::preloadedAnimations(), &pictures), nullptr);
    BattleResourceController* const skills = BattleResourceController::getInstance();
    skills->startBattleResourceLoad();
    driver().waitUntil([&] { return pictures.isDone && skills->isLoadedBattleResource(); },
                       "the battle's pictures");
}

// Stamina, every ticket, and wins in the three quests of all stages up to this one.
void openTheWayTo(AtHome& home, std::int64_t stage) {
    home.server.sql("UPDATE players SET stamina = 999 WHERE id = ?", {home.account.id});
    home.server.sql("INSERT OR REPLACE INTO stage_tickets SELECT ?, value, 1 FROM json_each('[1, 2, 3]')",
                    {home.account.id});
    home.server.sql(R"(
        WITH RECURSIVE stages(id) AS (SELECT ?2 / 1000 * 1000 + 1 UNION SELECT id + 1 FROM stages WHERE id < ?2)
        INSERT OR IGNORE INTO cleared_quests SELECT ?1, stages.id * 100 + value, 0 FROM stages, json_each('[1, 2, 3]'))",
                    {home.account.id, stage});
}

}  // namespace

Json startOf(AtHome& home, std::int64_t quest) {
    constexpr int kClosedToday = 40004, kDay = 86'400, kWeek = 7;
    const std::int64_t stage = quest / kQuestsPerStage;
    if (quest != kFirstQuest) openTheWayTo(home, stage);
    const Json team = home.server.sql(R"(
        SELECT deck_id AS user_deck_id, friend_id AS supporter_id
        FROM players JOIN friendships ON player_id = players.id WHERE players.id = ? ORDER BY friendships.id)",
                                      {home.account.id})[0];
    const std::string path = std::string(stage < kFirstSpecialStage ? "/api/v1" : "/api/v1/special") +
                             "/stages/" + std::to_string(stage) + "/quests/" + std::to_string(quest) +
                             "/challenges";
    Json reply;
    for (int day = 0; day < kWeek && (day == 0 || reply["errors"]["code"] == kClosedToday); ++day) {
        home.server.shiftClock(day * kDay);
        reply = home.server.ask(home.account, "POST", path, team).json;
        home.server.shiftClock(-day * kDay);
    }
    if (!reply.has("battles")) throw std::runtime_error(path + " was refused: " + reply.dump());
    return reply;
}

void enterBattle(Player& player, const Json& start) {
    player.inside(
        [](const std::string& document) {
            using tamselBase::QVSceneBaseLayer;
            Battle::startData().setStartJson(document);
            Battle::resetPieces(Battle::openBattle());
            loadWhatABattleShows();
            QVSceneBaseLayer::leave(QVSceneBaseLayer::top(), tamselBase::Transition::Replace,
                                    doorOf<BattleScene>);
            driver().waitForScene("BattleScene");
        },
        start.dump());
}

void leaveBattle(Player& player) {
    player.inside([] {
        const auto pressOn = [] {
            for (const char* button : {"cmn_btn_yes.png", "battle_btn_giveup.png", "cmn_btn_ok.png"})
                if (!game::lookFor(picture(button)).empty()) return driver().tap(picture(button));
            if (BattleScene::spInstance && BattleScene::spInstance->mWin)
                driver().tap({game::Target::Kind::Place});
        };
        driver().waitUntil([&] { return pressOn(), !BattleScene::spInstance; }, "the battle to be left",
                           kLongestEnd);
    });
}

}  // namespace play
