// A few values that many scenes share: how far the opening tutorial has come, which outlives the run in the
// table "tutorial", and what the version check said, which doesn't. GL thread.
#pragma once

#include <cstdint>

class DatabaseConnector;

class ZQCommonData {
public:
    // Of the standard list that fills a screen's width, in points.
    static constexpr float SCROLL_VIEW_HEIGHT = 475;

    // Stored, and compared with the server's "tutorial_status".
    enum TutorialStep : int {
        kTutorialNotStarted = 0,
        kTutorialStarted = 1,         // registered; the tutorial battle comes next
        kTutorialBattleFinished = 2,  // the guided draw comes next
        kTutorialGachaDone = 3,       // the nickname comes next
        kTutorialNicknameSet = 4,     // the home screen still owes its hint
        kTutorialComplete = 5,
    };

    static ZQCommonData* getInstance();

    // Without a stored step all stays as it is.
    void loadTutorialDatabase();
    void saveTutorialDatabase();
    // Back to the start in the file, but for the area map. In memory only the step goes back.
    void resetTutorialDatabase();
    // Loads, and saves the server's status when that is further on.
    void raiseTutorialStep(int serverStatus);

    // One row alone. The first two say whether there was a value.
    bool loadTutorialDatabaseSmashPractice(DatabaseConnector& database);
    bool loadTutorialDatabaseGachaCard(DatabaseConnector& database);
    void saveTutorialDatabaseSmashPractice(DatabaseConnector& database);
    void saveTutorialDatabaseGachaCard(DatabaseConnector& database);
    void resetTutorialDatabaseSmashPractice(DatabaseConnector& database);
    void resetTutorialDatabaseGachaCard(DatabaseConnector& database);

    int m_tutorial_step = kTutorialNotStarted;
    int m_smash_practice_count = 0;
    bool m_area_tutorial_done = false;
    std::uint64_t m_tutorial_gacha_card_id = 0;  // the user card that was drawn

    bool m_app_review = false;
    int m_bcd_version = 0;  // of the records that the members of a battle exchange
};
