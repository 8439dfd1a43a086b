// JSON by key paths such as "a.b[2].c": JsonLoader reads single values as text, JsonWriter builds a document
// from pairs of path and value.
// Offered by the library; this game does not call it.
#pragma once

#include <memory>
#include <string>
#include <vector>

namespace picojson {
class value;
}

namespace tamselBase::Data {

// Names, and indexes with their brackets: a, b, [2], c. A "[" without its "]" runs to the end.
int split_keypath(const std::string& path, std::vector<std::string>& tokens);

class JsonLoader {
public:
    JsonLoader();
    virtual ~JsonLoader();

    // What read_value gives when the path can't be followed or ends at an array or object.
    static const char* readFailed() { return reinterpret_cast<const char*>(0xFFFF); }

    // A text that is no JSON makes every read fail.
    int set_json(const char* text);
    // Valid until the next call. Null for a JSON null and for a missing last member.
    const char* read_value(const char* path);

    // "12.000000" becomes "12".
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

    // The document of all values so far. Of two with the same path the later one counts, and so does the
    // later one when their paths need different kinds at one place. Once a path begins with a name, those
    // that begin with an index are left out.
    std::string get_jsondata();

private:
    int write_value(Kind kind, const char* path, const char* text, int number);
    void finalize_jsondata();

    std::vector<json_keypath_val_t> entries_;
    std::string text_;
};

}  // namespace tamselBase::Data
