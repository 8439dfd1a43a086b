#include "client/base/language_manager.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <map>
#include <regex>
#include <set>
#include <string>
#include <vector>

#include "client/base/plm_data.h"
#include "framework/core/settings/service_settings.h"
#include "support/empty_texts.h"

namespace {

std::string text(int id, int language) {
    plmData::getInstance()->setLanguage(language);
    const std::string result = LanguageManager::getStr(id);
    plmData::getInstance()->setLanguage(plmData::kEnglish);
    return result;
}

std::string formatSpecifiers(const std::string& text) {
    static const std::regex mark("%[0-9l]*.?");
    std::string marks;
    for (std::sregex_iterator found(text.begin(), text.end(), mark), end; found != end; ++found)
        marks += found->str();
    return marks;
}

TEST(LanguageManager, AnswersInTheSessionsLanguageAndWithNothingOutsideItsTables) {
    EXPECT_EQ(text(225, plmData::kEnglish), "The date has changed.");
    EXPECT_EQ(text(225, plmData::kThai), "เปลี่ยนวันที่แล้ว");
    EXPECT_EQ(text(225, 2), "");
    const std::string host = tamselBase::settings::serviceSettings().gameHosts.at(0);
    EXPECT_TRUE(text(699, plmData::kThai).starts_with("https://" + host + "/invite\n"));
    for (const int id : {-1, 0, 41, LanguageManager::kTextCount + 1})
        EXPECT_EQ(text(id, plmData::kEnglish), "") << id;

    EXPECT_STRNE(LanguageManager::getPoem(1, plmData::kEnglish), LanguageManager::getPoem(1, plmData::kThai));
    EXPECT_STREQ(LanguageManager::getPoem(1, 2), "");
    EXPECT_STREQ(LanguageManager::getPoem(LanguageManager::kPoemCount + 1, plmData::kEnglish), "");
}

TEST(LanguageManager, BothLanguagesTakeTheSameArguments) {
    for (int id = 1; id <= LanguageManager::kTextCount; ++id)
        EXPECT_EQ(formatSpecifiers(text(id, plmData::kThai)), formatSpecifiers(text(id, plmData::kEnglish)))
            << id;
}

TEST(LanguageManager, NoTextLacksItsThai) {
    constexpr int kFullStop = 993;  // id of the text for a full stop, which Thai doesn't use
    for (int id = 1; id <= LanguageManager::kTextCount; ++id)
        EXPECT_TRUE(text(id, plmData::kEnglish).empty() || !text(id, plmData::kThai).empty() ||
                    id == kFullStop)
            << id;
}

TEST(LanguageManager, PoemsFillTheBalloonExactly) {
    constexpr int kBalloonCharacters = 12 + 11 + 10;
    const auto beginsCharacter = [](char byte) { return (byte & 0xC0) != 0x80; };
    for (int id = 1; id <= LanguageManager::kPoemCount; ++id) {
        const bool exists = *LanguageManager::getPoem(id, plmData::kEnglish);
        for (const int language : {plmData::kEnglish, plmData::kThai})
            EXPECT_EQ(
                std::ranges::count_if(std::string(LanguageManager::getPoem(id, language)), beginsCharacter),
                exists ? kBalloonCharacters : 0)
                << id;
    }
}

// Parses declarations that start with `beginning`, such as `enum Text {kA = 5, kB};`, and returns the value
// of each constant. As in any enum, a missing value is the previous one plus one.
std::map<std::string, int> numbersIn(const std::string& code, const std::string& beginning) {
    static const std::regex entry(R"((k\w+)(?: = (\d+))?)");
    std::map<std::string, int> numbers;
    for (std::size_t at = 0; (at = code.find(beginning, at)) != code.npos; ++at) {
        const std::string list = code.substr(at, code.find(';', at) - at);
        int number = -1;
        for (std::sregex_iterator found(list.begin(), list.end(), entry), end; found != end; ++found) {
            number = (*found)[2].matched ? std::stoi(found->str(2)) : number + 1;
            numbers.emplace(found->str(1), number);
        }
    }
    return numbers;
}

// In the sources, text ids are values of an `enum Text`, constants with "Text" in their names, or numbers in
// calls to `localizedText`.
TEST(LanguageManager, HasEveryTextThatTheGameAsksFor) {
    static const std::regex remark("//[^\n]*"), call(R"(\blocalizedText\((\d+))");
    const std::filesystem::path sources = std::filesystem::path(std::getenv("HOUSE_SOURCE")) / "src";
    std::set<int> asked;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(sources)) {
        if (!entry.is_regular_file()) continue;
        std::ifstream file(entry.path());
        const std::string code =
            std::regex_replace(std::string{std::istreambuf_iterator<char>(file), {}}, remark, "");
        std::set<int> ids;
        for (const auto& [name, id] : numbersIn(code, "enum Text ")) ids.insert(id);
        for (const auto& [name, id] : numbersIn(code, "constexpr int k"))
            if (name.find("Text") != name.npos && id < LanguageManager::kTextCount) ids.insert(id);
        for (std::sregex_iterator found(code.begin(), code.end(), call), end; found != end; ++found)
            ids.insert(std::stoi(found->str(1)));
        for (const int id : ids)
            EXPECT_TRUE(mayBeEmpty(id) || !text(id, plmData::kEnglish).empty()) << entry.path() << ": " << id;
        asked.merge(ids);
    }
    EXPECT_GT(asked.size(), 350u) << "The game asks in a way that this test does not see.";
}

}  // namespace
