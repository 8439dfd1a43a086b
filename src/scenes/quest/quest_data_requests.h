// The four requests that keep stages, conditions and tickets fresh, for a scene that holds this by value.
// What was asked for and never came (a failure, an unreadable reply, the player left) is out of date again
// when the scene ends; until then the old data stand.
#pragma once

#include <set>

#include "client/http/http_connector.h"

class HttpJsonloader;

class QuestDataRequests {
public:
    // Also the tags; the scene's own begin at kFirstFreeTag.
    enum Kind : HttpTag { kNormalStages = 1, kConditions, kSpecialStages, kTickets };
    static constexpr HttpTag kFirstFreeTag = kTickets + 1;

    explicit QuestDataRequests(HttpJsonloader& scene) : scene_(scene) {}
    ~QuestDataRequests();
    QuestDataRequests(const QuestDataRequests&) = delete;
    QuestDataRequests& operator=(const QuestDataRequests&) = delete;

    // Asks for the first of these that is out of date; false when none is.
    bool requestFirstOutdated(std::initializer_list<Kind> kinds);
    // Gives the reply to the quest manager; false when it can't be read. Towers that are cleared bring their
    // achievements.
    [[nodiscard]] bool handle(const HttpConnector* reply);

private:
    HttpJsonloader& scene_;
    std::set<Kind> awaited_;
};
