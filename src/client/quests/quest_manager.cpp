#include "client/quests/quest_manager.h"

QuestManager* QuestManager::sharedData() {
    static QuestManager manager;
    return &manager;
}

QuestChooseDataObject* QuestManager::getQuestChooseData() {
    if (!choice_) choice_.emplace();
    return &*choice_;
}

QuestEventDataObject* QuestManager::getQuestEventData() {
    if (!events_) events_.emplace().readJsons();
    return &*events_;
}

const std::vector<QuestStageModel>& QuestManager::getStageModel(QuestType type) const {
    const bool special = type == QuestType::Special || type == QuestType::Ticket;
    return special ? stages_.getSpecialStageModel() : stages_.getStageModel();
}

void QuestManager::updateOpenStages() {
    getQuestEventData()->setOpenSpecialStages();
    stages_.setSpecialStageModel(false);
}

bool QuestManager::isSingle(QuestType type) {
    const QuestChooseDataObject* choice = getQuestChooseData();
    return choice->playType == PlayType::Single && choice->questType == type;
}

std::string QuestManager::readQuestTitle(std::int64_t questId, bool special) {
    constexpr int kQuestIdsPerStage = 100;
    return readQuestTitle(questId / kQuestIdsPerStage, questId, special);
}

std::string QuestManager::readQuestTitle(std::uint64_t stageId, std::uint64_t questId, bool special) {
    QuestStageModel stage;
    QuestStageDataObject::readStageJson(stageId, stage, special);
    const QuestBean* quest = searchQuestBean(questId, stage.quests);
    return quest ? quest->title : std::string();
}
