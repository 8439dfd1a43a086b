// Classes that read and write JSON by key paths such as "a.b[2].c". JsonLoader returns single values as
// strings. JsonWriter builds a document from paths and values.
// Part of the library, but not used by this game.
#pragma once

#include <memory>
#include <string>
#include <vector>

namespace picojson {
class value;
}

namespace tamselBase::Data {

// Splits a path into names and indexes: "a.b[2].c" becomes "a", "b", "[2]", "c". An index without a closing
// "]" extends to the end of the path.
int split_keypath(const std::string& path, std::vector<std::string>& tokens);

class JsonLoader {
public:
    JsonLoader();
    virtual ~JsonLoader();

    // Returned by `read_value` if the path can't be resolved or leads to an array or object.
    static const char* readFailed() { return reinterpret_cast<const char*>(0xFFFF); }

    // If the text isn't valid JSON, all reads fail.
    int set_json(const char* text);
    // Returns the value as a string, which is valid until the next call. Returns null if the value is null or
    // if only the last name in the path is missing.
    const char* read_value(const char* path);

    // Removes the decimals if all of them are zero: "12.000000" becomes "12".
    static std::string doubleToint(const std::string& text);

private:
    std::unique_ptr<picojson::value> json_;
    std::string result_;
};

class JsonWriter {
public:
    enum class Kind { string, number, boolean, null };
    struct json_keypath_val_t {
        Kind kind;
        std::string path;
        std::string text;
        int number;
    };

    virtual ~JsonWriter() = default;

    int set_value_str(const char* path, const char* text);
    int set_value_num(const char* path, int number);
    int set_value_bool(const char* path, int truth);
    int set_value_null(const char* path);

    // Returns the document with all values set so far. If the paths of two values conflict, the later value
    // wins. If any path starts with a name, paths that start with an index are ignored.
    std::string get_jsondata();

private:
    int write_value(Kind kind, const char* path, const char* text, int number);
    void finalize_jsondata();

    std::vector<json_keypath_val_t> entries_;
    std::string text_;
};

}  // namespace tamselBase::Data
