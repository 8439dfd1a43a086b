// The rows of the stage list and of the quest list, as pictures; their list makes buttons of them. Each
// `create` gives null without its background.
#pragma once

#include "client/quests/quest_manager.h"
#include "engine/nodes/sprite.h"

class QuestStageListItem : public engine::Sprite {
protected:
    // Background, elements, title and description.
    bool initWithStage(const QuestStageModel& stage, QuestType type);
    // When one of these events is the stage's.
    template <class Event>
    void addRibbon(const QuestEventDataObject::ByStage<Event>& running, std::uint64_t stageId);

private:
    static engine::Sprite* createElementsSprite(const std::vector<std::uint8_t>& elements);
};

class QuestNormalStageListItem : public QuestStageListItem {
public:
    static QuestNormalStageListItem* create(const QuestStageModel& stage);
};

// Tells how long the stage stays open, and of a ticket stage how many tickets are held.
class QuestSpecialStageListItem : public QuestStageListItem {
public:
    static QuestSpecialStageListItem* create(const QuestStageModel& stage);

private:
    void addTimeLeft(std::uint64_t stageId);
    void addTickets(std::uint64_t stageId);
};

class QuestListItem : public engine::Sprite {
public:
    static QuestListItem* create(const QuestBean& quest, QuestType type, int staminaCost);

    // "Clear" or "New".
    engine::Sprite* getMark() const { return mark_; }
    void grayOutMenuLine();

private:
    void addBoss(std::uint64_t imageNumber);
    void addTitle(const QuestBean& quest);

    engine::Sprite* mark_ = nullptr;  // a child
};
