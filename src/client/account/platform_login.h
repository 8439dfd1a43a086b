// Logging in at the publisher's platform, by password or by Facebook: what is sent, and what a reply means.
// The boot, the title and the account screens all do it this way. GL thread.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "client/base/json.h"

class JsonWriter;

namespace plm {

// How the player of this device logs in, as the install marker says it.
inline constexpr std::string_view kByPassword = "loginnm", kByFacebook = "loginfb";

// The "message" of a reply that lets the player in.
inline constexpr std::string_view kLoginAccepted = "login success";
inline constexpr std::string_view kFacebookAccepted = "Facbook connect Successfully";

// Language, region, version and game: part of every body.
JsonWriter& addClientFields(JsonWriter& body);
std::string loginBody(const std::string& username, const std::string& password);
// With the id and the token that the plug-in holds.
std::string facebookBody();

bool hasMessage(JSON::Value reply, std::string_view message);
// The platform's reason, in the player's language. Nothing when the reply holds no "error": what is neither
// accepted nor refused did not come from the platform, and deserves another try.
std::optional<std::string> refusalReason(JSON::Value reply);

// ---- Of an accepted reply
std::string userIdOf(JSON::Value reply);
// Keeps the session in plmData.
void handleLoginReply(JSON::Value reply);

}  // namespace plm
