// The battle that is about to run, as the server's start document tells it: quest, members, rounds and deck.
// A field that is read from the document is named like its key. Nothing clears it between battles. GL thread.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "battle/rules/battle_types.h"
#include "client/base/json.h"

class BattleCommonData {
public:
    struct Member {
        std::uint64_t user_id = 0;  // the code's leading digits
        std::string code, nickname;
    };
    // Cells of 16 pixels.
    struct EnemyPosition {
        int x = 0, y = 0;
    };
    using BattlePosition = EnemyPosition;
    struct Trap {
        kWallTrapKind kind{};
        kTrapShape shape{};
        kBattleKind element{};
    };
    struct Wall {
        int hit_point = 0;
        kBattleKind element{};
        kWallTrapKind kind{};
    };
    struct EnemySkill {
        std::int64_t skill_id = 0;
        int level = 0;
    };
    struct Enemy {
        int level = 0;
        std::string name, nickname, poem;
        std::int64_t image_number = 0;
        kBattleKind main_element{};
        int hit_point = 0, attack = 0, defense = 0;
        double reach = 0, size = 0;
        int initial_velocity = 0;
        double weight = 0;
        int combo_limit = 0;
        double propagation_energy = 0;
        int initial_action_interval = 0, action_interval = 0;
        bool boss = false;
        ::Battle::AiType ai_type{};
        int skill_ai_type = 0, skill_ai_action_span = 0;
        bool weak_point = false;
        kWeapon weak_point_type{}, weapon{};
        std::vector<EnemySkill> skills;
        std::vector<int> classifications;
        int exp = 0, gold = 0, inspiration_level = 0;
        int drop_kind = 0, drop_rarity = 0;
    };
    // One round.
    struct Battle {
        static constexpr int kRandomPositions = 1;  // a position_type: both lists of positions are empty

        int number = 0, background_id = 0, background_music = 0;
        bool extra = false;
        std::string extra_name;
        int sky = 0, clear_logo = 0, position_type = 0;
        std::vector<Enemy> enemies;
        std::vector<Trap> traps;
        std::vector<std::vector<Wall>> walls;  // by edge, then by slot
        std::vector<EnemyPosition> enemy_positions;
        std::vector<BattlePosition> battle_positions;
    };
    struct ActiveSkill {
        std::int64_t id = 0, skill_id = 0;
        int level = 0, rarity = 0, skill_extension_id = 0;
    };
    // A skill that may spark in the unit during the battle.
    struct ActiveSkillInspiration {
        std::string kind;
        std::int64_t skill_id = 0;
        int level = 0, skill_extension_id = 0, probability = 0;
        std::int64_t target_skill_id = 0, id = 0;
        std::string inspiration_uuid;
        int rarity = 0;
    };
    struct Card {
        std::int64_t user_card_id = 0;
        std::string user_code;
        std::int64_t card_id = 0;
        int initial_velocity = 0, hit_point = 0, attack = 0;
        double reach = 0, weight = 0;
        int luck_with_bonus = 0, level = 0, support_skill_level = 0;
        double size = 0;
        std::string poem;
        std::vector<ActiveSkillInspiration> active_skill_inspirations;
        std::vector<ActiveSkill> active_skills;
    };

    static constexpr unsigned kNoMember = ~0u;

    // Made when it is first asked for.
    static BattleCommonData* getInstance();
    // Also makes the resume store.
    static void initInstance();
    static void disposeInstance();

    // ---- Filling. False for what is no JSON, and the fields stay as they were.
    bool setStartJson(const std::string& text);
    bool setStartJsonFile(const std::string& path);
    void parseStartJSON(JSON::Value root);
    void parseChallengeID(JSON::Value root);
    void clearJson() { mStartJsonText.clear(); }

    // ---- The room. The host is the first member; a text is empty where there is no such member.
    static bool isMultiPlay();
    std::string getHostUserCode() const { return getGuestUserCode(0); }
    std::string getGuestUserCode(int index) const;
    std::string getGuestUserName(int index) const;
    std::string getGuestUserName(const std::string& code) const;
    unsigned getUserIndex(const std::string& code) const;

    // ---- The round that the result data count. An empty one, and a line in the log, when there is none.
    const Battle& currentRound() const;
    int getRoundNumber() const { return currentRound().number; }
    int getBackgroundNumber() const { return currentRound().background_id; }
    int getBackgroundMusicNumber() const { return currentRound().background_music; }
    bool getExtraFloor() const { return currentRound().extra; }
    std::string getExtraName() const { return currentRound().extra_name; }
    int getSkyNumber() const { return currentRound().sky; }
    int getClearLogoNumber() const { return currentRound().clear_logo; }
    int getPositionType() const { return currentRound().position_type; }
    int getMaxRoundNumber() const { return battles.empty() ? 0 : battles.back().number; }

    // ---- A player alone gets faster with every kill.
    void addFrequencyRatio();
    void resetFrequencyRatio();

    std::string mStartJsonText;
    bool mIsResuming = false;  // the board is being rebuilt from the resume store
    static constexpr float mFrequencyBase = 4.0f / 3;
    float mFrequencyRatio = 1;
    float mTickFactor = mFrequencyBase;  // multiplies every count of physics steps
    bool mIsKindViewVisible = true;
    int mActionSequence = 0;  // of the flicks in a room

    std::string supporter_name, supporter_code;
    int supporter_level = 0;
    bool supporter_friend = false;
    int cost = -1;
    std::int64_t stage_id = 0, quest_id = 0, challenge_id = 0;
    int score_point = 0, action_point = 0, fall_point = 0, increase_luck = 0;
    bool prohibit_continue = false;
    std::vector<Member> members;
    std::vector<Battle> battles;
    std::vector<Card> cards;

private:
    void parseQuest(JSON::Value root);
    void parseMembers(JSON::Value root);
    void parseSupporter(JSON::Value root);
    void parseBattles(JSON::Value root);
    void parseDeck(JSON::Value root);
};

namespace Battle {

inline BattleCommonData& startData() {
    return *BattleCommonData::getInstance();
}

}  // namespace Battle
