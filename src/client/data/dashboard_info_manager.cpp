#include "client/data/dashboard_info_manager.h"

#include <algorithm>

#include "client/storage/zq_database_manager.h"

DashboardInfoManager* DashboardInfoManager::getInstance() {
    static DashboardInfoManager manager;
    return &manager;
}

bool DashboardInfoManager::updateFromReply(JSON::Value reply) {
    const JSON::Value player = JSON::getObject(reply, "user");
    if (!player) return false;
    DashboardInfo next;
    GameStruct::createDashboardInfo(player, next);
    updateDashboard(next);
    updateLatestTopic(JSON::getInteger(reply, "latest_topic_published_at"),
                      ZQDatabaseManager::getInstance()->lastReadNoticeTime);
    return true;
}

void DashboardInfoManager::updateDashboard(const DashboardInfo& next) {
    hasNewFellowRequest = next.fellow_requests_count > dashboard.fellow_requests_count;
    hasNewGift = next.gifts_count > dashboard.gifts_count;
    hasNewMission = next.mission_receivable_count > dashboard.mission_receivable_count;
    dashboard = next;
}

void DashboardInfoManager::updateLatestTopic(std::int64_t publishedAt, std::int64_t topicReadTime) {
    hasNewTopic = publishedAt > std::max(latestTopicPublishedAt, topicReadTime);
    latestTopicPublishedAt = publishedAt;
}

void DashboardInfoManager::updateLatestActivity(std::int64_t time) {
    hasNewActivity = time > latestActivityTime;
    latestActivityTime = time;
}
