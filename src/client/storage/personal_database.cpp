#include "client/storage/personal_database.h"

#include <algorithm>
#include <array>

#include "client/base/json_writer.h"
#include "client/base/random_key.h"
#include "client/storage/database_connector.h"

namespace {

constexpr const char* kTable = "personal";
constexpr int kVersionsRow = 2;
constexpr int kUserActionRow = 4;
constexpr int kBattleConfigRow = 5;
constexpr int kAchievementsRow = 6;

constexpr const char* kRegisterAccount = "is_register_account";
constexpr const char* kDeckIndex = "current_deck_index";
constexpr const char* kSortType = "current_unit_table_sort_type";
constexpr const char* kKindView = "kind_view";
constexpr const char* kAchievements = "arh_ids";

JSON::Document readRow(int row) {
    return DatabaseConnector().readJSON(kTable, row);
}

void writeRow(int row, JsonWriter& object) {
    DatabaseConnector().write(kTable, row, object.text());
}

// Returns the names and version numbers in the order in which they are stored. The values are read by
// position, because a name may contain "/", the separator in JSON paths.
std::vector<std::pair<std::string, double>> storedVersions() {
    const JSON::Document row = readRow(kVersionsRow);
    std::vector<std::pair<std::string, double>> versions;
    JSON::Value* value = tamselBase::Data::yajlJson::ValueMediator::getValues(row);
    for (const std::string& name : JSON::getKeys(row)) versions.emplace_back(name, JSON::asDouble(*value++));
    return versions;
}

}  // namespace

PersonalDatabase* PersonalDatabase::getInstance() {
    static PersonalDatabase instance;
    return &instance;
}

bool PersonalDatabase::load(Item item, std::string& out) {
    const JSON::Document row = readRow(item.row);
    if (!row.root()) return false;
    out = JSON::getString(row, item.key);
    return !out.empty();
}

const std::string& PersonalDatabase::cached(Item item) {
    std::string& text = texts_[item.row];
    if (text.empty()) load(item, text);
    return text;
}

void PersonalDatabase::store(Item item, std::string_view text) {
    const auto layout = item.row == kTutorialUUID.row ? JsonWriter::kCompact : JsonWriter::kIndented;
    writeRow(item.row, JsonWriter(layout).add(item.key, text));
    texts_.erase(item.row);  // so that the next getter reads the row again
}

bool PersonalDatabase::isLoginDamaged() {
    if (!getUsername().empty() && !getPassword().empty()) return false;
    DatabaseConnector database;
    std::string text;
    return std::ranges::any_of(std::array{kUsername, kPassword, kFacebook},
                               [&](const Item& item) { return !database.read(kTable, item.row, text); });
}

bool PersonalDatabase::isUUIDDamaged() {
    std::string text;
    return !DatabaseConnector().read(kTable, kUUID.row, text);
}

// This key alone gives access to a transferred account, so it must be unpredictable. Don't use the
// framework's generator, which is seeded with the time of day.
std::string PersonalDatabase::genUUID() {
    return randomKey();
}

PersonalDatabase::UserAction& PersonalDatabase::userAction() {
    if (userActionLoaded_) return userAction_;
    if (const JSON::Document row = readRow(kUserActionRow); row.root()) {
        userAction_ = {JSON::getBool(row, kRegisterAccount), JSON::getInteger32(row, kDeckIndex),
                       JSON::getInteger32(row, kSortType)};
        userActionLoaded_ = true;
    }
    return userAction_;
}

void PersonalDatabase::saveUserAction() {
    writeRow(kUserActionRow, JsonWriter()
                                 .add(kRegisterAccount, userAction_.is_register_account)
                                 .add(kDeckIndex, userAction_.current_deck_index)
                                 .add(kSortType, userAction_.current_unit_table_sort_type));
}

void PersonalDatabase::updateRegisterAccount(bool registered) {
    userAction().is_register_account = registered;
    saveUserAction();
}

void PersonalDatabase::updateCurrentDeckIndex(int index) {
    userAction().current_deck_index = index;
    saveUserAction();
}

void PersonalDatabase::updateCurrentUnitTableSortType(int type) {
    userAction().current_unit_table_sort_type = type;
    saveUserAction();
}

const PersonalDatabase::BattleConfig& PersonalDatabase::getBattleConfig() {
    std::string text;
    if (battleConfigLoaded_ || !DatabaseConnector().read(kTable, kBattleConfigRow, text))
        return battleConfig_;
    const JSON::Document row = JSON::parse(text);
    battleConfig_.kind_view = JSON::getBool(row, kKindView);
    battleConfigLoaded_ = true;
    if (text.empty()) updateBattleConfig(battleConfig_);
    return battleConfig_;
}

void PersonalDatabase::updateBattleConfig(const BattleConfig& config) {
    battleConfig_ = config;
    battleConfigLoaded_ = true;
    writeRow(kBattleConfigRow, JsonWriter().add(kKindView, config.kind_view));
}

bool PersonalDatabase::getAchievementArray(std::vector<std::string>* list) {
    const JSON::Document row = readRow(kAchievementsRow);
    const JSON::Value ids = JSON::getArray(row, kAchievements);
    if (!JSON::elements(ids).empty()) list->clear();
    for (const JSON::Value id : JSON::elements(ids)) list->push_back(JSON::asString(id));
    return ids != nullptr;
}

bool PersonalDatabase::isLockAchievement(std::string_view id, std::vector<std::string>* list) {
    std::vector<std::string> unlocked;
    getAchievementArray(&unlocked);
    if (list && !unlocked.empty()) *list = unlocked;
    return std::ranges::find(unlocked, id) == unlocked.end();
}

bool PersonalDatabase::unlockAchievement(std::string_view id) {
    std::vector<std::string> unlocked;
    if (!isLockAchievement(id, &unlocked)) return false;
    unlocked.emplace_back(id);
    writeRow(kAchievementsRow, JsonWriter().add(kAchievements, unlocked));
    return true;
}

std::uint64_t PersonalDatabase::getVersionNumber(const std::string& name) {
    constexpr double kBeyondRange = 0x1p64;
    for (const auto& [stored, number] : storedVersions())
        if (stored == name && number > 0 && number < kBeyondRange) return static_cast<std::uint64_t>(number);
    return 0;
}

void PersonalDatabase::saveVersionNumber(const std::string& name, double number) {
    JsonWriter row(JsonWriter::kIndented);
    bool replaced = false;
    for (const auto& [stored, old] : storedVersions()) {
        row.add(stored.c_str(), stored == name ? number : old);
        replaced |= stored == name;
    }
    if (!replaced) row.add(name.c_str(), number);
    writeRow(kVersionsRow, row);
}
