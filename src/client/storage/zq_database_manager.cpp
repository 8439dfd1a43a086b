#include "client/storage/zq_database_manager.h"

#include <utility>

#include "client/base/json_writer.h"
#include "client/storage/database_connector.h"

namespace {

using Advice = ZQDatabaseManager::Advice;

constexpr int kOnlyRow = 1;
constexpr std::size_t kMinWatchWordLength = 4;

constexpr const char* kLogin = "login";
constexpr const char* kStep = "quest_tutorial_current_step";
constexpr const char* kPattern = "quest_tutorial_finish_pattern";
constexpr const char* kBattleAdvice = "battle_tutorial_advice";
constexpr const char* kSortType = "sort_type";
constexpr const char* kWatchWord = "watch_word";
constexpr const char* kWatchWordEnabled = "watch_word_enable";
constexpr const char* kAccessToken = "twitter_access_token";
constexpr const char* kAccessSecret = "twitter_access_secret";
constexpr const char* kRequestToken = "twitter_request_token";
constexpr const char* kRequestSecret = "twitter_request_secret";

constexpr std::pair<const char*, bool Advice::*> kAdviceFlags[] = {
    {"multi", &Advice::multi},     {"area", &Advice::area},   {"quest", &Advice::quest},
    {"deck", &Advice::deck},       {"skill", &Advice::skill}, {"evol", &Advice::evol},
    {"enhance", &Advice::enhance}, {"item", &Advice::item},   {"prof", &Advice::prof},
};

int stepCountOf(ZQDatabaseManager::QUEST_TUTORIAL_PATTERN pattern) {
    constexpr std::pair<int, int> kStepsByPattern[] = {{2, 3}, {3, 8}};
    for (const auto& [known, steps] : kStepsByPattern)
        if (known == pattern) return steps;
    return 0;
}

JSON::Document load(const char* table) {
    return DatabaseConnector().readJSON(table, kOnlyRow);
}

bool save(const char* table, JsonWriter& record) {
    const std::string text = record.text();
    DatabaseConnector().write(table, kOnlyRow, text);
    return !text.empty();
}

}  // namespace

ZQDatabaseManager* ZQDatabaseManager::getInstance() {
    static ZQDatabaseManager instance;
    return &instance;
}

void ZQDatabaseManager::loadGoogleAutoLogin() {
    const JSON::Document record = load(skpCharGoogleLoginDatabase);
    if (record.root()) googleLogin_ = JSON::getInteger32(record, kLogin);
}

void ZQDatabaseManager::setGoogleAutoLogin(bool automatic) {
    googleLogin_ = automatic ? kAutomatic : kByHand;
    saveGoogleAutoLogin();
}

void ZQDatabaseManager::saveGoogleAutoLogin() {
    save(skpCharGoogleLoginDatabase, JsonWriter().add(kLogin, googleLogin_));
}

bool ZQDatabaseManager::loadQuestTutorial() {
    const std::string text = DatabaseConnector().readText(skpCharQuestTutorialDatabase, kOnlyRow);
    const JSON::Document record = JSON::parse(text);
    questTutorialStep_ = JSON::getInteger32(record, kStep, questTutorialStep_);
    questTutorialPattern_ = JSON::getInteger32(record, kPattern, questTutorialPattern_);
    battleTutorialAdvice_ = JSON::getBool(record, kBattleAdvice, battleTutorialAdvice_);
    return !text.empty();
}

bool ZQDatabaseManager::saveQuestTutorial() {
    return save(skpCharQuestTutorialDatabase, JsonWriter()
                                                  .add(kStep, questTutorialStep_)
                                                  .add(kPattern, questTutorialPattern_)
                                                  .add(kBattleAdvice, battleTutorialAdvice_));
}

void ZQDatabaseManager::setQuestTutorialStep(QUEST_TUTORIAL_STEP step) {
    questTutorialStep_ = step < stepCountOf(questTutorialPattern_) ? step : kQuestTutorialFinished;
}

bool ZQDatabaseManager::isQuestTutorial() const {
    return questTutorialStep_ < stepCountOf(questTutorialPattern_);
}

