// The last dashboard, and what was new in it. The footer's badge and the home screen read it; the screens
// that hear from the server or use something up keep it current. GL thread only.
#pragma once

#include <cstdint>
#include <string>

#include "client/data/player_records.h"

// Something to post on a social network.
struct SnsCampaignInfo {
    bool isEnabled = false;
    int id = 0;
    std::string postBody;
    std::string postImagePath;
};

struct DashboardInfoManager {
    static DashboardInfoManager* getInstance();

    // The server's dashboard and its latest notice. False, and nothing changes, for a reply without a player:
    // it would set rank and purse to 0.
    bool updateFromReply(JSON::Value reply);
    // Each takes the new values and sets its flags by what has grown since the last ones.
    void updateDashboard(const DashboardInfo& next);
    // topicReadTime: when the player last looked at the notices.
    void updateLatestTopic(std::int64_t publishedAt, std::int64_t topicReadTime);
    void updateLatestActivity(std::int64_t time);

    DashboardInfo dashboard;
    std::int64_t latestTopicPublishedAt = 0;
    std::int64_t latestActivityTime = 0;
    SnsCampaignInfo snsCampaign;

    bool hasNewTopic = false;
    bool hasNewFellowRequest = false;
    bool hasNewGift = false;
    bool hasNewMission = false;
    bool hasNewActivity = false;
};
