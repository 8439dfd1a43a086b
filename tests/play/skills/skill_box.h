// A player at home whose leader has three slots, and who owns one skill of each kind that the editor knows.
#pragma once

#include "play/home.h"
#include "play/scenes.h"
#include "play/steps.h"

namespace skill_box {

using namespace play;
using Json = LocalServer::Json;
using Id = std::int64_t;

inline constexpr const char* kSlotsPath = "/api/v1/user_cards/*/skill_slot";
inline constexpr const char* kSealPath = "/api/v1/user_active_skills/*";

struct Skill {
    Id id;
    int kind;
    const char* name;
};
inline constexpr Skill kOwn{1001, 10110002, "Lantern Arc"};           // in the leader's first slot
inline constexpr Skill kUnmastered{1002, 10110001, "Wick Slash"};     // in his second, not mastered
inline constexpr Skill kOnSpareUnit{1003, 10210001, "Ripple Cut"};    // the spare unit holds it
inline constexpr Skill kFree{1004, 10110011, "Thousand Wicks"};       // in the box
inline constexpr Skill kForOtherWeapon{1005, 10340001, "Kite Shot"};  // there too; not for a sword
inline constexpr Id kSpare = 1000;                                    // a unit in no deck

struct SkillBox : AtHome {
    // The first-visit guides have been seen.
    explicit SkillBox(const std::string& language = "en");

    // Puts the skills as they are told above, on the server and in the game.
    void arrange();
    // The game gets what the server has now; the requests so far are forgotten.
    void refreshCaches();

    // Of its icon, the one in front.
    engine::Point placeOf(Id unit);
    void holdUnit(Id unit);
    // The button of the row with that skill.
    void pressBeside(const Skill& skill, const std::string& button);
    // Until so many requests of that path have come, and the game waits no more. Gives them.
    std::vector<LocalServer::Request> awaitReplies(const std::string& path, std::size_t count,
                                                   Line line = Line::current());
    // "detail editor chooser", as far as they are open.
    std::string openLayers();

    // The first deck's, as the player got it.
    std::array<Id, 3> team{};
    Id leader() const { return team[0]; }
};

// The body of a request for slots; 0 is an empty one.
Json slots(const std::vector<Id>& skills);

}  // namespace skill_box
