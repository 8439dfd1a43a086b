// Reading JSON: replies, master data and the game's own files. Nothing throws, logs or converts: what is
// absent, null or of another kind gives the default, and every value may be null.
//
//     const JSON::Document file = JSON::parseFile("missions.json");
//     for (const JSON::Value mission : JSON::elements(file, "missions"))
//         add(JSON::getId(mission, "id"), JSON::getString(mission, "reward/name"));
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

struct yajl_val_s;
namespace tamselBase::Data::QV159 {
class TamselKey;
}

namespace JSON {

// A place in a document, valid as long as the document; null for "absent".
using Value = yajl_val_s*;

// A member's name, or names separated by "/" that lead through objects.
struct Path {
    Path(const char* names) : text(names) {}
    Path(const std::string& names) : text(names.c_str()) {}
    Path(int) = delete;  // 0 would pass for a null text

    const char* text;
};

enum class Result { Ok = 0, NoText = 1, Invalid = 2, Unreadable = 4, NotFound = 7 };

// Owns a parsed text. Stands for its root wherever a value is asked for, and is null when parsing failed.
class Document {
public:
    explicit Document(Result failure = Result::NoText) : result_(failure) {}

    Result result() const { return result_; }
    Value root() const { return tree_.get(); }
    operator Value() const& { return root(); }
    operator Value() const&& = delete;  // would point into a tree that is about to go

private:
    friend Document parse(const char* text);
    struct FreeTree {
        void operator()(Value tree) const;
    };

    std::unique_ptr<yajl_val_s, FreeTree> tree_;
    Result result_;
};

Document parse(const char* text);
Document parse(const std::string& text);
// By bare name, from the attached archives, the assets or the cache folder. With a key the file is a QEF
// envelope.
Document parseFile(const std::string& name, const tamselBase::Data::QV159::TamselKey* key = nullptr);

// ---- Finding values

Value getValue(Value object, Path key);
Value getValue(Value array, int index);
// The value or member when it is of that kind, else null.
Value getObject(Value value);
Value getObject(Value object, Path key);
Value getArray(Value value);
Value getArray(Value object, Path key);

// Empty for anything but an array.
std::span<const Value> elements(Value array);
std::span<const Value> elements(Value object, Path key);
// The names of an object's members, in the order of the text.
std::vector<std::string> getKeys(Value object);

// ---- Reading a member. An integer has neither fraction nor exponent: 5.0 and "5" are none.

std::string getString(Value object, Path key, std::string_view fallback = {});
std::int64_t getInteger(Value object, Path key, std::int64_t fallback = 0);
int getInteger32(Value object, Path key, int fallback = 0);  // the low 32 bits
std::uint64_t getId(Value object, Path key, std::uint64_t fallback = 0);
double getDouble(Value object, Path key, double fallback = 0);  // any number
bool getBool(Value object, Path key, bool fallback = false);

// ---- Reading the value itself, such as an element of an array.

std::string asString(Value value, std::string_view fallback = {});
std::int64_t asInteger(Value value, std::int64_t fallback = 0);
int asInteger32(Value value, int fallback = 0);
std::uint64_t asId(Value value, std::uint64_t fallback = 0);
double asDouble(Value value, double fallback = 0);
bool asBool(Value value, bool fallback = false);

}  // namespace JSON
