// The framework's JSON: Parser makes a tree of values, ValueMediator reads it, Generator writes a text.
// Server replies, the game's files and request bodies go through these. Nothing here throws: what is absent
// or of another kind gives the caller's default.
#pragma once

#include <yajl/yajl_gen.h>
#include <yajl/yajl_tree.h>

#include <concepts>
#include <cstddef>
#include <string>

namespace tamselBase::Data::yajlJson {

class Parser {
public:
    Parser() = default;
    ~Parser();
    Parser(const Parser&) = delete;
    Parser& operator=(const Parser&) = delete;

    // 0 with a tree, 2 for a text that is no JSON or nests too deep (then no tree is left), 1 for null.
    int parse(const char* text);

    // Whoever takes the tree sets this to null and frees it with ValueMediator::deleteValue.
    yajl_val_s* tree = nullptr;
};

// Every value may be null.
class ValueMediator {
public:
    static bool isString(yajl_val_s* value);
    static bool isNumber(yajl_val_s* value);
    static bool isInteger(yajl_val_s* value);
    static bool isDouble(yajl_val_s* value);
    static bool isObject(yajl_val_s* value);
    static bool isArray(yajl_val_s* value);
    static bool isBoolean(yajl_val_s* value);
    static bool isNULL(yajl_val_s* value);

    // Nothing converts between kinds: "12" is no integer, nor are 1.5 and 1e3.
    static const char* asString(yajl_val_s* value, const char* fallback);
    static const char* asNumber(yajl_val_s* value, const char* fallback);  // as it stood in the text
    static long long asInteger(yajl_val_s* value, long long fallback);
    static double asDouble(yajl_val_s* value, double fallback);
    static bool asBoolean(yajl_val_s* value, bool fallback);
    static yajl_val_s* asObject(yajl_val_s* value);
    static yajl_val_s* asArray(yajl_val_s* value);

    // By a path through objects, "a/b/c"; one "/" at the start and one at the end don't count.
    static yajl_val_s* getValue(yajl_val_s* object, const char* path);
    static yajl_val_s* getValue(yajl_val_s* object, const char* const* splitPath);
    static yajl_val_s* getValue(yajl_val_s* array, int index);

    static std::size_t getLength(yajl_val_s* array);
    // Keys and values of an object in the order of the text.
    static std::size_t getCount(yajl_val_s* object);
    static const char** getKeys(yajl_val_s* object);
    static yajl_val_s** getValues(yajl_val_s* object);

    // The keys of a path, null after the last; for callers that use one path many times.
    static char** createSplitedPath(const char* path);
    static void deleteSplitedPath(char** splitPath);

    static void deleteValue(yajl_val_s* value);
};

// Results: 0 success, 1 bad argument or value, 3 nested too deep, 4 not allowed now, 5 no buffer,
// 6 unrecognised.
class Generator {
public:
    Generator() = default;
    ~Generator();
    Generator(const Generator&) = delete;
    Generator& operator=(const Generator&) = delete;

    static Generator* create(bool beautify);  // the caller deletes it
    bool init(bool beautify);

    int openObject();
    int closeObject();
    int openArray();
    int closeArray();

    int addKey(const char* key);
    int addKeyValue(const char* key);  // null
    int addKeyValue(const char* key, long long value);
    int addKeyValue(const char* key, double value);
    int addKeyValue(const char* key, const char* value);
    int addKeyValue(const char* key, const char* value, std::size_t length);
    int addKeyValue(const char* key, bool value);
    template <std::integral T>
    int addKeyValue(const char* key, T value) {
        return addKeyValue(key, static_cast<long long>(value));
    }

    int addValue();  // null
    int addValue(long long value);
    int addValue(double value);
    int addValue(const char* value);
    int addValue(bool value);
    template <std::integral T>
    int addValue(T value) {
        return addValue(static_cast<long long>(value));
    }

    // The text so far, valid until the next call.
    int getBuffer(const char** text, std::size_t* length);
    void clearBuffer();

    static int convErrorType(yajl_gen_status status);

private:
    int open(char kind);
    int close(char kind);

    yajl_gen_t* generator_ = nullptr;
    std::string open_;  // '{' and '[' of what is open
};

}  // namespace tamselBase::Data::yajlJson
