#include "client/base/zq_application_info.h"

#include "client/base/game_host.h"
#include "client/base/json.h"

ZQApplicationInfo* ZQApplicationInfo::getInstance() {
    static ZQApplicationInfo instance;
    return &instance;
}

bool ZQApplicationInfo::updateApplicationInfo() {
    const JSON::Document file = JSON::parseFile("application_information.json");
    unitBoxCapacityLimit = JSON::getInteger32(file, "card_box_capacity_limit");
    skillBoxCapacityLimit = JSON::getInteger32(file, "active_skill_box_capacity_limit");
    redirectUrl = withGameHost(JSON::getString(file, "redirect_url"));
    return file.result() == JSON::Result::Ok;
}
