#include "client/quests/quest_stage_data.h"

#include <algorithm>
#include <utility>

#include "client/quests/quest_manager.h"

namespace {

std::uint8_t getByte(JSON::Value object, JSON::Path key) {
    return static_cast<std::uint8_t>(JSON::getInteger(object, key));
}

void readDescription(JSON::Value from, QuestBean& quest) {
    quest.questId = JSON::getId(from, "id");
    quest.title = JSON::getString(from, "title");
    quest.description = JSON::getString(from, "description");
    quest.cost = getByte(from, "cost");
    quest.number = getByte(from, "number");
    quest.stepCount = getByte(from, "step_count");
    quest.multiOnly = JSON::getBool(from, "multi_only");
    quest.prohibitContinue = JSON::getBool(from, "prohibit_continue");
    quest.bossImageNumber = JSON::getId(from, "boss_image_number");
    quest.firstClearRewardPoint = JSON::getInteger32(from, "first_clear_reward_point");
}

void readProgress(JSON::Value from, QuestBean& quest) {
    quest.locked = JSON::getBool(from, "locked");
    quest.cleared = JSON::getBool(from, "cleared");
}

void readSpecialQuest(JSON::Value from, QuestBean& quest) {
    readProgress(from, quest);
    quest.title = JSON::getString(from, "title");
    quest.cost = getByte(from, "cost");
    quest.number = getByte(from, "order");
    quest.stepCount = getByte(from, "step_count");
}

}  // namespace

bool QuestStageDataObject::setStageModel(JSON::Value reply) {
    if (!JSON::getArray(reply, "stages")) return false;
    normal_.clear();
    for (const JSON::Value listed : JSON::elements(reply, "stages")) {
        QuestStageModel stage;
        stage.cleared = JSON::getBool(listed, "cleared");
        for (const JSON::Value quest : JSON::elements(listed, "quests"))
            readProgress(quest, stage.quests.emplace_back());
        if (readStageJson(JSON::getId(listed, "stage_id"), stage, false)) normal_.push_back(std::move(stage));
    }
    return true;
}

void QuestStageDataObject::setSpecialStageModel(bool reload) {
    const auto& open = QuestManager::sharedData()->getQuestEventData()->getOpenSpecialStages();
    std::erase_if(special_, [&](const QuestStageModel& stage) {
        return reload || std::ranges::count(open, stage.stageId, &SpecialStageCondition::stageId) == 0;
    });
    for (const SpecialStageCondition& condition : open) {
        if (QuestManager::searchStageModel(condition.stageId, special_)) continue;
        if (QuestStageModel stage; readStageJson(condition.stageId, stage, true))
            special_.push_back(std::move(stage));
    }
}

bool QuestStageDataObject::updateSpecialStageModel(JSON::Value reply) {
    if (!JSON::getArray(reply, "stages")) return false;
    for (const JSON::Value listed : JSON::elements(reply, "stages")) {
        QuestStageModel* stage = QuestManager::searchStageModel(JSON::getId(listed, "stage_id"), special_);
        if (!stage) continue;
        stage->cleared = JSON::getBool(listed, "cleared");
        stage->title = JSON::getString(listed, "title");
        for (const JSON::Value from : JSON::elements(listed, "quests"))
            if (QuestBean* quest =
                    QuestManager::searchQuestBean(JSON::getId(from, "quest_id"), stage->quests))
                readSpecialQuest(from, *quest);
    }
    return true;
}

bool QuestStageDataObject::readStageJson(std::uint64_t stageId, QuestStageModel& model, bool special) {
    return readStageJsonFile((special ? "special_stage_" : "stage_") + std::to_string(stageId) + ".json",
                             model);
}

bool QuestStageDataObject::readStageJsonFile(const std::string& fileName, QuestStageModel& model) {
    const JSON::Document file = JSON::parseFile(fileName);
    if (!file) return false;
    model.stageId = JSON::getId(file, "id");
    model.title = JSON::getString(file, "title");
    model.description = JSON::getString(file, "description");
    model.ticket = JSON::getBool(file, "ticket");

    model.visibleElementIcons.clear();
    for (const JSON::Value element : JSON::elements(file, "visible_element_icons"))
        model.visibleElementIcons.push_back(static_cast<std::uint8_t>(JSON::asInteger(element)));

    const auto quests = JSON::elements(file, "quests");
    model.quests.resize(quests.size());
    for (std::size_t i = 0; i < quests.size(); ++i) readDescription(quests[i], model.quests[i]);
    return true;
}
