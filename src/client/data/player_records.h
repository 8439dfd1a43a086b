// What the server tells about the player: status, profile and dashboard. Plain records, copied by value; a
// field is named like its key in the reply, and is 0, false or empty when the reply lacks it.
#pragma once

#include <cstdint>
#include <string>

#include "client/base/json.h"

// The "current_user" of a new session.
struct UserInfo {
    int level = 0;
    int exp = 0;
    int min_exp = 0;  // at the start of the level
    int max_exp = 0;
    int stamina = 0;
    int max_stamina = 0;
    int stamina_full_recover_second = 0;
    int stamina_recovery_second = 0;  // for one point
    int kpoint = 0;                   // premium points
    int current_money = 0;
};

struct UserProfile {
    std::string country;
    std::string code;
    std::string nickname;
    std::string comment;
    std::string poem;

    bool has_base_mesh = false;
    std::uint64_t base_mesh_id = 0;
    std::string base_mesh_name;  // the nickname while there is no base mesh
    bool enable_rename = false;
    bool change_request = false;
    bool already_rename = false;

    bool push_status = false;
    int card_box_capacity = 0;
    int active_skill_box_capacity = 0;
    int max_fellow = 0;
};

// Holds the player's own profile; screens read it, change it and assign to it.
class UserProfileManager {
public:
    static UserProfile* getInstance();
};

// What header, footer and home screen show.
struct DashboardInfo {
    int base_mesh_id = 0;
    std::string base_mesh_name;  // the player's nickname while there is no base mesh
    int level = 0;
    int exp = 0;
    int stamina = 0;
    int max_stamina = 0;
    int stamina_recovery_second = 0;
    int stamina_full_recover_second = 0;
    int additional_stamina = 0;
    int current_money = 0;
    int kpoint = 0;
    int friend_point = 0;

    // What waits for the player.
    int gifts_count = 0;
    int fellow_requests_count = 0;
    int mission_receivable_count = 0;
    bool has_active_review_mission = false;

    std::string country;
};

namespace GameStruct {

void createUserInfo(JSON::Value json, UserInfo& info);
// Without a base mesh in the reply, these two leave its id and its rename flags as they are.
void createUserProfile(JSON::Value json, UserProfile& profile);
void createDashboardInfo(JSON::Value json, DashboardInfo& info);

}  // namespace GameStruct
