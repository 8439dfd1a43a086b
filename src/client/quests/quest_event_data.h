// The schedule of the stages: events that give a stage a ribbon and a discount, and the opening times of
// special stages. The lists of current events and open stages are updated only by setInSessionEvents and
// setOpenSpecialStages. Times are in seconds of the server's clock.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "client/base/json.h"

struct StageEventCommon {
    std::uint64_t eventId = 0;
    std::uint64_t stageId = 0;
    std::int64_t start = 0;
    std::int64_t end = 0;
    std::string text;
    std::string textColor;
    int staminaPercent = 0;  // stamina cost during the event, as a percentage of the usual cost
};

struct SpecialStageEvent : StageEventCommon {};

// A weekly event, repeated from `start` to `end`. The weekday and the times of day are in Thailand's time
// zone.
struct NormalStageEvent : StageEventCommon {
    int weekday = 0;  // 0 is Sunday
    int startHour = 0;
    int startMinute = 0;
    int endHour = 0;
    int endMinute = 0;
};

struct SpecialStageCondition {
    std::uint64_t stageId = 0;
    std::int64_t start = 0;
    std::int64_t end = 0;
    // Number of consecutive days, including today, for which the weekday schedule keeps the stage open all
    // day. 0 if the stage is open from `start` to `end` instead.
    int weekdays = 0;
};

class QuestEventDataObject {
public:
    template <class Event>
    using ByStage = std::map<std::uint64_t, Event>;

    // ---- All events and conditions. Those of normal stages come from a file, the rest from the server.

    void readJsons() { readNomalStageEventJson(); }
    void readNomalStageEventJson();
    void parseSpecialStageEventJsonResponse(JSON::Value reply);
    void parseSpecialStageConditionJsonResponse(JSON::Value reply);

    // ---- The current events. If a stage has several, the last one in the list counts.

    void setInSessionEvents();
    const ByStage<NormalStageEvent>& getInSessionNomalStageEvent() const { return runningNormal_; }
    const ByStage<SpecialStageEvent>& getInSessionSpecialStageEvent() const { return runningSpecial_; }

    // ---- The special stages that are open now: first those opened by the server, then those opened by the
    // weekday schedule. A stage may be in both groups.

    void setOpenSpecialStages();
    const std::vector<SpecialStageCondition>& getOpenSpecialStages() const { return open_; }
    bool getSpecialStageCondition(std::uint64_t stageId, SpecialStageCondition& out) const;

    // True if the current time is between the start (inclusive) and the end (exclusive).
    static bool isInSession(std::int64_t start, std::int64_t end);
    static bool isInSession(int weekday, int startHour, int startMinute, int endHour, int endMinute);

private:
    std::vector<NormalStageEvent> normalEvents_;
    std::vector<SpecialStageEvent> specialEvents_;
    std::vector<SpecialStageCondition> conditions_;
    ByStage<NormalStageEvent> runningNormal_;
    ByStage<SpecialStageEvent> runningSpecial_;
    std::vector<SpecialStageCondition> open_;
};
