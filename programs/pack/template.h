// Templates: texts with {expressions} and @ lines (the form: README.md). Families, drawings, animations and
// scores are all read through them. Any thread.
#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "pack/expression.h"

namespace pack {

struct TemplateFile;

// A line of a template, with the lines that it governs.
struct Statement {
    enum class Kind { kText, kSet, kDefault, kUse, kWords, kFor, kIf };

    Kind kind = Kind::kText;
    const TemplateFile* file = nullptr;
    int line = 0;
    std::string text;                // the plain line, or a condition
    std::vector<std::string> words;  // behind the @ word
    std::vector<Statement> body;
    std::vector<Statement> elseBody;  // of a condition

    // "file:line"
    std::string place() const;
};
using Template = std::vector<Statement>;

struct TemplateFile {
    std::filesystem::path path;
    Template whole;
    std::map<std::string, Template> defined;
};

// What came out of a template.
struct ExpandedText {
    std::string text;
    std::vector<const Statement*> origins;  // of each line; null for what pack put around them
    int uses = 0;

    void append(const std::string& line, const Statement* origin = nullptr);
    // Of a mistake in `text` that is reported as ":LINE: reason": the same with the source's place.
    std::string locate(const std::string& message) const;
};

// The folder of shared drawings and values, and all templates that were read.
class Drawings {
public:
    explicit Drawings(std::filesystem::path folder);

    // A scope that knows the shared values.
    Scope scope() const { return {.own = {}, .shared = &shared_}; }
    const TemplateFile& load(const std::filesystem::path& path) const;
    // `user`: the file that names it; `extension`: that of the kind of drawing that is wanted.
    const Template& find(const std::string& name, const TemplateFile& user,
                         const std::string& extension) const;

    // Hands every plain line, not yet filled in, to `consume`.
    using LineHandler = std::function<void(const Statement& line, const Scope& scope)>;
    void forEachLine(const Template& lines, Scope& scope, const std::string& extension,
                     const LineHandler& consume) const;
    // Appends to `out`.
    void expand(const Template& lines, Scope& scope, const std::string& extension, ExpandedText& out) const;
    // The texts of all @words of a picture.
    std::vector<std::string> letteringOf(const Template& lines, Scope scope) const;

private:
    const Template* findShared(const std::string& name, const std::string& extension) const;

    const std::filesystem::path folder_;
    Values shared_;
    mutable std::mutex lock_;
    mutable std::map<std::string, std::unique_ptr<TemplateFile>> loaded_;  // under lock_
    mutable std::map<std::string, const Template*> found_;                 // under lock_
};

// Sets the values that words like name=value give, worked out in `scope`, which may be their own.
void assign(std::span<const std::string> words, const Scope& scope, Values& values);

}  // namespace pack
