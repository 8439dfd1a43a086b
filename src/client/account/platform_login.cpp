#include "client/account/platform_login.h"

#include <cmath>

#include "client/base/format_text.h"
#include "client/base/json_writer.h"
#include "client/base/plm_data.h"
#include "client/storage/personal_database.h"
#include "client/storage/user_config.h"
#include "framework/media/bridge/app_platform.h"
#include "phone/device/sdkbox/plugin_facebook.h"
#include "phone/device/sdkbox/plugin_google_analytics.h"

namespace plm {

namespace {

std::string withClientAndDevice(JsonWriter& body) {
    const tamselBase::QVAppPlatform* const phone = tamselBase::QVAppPlatform::instance();
    const std::string deviceType = JsonWriter()
                                       .add("os", plmData::kPhoneSystem)
                                       .add("version", phone->osVersion)
                                       .add("model", phone->modelName)
                                       .text();
    return addClientFields(body)
        .add("device_hash", UserConfig::getNotificationToken())
        .add("device_unique", phone->androidId)
        .add("device_type", deviceType)
        .text();
}

}  // namespace

JsonWriter& addClientFields(JsonWriter& body) {
    return body.add("lang", PersonalDatabase::getInstance()->getLanguage())
        .add("country_id", plmData::kRegion)
        .add("c_v", plmData::kClientVersion)
        .add("game_id", plmData::kGameId);
}

std::string loginBody(const std::string& username, const std::string& password) {
    return withClientAndDevice(JsonWriter().add("username", username).add("password", password));
}

std::string facebookBody() {
    using sdkbox::PluginFacebook;
    return withClientAndDevice(JsonWriter()
                                   .add("fb_id", PluginFacebook::getUserID())
                                   .add("fb_token", PluginFacebook::getAccessToken()));
}

bool hasMessage(JSON::Value reply, std::string_view message) {
    return JSON::getString(reply, "message") == message;
}

std::optional<std::string> refusalReason(JSON::Value reply) {
    const JSON::Value error = JSON::getObject(reply, "error");
    if (!error) return std::nullopt;
    const std::string english = JSON::getString(error, "message");
    return plmData::getInstance()->isThai() ? JSON::getString(error, "message_th", english) : english;
}

// The platform may send the ID as a floating-point number.
std::string userIdOf(JSON::Value reply) {
    return formatText("%.0f", std::trunc(JSON::getDouble(reply, "data/user_id")));
}

void handleLoginReply(JSON::Value reply) {
    plmData* const session = plmData::getInstance();
    session->setSessionKey(JSON::getString(reply, "data/session_key"));
    session->setGameId(plmData::kGameId);
    session->setUserId(userIdOf(reply));
    sdkbox::PluginGoogleAnalytics::setUser(session->getUserId());
}

}  // namespace plm
