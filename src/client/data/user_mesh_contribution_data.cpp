#include "client/data/user_mesh_contribution_data.h"

#include <algorithm>
#include <utility>

#include "client/base/json_writer.h"
#include "framework/core/util/time_helper.h"

std::string UserMeshContributionData::levelRequestBody() {
    return JsonWriter().add("time", tamselBase::util::QVTimeHelper::deviceSeconds()).text();
}

void UserMeshContributionData::takeLevel(JSON::Value reply) {
    if (!reply) return;
    contributionLevel = JSON::getInteger32(reply, "base_mesh_contribution_level");
    isContributionLevelUpped = JSON::getBool(reply, "has_base_mesh_contribution_level_upped");
}

void UserMeshContributionData::setNewsText(std::string text) {
    if (std::ranges::find(newsTexts, text) == newsTexts.end()) newsTexts.push_back(std::move(text));
}