void ZQDatabaseManager::loadAdviceHistory() {
    if (adviceLoaded_) return;
    const JSON::Document record = load(skpCharAdviceHistoryDatabase);
    if (!record.root()) return;
    for (const auto& [key, flag] : kAdviceFlags) advice.*flag = JSON::getBool(record, key);
    adviceLoaded_ = true;
}

void ZQDatabaseManager::saveAdviceHistory() {
    JsonWriter record;
    for (const auto& [key, flag] : kAdviceFlags) record.add(key, advice.*flag);
    save(skpCharAdviceHistoryDatabase, record);
}

void ZQDatabaseManager::loadUnitSortType() {
    const JSON::Document record = load(skpCharUnitSortDatabase);
    const int type = JSON::getInteger32(record, kSortType);
    if (record.root() && UnitSort::isOrder(type))
        unitSortType_ = static_cast<UnitSort::kUnitSortType>(type);
    else
        setUnitSortType(UnitSort::kRecent);
}

void ZQDatabaseManager::setUnitSortType(UnitSort::kUnitSortType type) {
    unitSortType_ = type;
    save(skpCharUnitSortDatabase, JsonWriter().add(kSortType, static_cast<int>(type)));
}

void ZQDatabaseManager::loadMultiWatchWordConfig() {
    const JSON::Document record = load(skpCharMultiConfigDatabase);
    watchWord_ = JSON::getString(record, kWatchWord);
    watchWordEnabled_ = JSON::getBool(record, kWatchWordEnabled);
    saveMultiWatchWordConfig();
}

void ZQDatabaseManager::saveMultiWatchWordConfig() {
    save(skpCharMultiConfigDatabase,
         JsonWriter().add(kWatchWord, watchWord_).add(kWatchWordEnabled, watchWordEnabled_));
}

void ZQDatabaseManager::setMultiWatchWord(std::string_view word) {
    watchWord_ = word;
    saveMultiWatchWordConfig();
}

void ZQDatabaseManager::setWatchWordEnable(bool enable) {
    watchWordEnabled_ = enable;
    saveMultiWatchWordConfig();
}

bool ZQDatabaseManager::isValidWatchWord() const {
    return watchWordEnabled_ && watchWord_.size() >= kMinWatchWordLength;
}

bool ZQDatabaseManager::loadTwitterAccesskey() {
    const std::string text = DatabaseConnector().readText(TWITTER_ACCESS_DATABASE, kOnlyRow);
    const JSON::Document record = JSON::parse(text);
    twitterAccess_ = {JSON::getString(record, kAccessToken, twitterAccess_.token),
                      JSON::getString(record, kAccessSecret, twitterAccess_.secret)};
    twitterRequest_ = {JSON::getString(record, kRequestToken, twitterRequest_.token),
                       JSON::getString(record, kRequestSecret, twitterRequest_.secret)};
    return !text.empty();
}

bool ZQDatabaseManager::saveTwitterAccessKey() {
    return save(TWITTER_ACCESS_DATABASE, JsonWriter()
                                             .add(kAccessToken, twitterAccess_.token)
                                             .add(kAccessSecret, twitterAccess_.secret)
                                             .add(kRequestToken, twitterRequest_.token)
                                             .add(kRequestSecret, twitterRequest_.secret));
}

void ZQDatabaseManager::clearTwitterAccesskey() {
    twitterAccess_ = twitterRequest_ = {};
    saveTwitterAccessKey();
}

void ZQDatabaseManager::setTwitterRequestParam(std::string_view token, std::string_view secret) {
    twitterRequest_ = {std::string(token), std::string(secret)};
}

void ZQDatabaseManager::setTwitterAccessParam(std::string_view token, std::string_view secret) {
    twitterAccess_ = {std::string(token), std::string(secret)};
}

bool ZQDatabaseManager::isEnableTwitterAccess() const {
    return !twitterAccess_.token.empty() && !twitterRequest_.token.empty() && !twitterRequest_.secret.empty();
}
