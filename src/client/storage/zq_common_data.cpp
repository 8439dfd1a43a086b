#include "client/storage/zq_common_data.h"

#include <algorithm>
#include <climits>
#include <cstdlib>

#include "client/storage/database_connector.h"

namespace {

constexpr const char* kTable = "tutorial";
constexpr int kStepRow = 1;
constexpr int kAreaMapRow = 6;
constexpr int kSmashPracticeRow = 7;
constexpr int kGachaCardRow = 8;

constexpr const char* kDone = "true";

// Returns the number at the start of the text, or 0 if it is missing or negative.
int leadingCount(const std::string& text) {
    return static_cast<int>(std::clamp<long>(std::strtol(text.c_str(), nullptr, 10), 0, INT_MAX));
}

}  // namespace

ZQCommonData* ZQCommonData::getInstance() {
    static ZQCommonData instance;
    return &instance;
}

void ZQCommonData::loadTutorialDatabase() {
    DatabaseConnector database;
    const std::string text = database.readText(kTable, kStepRow);
    if (text.empty()) return;
    if (const int step = leadingCount(text); step >= kTutorialStarted && step <= kTutorialComplete)
        m_tutorial_step = step;
    if (database.readText(kTable, kAreaMapRow) == kDone) m_area_tutorial_done = true;
    loadTutorialDatabaseSmashPractice(database);
    loadTutorialDatabaseGachaCard(database);
}

void ZQCommonData::saveTutorialDatabase() {
    DatabaseConnector database;
    database.begin();
    database.write(kTable, kStepRow, std::to_string(m_tutorial_step));
    if (m_area_tutorial_done) database.write(kTable, kAreaMapRow, kDone);
    saveTutorialDatabaseSmashPractice(database);
    saveTutorialDatabaseGachaCard(database);
    database.commit();
}

void ZQCommonData::resetTutorialDatabase() {
    m_tutorial_step = kTutorialNotStarted;
    DatabaseConnector database;
    database.begin();
    database.write(kTable, kStepRow, "0");
    resetTutorialDatabaseSmashPractice(database);
    resetTutorialDatabaseGachaCard(database);
    database.commit();
}

void ZQCommonData::raiseTutorialStep(int serverStatus) {
    loadTutorialDatabase();
    if (serverStatus <= m_tutorial_step || serverStatus > kTutorialComplete) return;
    // Players who set their nickname on another device have already seen the home screen's hint there.
    m_tutorial_step = serverStatus == kTutorialNicknameSet ? kTutorialComplete : serverStatus;
    saveTutorialDatabase();
}

bool ZQCommonData::loadTutorialDatabaseSmashPractice(DatabaseConnector& database) {
    const std::string text = database.readText(kTable, kSmashPracticeRow);
    if (!text.empty()) m_smash_practice_count = leadingCount(text);
    return !text.empty();
}

bool ZQCommonData::loadTutorialDatabaseGachaCard(DatabaseConnector& database) {
    const std::string text = database.readText(kTable, kGachaCardRow);
    if (!text.empty()) m_tutorial_gacha_card_id = std::strtoull(text.c_str(), nullptr, 10);
    return !text.empty();
}

void ZQCommonData::saveTutorialDatabaseSmashPractice(DatabaseConnector& database) {
    database.write(kTable, kSmashPracticeRow, std::to_string(m_smash_practice_count));
}

void ZQCommonData::saveTutorialDatabaseGachaCard(DatabaseConnector& database) {
    database.write(kTable, kGachaCardRow, std::to_string(m_tutorial_gacha_card_id));
}

void ZQCommonData::resetTutorialDatabaseSmashPractice(DatabaseConnector& database) {
    database.write(kTable, kSmashPracticeRow, "0");
}

void ZQCommonData::resetTutorialDatabaseGachaCard(DatabaseConnector& database) {
    database.write(kTable, kGachaCardRow, "0");
}
