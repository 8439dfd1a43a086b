#include "play/decks/before_quest.h"

#include "client/data/user_decks.h"
#include "client/http/http_reply.h"
#include "client/quests/quest_manager.h"
#include "client/quests/quest_supporters_data.h"

namespace play {

BeforeQuest::BeforeQuest(const std::string& language) : AtHome({.language = language}) {
    player.inside(
        [] { questChoice().summary.title = QuestManager::readQuestTitle(questChoice().questId, false); });
    server.forgetRequests();
}

void BeforeQuest::offer(const std::string& supportersReply) {
    player.inside(
        [](const std::string& body) {
            HttpReply reply;
            reply.setBody(body);
            QuestSupportersData::sharedData()->setHttpResponse(&reply);
        },
        supportersReply);
}

std::vector<std::string> BeforeQuest::useFirstDecks(std::size_t count) {
    server::Json::Array decks = server.ask(account, "GET", "/api/v1/user_decks").json["user_decks"].items();
    decks.resize(count);
    player.inside(
        [](const std::string& text) {
            const JSON::Document reply = JSON::parse(text);
            UserDeckData::getInstance()->clearDeckData();
            UserDeckData::getInstance()->setDecksData(reply);
        },
        server::Json(decks).dump());
    std::vector<std::string> ids;
    for (const server::Json& deck : decks) ids.push_back(deck["deck_id"].dump());
    return ids;
}

}  // namespace play
