#include "scenes/quest/quest_data_requests.h"

#include "app/requests/http_jsonloader_delegate.h"
#include "client/account/zq_play_game_service.h"
#include "client/data/cache_update_manager.h"
#include "client/http/zq_api_manager.h"
#include "client/quests/quest_manager.h"

namespace {

using Kind = QuestDataRequests::Kind;
using enum QuestDataRequests::Kind;

// Returns the flag that marks this kind of data as outdated. Returns null for the conditions, which have no
// flag because they are reloaded every day.
CacheUpdateManager::Flag* flagOf(Kind kind) {
    CacheUpdateManager* const cache = CacheUpdateManager::getInstance();
    if (kind == kNormalStages) return &cache->normalQuestData;
    if (kind == kSpecialStages) return &cache->specialQuestData;
    return kind == kTickets ? &cache->questTicketData : nullptr;
}

bool consumeUpdateFlag(Kind kind) {
    CacheUpdateManager::Flag* const flag = flagOf(kind);
    return flag ? flag->testAndClear() : CacheUpdateManager::getInstance()->isSpecialQuestConditionUpdate();
}

std::string urlOf(Kind kind) {
    if (kind == kConditions) return ZQAPIManager::getQuestSpecialStageConditionAPIURL();
    if (kind == kTickets) return ZQAPIManager::getStageTicketsAPIURL();
    return ZQAPIManager::getQuestStagesAPIURL(kind == kNormalStages);
}

// Stores the towers, and reports an achievement for each one that has been cleared. This can't be done after
// the victory, because guests and players who have resumed a battle don't return to the quest list.
bool updateTowers(QuestManager& quests, JSON::Value reply) {
    if (!quests.getQuestStageData()->setStageModel(reply)) return false;
    for (const QuestStageModel& tower : quests.getStageModel(QuestType::Normal))
        if (tower.cleared) ZQPlayGameService::scenarioAchievement(static_cast<int>(tower.stageId), false);
    return true;
}

bool httpSuccessSpecialStageCondition(QuestManager& quests, JSON::Value reply) {
    if (!JSON::getArray(reply, "conditions")) return false;
    CacheUpdateManager::getInstance()->updateSpecialQuestConditionUpdatedDay();
    QuestEventDataObject* const events = quests.getQuestEventData();
    events->parseSpecialStageConditionJsonResponse(reply);
    events->parseSpecialStageEventJsonResponse(reply);
    events->setOpenSpecialStages();
    events->setInSessionEvents();
    // Loading the stages from their files resets their locked and cleared states. Raise the flag, so that
    // these states are requested from the server.
    quests.getQuestStageData()->setSpecialStageModel(true);
    flagOf(kSpecialStages)->raise();
    return true;
}

bool updateSpecialStages(QuestManager& quests, JSON::Value reply) {
    quests.updateOpenStages();
    return quests.getQuestStageData()->updateSpecialStageModel(reply);
}

bool handleReply(Kind kind, JSON::Value reply) {
    QuestManager& quests = *QuestManager::sharedData();
    switch (kind) {
        case kNormalStages:
            return updateTowers(quests, reply);
        case kConditions:
            return httpSuccessSpecialStageCondition(quests, reply);
        case kSpecialStages:
            return updateSpecialStages(quests, reply);
        case kTickets:
            return quests.getTicketData()->setTicketData(reply);
    }
    return false;
}

}  // namespace

QuestDataRequests::~QuestDataRequests() {
    for (const Kind kind : awaited_)
        if (CacheUpdateManager::Flag* const flag = flagOf(kind)) flag->raise();
}

bool QuestDataRequests::requestFirstOutdated(std::initializer_list<Kind> kinds) {
    for (const Kind kind : kinds) {
        if (!consumeUpdateFlag(kind)) continue;
        awaited_.insert(kind);
        scene_.setHttpConnector(HttpMethod::GET, urlOf(kind), {}, kind);
        return true;
    }
    return false;
}

bool QuestDataRequests::handle(const HttpConnector* reply) {
    const auto kind = static_cast<Kind>(reply->identifier);
    if (!handleReply(kind, reply->json())) return false;
    awaited_.erase(kind);
    return true;
}
