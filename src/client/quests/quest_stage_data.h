// The stages and their quests. A file for each stage describes it; the server's lists say which stages the
// player sees, and which quests are locked or cleared.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "client/base/json.h"

struct QuestBean {
    bool locked = false;
    bool cleared = false;
    std::uint64_t questId = 0;  // the stage's id times 100, and a number
    std::uint8_t number = 0;
    std::string title;
    std::string description;
    std::uint8_t cost = 0;  // stamina
    std::uint8_t stepCount = 0;
    bool multiOnly = false;
    bool prohibitContinue = false;
    std::uint64_t bossImageNumber = 0;
    int firstClearRewardPoint = 0;
};

// Puts higher numbers first.
inline bool questBeanCompare(const QuestBean& a, const QuestBean& b) {
    return a.number > b.number;
}

struct QuestStageModel {
    std::string title;
    std::string description;
    std::uint64_t stageId = 0;
    bool cleared = false;
    std::vector<std::uint8_t> visibleElementIcons;
    std::vector<QuestBean> quests;
    bool ticket = false;  // entered with a stage ticket
};

class QuestStageDataObject {
public:
    const std::vector<QuestStageModel>& getStageModel() const { return normal_; }
    // Ticket stages among them.
    const std::vector<QuestStageModel>& getSpecialStageModel() const { return special_; }

    // ---- A reply that holds no list of stages changes nothing and gives false. A stage whose file can't be
    // read is left out.

    // Builds the normal list anew. The reply's quests are matched with the file's by their position.
    bool setStageModel(JSON::Value reply);
    // Brings the special list in line with the stages that are open. Without `reload`, those that stay keep
    // their places and what the server said of them.
    void setSpecialStageModel(bool reload);
    // Stages and quests are matched by their ids.
    bool updateSpecialStageModel(JSON::Value reply);

    // ---- Both leave "locked" and "cleared" as they are, and the whole model when they give false.

    static bool readStageJson(std::uint64_t stageId, QuestStageModel& model, bool special);
    static bool readStageJsonFile(const std::string& fileName, QuestStageModel& model);

private:
    std::vector<QuestStageModel> normal_;
    std::vector<QuestStageModel> special_;
};
