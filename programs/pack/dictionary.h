// The content is written in English; the dictionary gives its Thai. A *.words file has one line for a text:
//
//     # a remark
//     Give up?  |  ยอมแพ้หรือไม่?                 \n breaks a line; double quotes keep blanks at the ends
//     HP                                        the same in both languages
//     {1} waits on floor {2}.  |  {1} รออยู่ที่ชั้น {2}
//
// A gap takes a number, or a text that has a line of its own. A text without two Latin letters in a row, or
// with Thai in it, needs no line. Any thread.
#pragma once

#include <filesystem>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace pack {

class Dictionary {
public:
    // Of all *.words in the folder; empty when there is none.
    explicit Dictionary(const std::filesystem::path& folder);
    const std::filesystem::path& getFolder() const { return folder_; }

    // A text that it lacks stays as it is.
    std::string translate(const std::string& text) const;
    // The same for the words of a JSON text.
    std::string translateJson(const std::string& json) const;

    // One line for each text that it lacks and for each of its own lines that none of them needs. `texts`:
    // each with where it stands.
    std::vector<std::string> findFaults(const std::map<std::string, std::string>& texts) const;

private:
    struct Line {
        std::string thai, place;
    };
    using Used = std::set<const Line*>;

    void read(std::string_view line, const std::string& place);
    std::optional<std::string> find(std::string_view text, Used& used) const;
    std::optional<std::string> findPlain(std::string_view text, Used& used) const;
    std::optional<std::string> fill(std::string_view pattern, std::string_view text, const std::string& thai,
                                    Used& used) const;

    const std::filesystem::path folder_;
    std::map<std::string, Line, std::less<>> plain_, withGaps_;  // by the English
};

// What a player reads of a JSON text: all under the keys of names, titles and descriptions.
std::vector<std::string> wordsInJson(const std::string& json);

}  // namespace pack
