#include "phone/device/profile.h"

#include <fstream>
#include <nlohmann/json.hpp>
#include <random>

#include "phone/log/android_log.h"

namespace fs = std::filesystem;
using nlohmann::json;

namespace phone::device {

namespace {

constexpr char tag[] = "Phone";

std::string random_hex(int digits) {
    std::random_device random;
    std::string text;
    for (int i = 0; i < digits; ++i) text += "0123456789abcdef"[random() % 16];
    return text;
}

// Each stored fact by its name, for both directions.
void each_fact(auto& profile, const auto& fact) {
    fact("width", profile.width);
    fact("height", profile.height);
    fact("language", profile.language);
    fact("os_version", profile.os_version);
    fact("os_version_code", profile.os_version_code);
    fact("model", profile.model);
    fact("android_id", profile.android_id);
    fact("version_name", profile.version_name);
    fact("version_code", profile.version_code);
    fact("country", profile.country);
    fact("currency", profile.currency);
    fact("time_zone", profile.time_zone);
    fact("push_token", profile.push_token);
    fact("free_space", profile.free_space);
    fact("latitude", profile.position.latitude);
    fact("longitude", profile.position.longitude);
    fact("log_level", profile.log_level);
    fact("opens_browser", profile.opens_browser);
    fact("facebook_permissions", profile.facebook_permissions);
    fact("settings", profile.settings);
}

template <class T>
void from(const json& value, T& fact) {
    fact = value.get<T>();
}
template <class T>
void from(const json& value, std::optional<T>& fact) {
    fact = value.is_null() ? std::optional<T>() : value.get<T>();
}
template <class T>
json to(const T& fact) {
    return fact;
}
template <class T>
json to(const std::optional<T>& fact) {
    return fact ? json(*fact) : json();
}

}  // namespace

bool write_file(const fs::path& path, const std::string& text) {
    fs::path fresh = path;
    fresh += ".new";
    std::ofstream file(fresh, std::ios::binary);
    file << text;
    file.close();
    std::error_code error;
    if (file) fs::rename(fresh, path, error);
    if (!file || error) {
        log::error(tag, "cannot write " + path.string());
        return false;
    }
    return true;
}

Profile load_profile(const fs::path& folder) {
    Profile profile;
    profile.folder = fs::absolute(folder);
    profile.push_token = random_hex(32);
    fs::create_directories(profile.files());

    const fs::path path = profile.folder / "profile.json";
    if (std::ifstream file(path); file) {
        const json stored = json::parse(file, nullptr, false);
        if (!stored.is_object()) log::error(tag, path.string() + " is no JSON object; the defaults hold");
        each_fact(profile, [&](const char* name, auto& fact) {
            if (!stored.is_object() || !stored.contains(name)) return;
            try {
                from(stored[name], fact);
            } catch (const json::exception&) {
                log::error(tag, path.string() + ": \"" + name + "\" has the wrong kind; its default holds");
            }
        });
        if (!stored.is_object())  // it may be worth repairing by hand
            fs::rename(path, profile.folder / "profile.json.broken");
    }
    if (profile.android_id.empty()) profile.android_id = random_hex(16);
    profile.save();
    return profile;
}

bool Profile::save() const {
    json stored;
    each_fact(*this, [&](const char* name, const auto& fact) { stored[name] = to(fact); });
    return write_file(folder / "profile.json",
                      stored.dump(2, ' ', false, json::error_handler_t::replace) + "\n");
}

}  // namespace phone::device
