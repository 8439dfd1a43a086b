// Who the player is on this device, and a few personal choices: the table "personal" of the local database,
// a small JSON object in each row. A row that is missing or spoilt gives an empty text, false or 0. GL
// thread.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

class PersonalDatabase {
public:
    struct BattleConfig {
        bool kind_view = false;
    };

    static PersonalDatabase* getInstance();
    virtual ~PersonalDatabase() = default;

    // ---- Texts that are read from the file once; empty when there is none.

    std::string getSession() { return cached(kSession); }  // of the game's server
    void setSession(std::string_view text) { store(kSession, text); }
    std::string getUsercode() { return cached(kUsercode); }
    void setUsercode(std::string_view text) { store(kUsercode, text); }
    std::string getLanguage() { return cached(kLanguage); }  // "en" or "th"
    void setLanguage(std::string_view text) { store(kLanguage, text); }
    // The account on the publisher's platform. The password is never logged or shown.
    std::string getUsername() { return cached(kUsername); }
    void setUsername(std::string_view text) { store(kUsername, text); }
    std::string getPassword() { return cached(kPassword); }
    void setPassword(std::string_view text) { store(kPassword, text); }
    // Marks of the title's ways in.
    std::string getFacebook() { return cached(kFacebook); }
    void setFacebook(std::string_view text) { store(kFacebook, text); }
    std::string getInstall() { return cached(kInstall); }
    void setInstall(std::string_view text) { store(kInstall, text); }
    // Whether he may have had a login whose rows can't be read any more.
    bool isLoginDamaged();

    // ---- Unique keys. A getter says whether there is one, and leaves `out` alone when no row is stored.

    bool getUUID(std::string& out) { return load(kUUID, out); }
    void setUUID(std::string_view text) { store(kUUID, text); }
    // Whether one was stored that can't be read any more. A new player's is empty or missing.
    bool isUUIDDamaged();
    bool getParentUUID(std::string& out) { return load(kParentUUID, out); }
    void setParentUUID(std::string_view text) { store(kParentUUID, text); }
    bool getTutorialUUID(std::string& out) { return load(kTutorialUUID, out); }
    void setTutorialUUID(std::string_view text) { store(kTutorialUUID, text); }
    // A new one of 32 hexadecimal digits; not stored.
    static std::string genUUID();

    // ---- What the player chose last

    bool isRegisterAccount() { return userAction().is_register_account; }
    void updateRegisterAccount(bool registered);
    int getCurrentDeckIndex() { return userAction().current_deck_index; }
    void updateCurrentDeckIndex(int index);
    int getCurrentUnitTableSortType() { return userAction().current_unit_table_sort_type; }
    void updateCurrentUnitTableSortType(int type);

    const BattleConfig& getBattleConfig();
    void updateBattleConfig(const BattleConfig& config);

    // ---- Achievements. A list is replaced by the stored ids, oldest first, when there are any.

    bool isLockAchievement(std::string_view id, std::vector<std::string>* list = nullptr);
    // False when it was unlocked before.
    bool unlockAchievement(std::string_view id);
    // False when no list is stored.
    bool getAchievementArray(std::vector<std::string>* list);

    // ---- Numbers by name

    std::uint64_t getVersionNumber(const std::string& name);
    void saveVersionNumber(const std::string& name, double number);

private:
    // A row that holds one text.
    struct Item {
        int row;
        const char* key;
    };
    static constexpr Item kUUID{1, "unique_key"};
    static constexpr Item kSession{3, "session_key"};
    static constexpr Item kParentUUID{7, "parent_unique_key"};
    static constexpr Item kTutorialUUID{8, "tutorial_uuid"};
    static constexpr Item kLanguage{9, "language_key"};
    static constexpr Item kUsername{10, "username_key"};
    static constexpr Item kPassword{11, "password_key"};
    static constexpr Item kUsercode{12, "usercode_key"};
    static constexpr Item kFacebook{13, "facebook_key"};
    static constexpr Item kInstall{14, "install_key"};

    struct UserAction {
        bool is_register_account = false;
        int current_deck_index = 0;
        int current_unit_table_sort_type = 0;
    };

    static bool load(Item item, std::string& out);
    const std::string& cached(Item item);
    void store(Item item, std::string_view text);
    UserAction& userAction();
    void saveUserAction();

    std::map<int, std::string> texts_;  // by row
    UserAction userAction_;
    bool userActionLoaded_ = false;
    BattleConfig battleConfig_;
    bool battleConfigLoaded_ = false;
};
