// The binary burger, in which a saved battle is written: a flat run of fields, each of them four msgpack
// objects (tag, type, width, value). A record within a record is a field that holds a whole document, and a
// list is a document of such fields.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace zpl::binary_burger {

using Tag = std::uint32_t;

namespace type {
enum TYPES : std::uint32_t {
    TYPE_BOOL = 0x20000001,
    TYPE_INT16 = 0xA0000003,
    TYPE_INT64 = 0xA0000005,
    TYPE_INT = 0xA0000008,
    TYPE_FLOAT = 0x20000006,
    TYPE_DOUBLE = 0x20000007,
    TYPE_STRING = 0x60000010,
    TYPE_BINARY = 0x60000011,
    TYPE_OBJECT = 0x68000012,
    TYPE_OBJECT_ARRAY = 0x78000014,
};
}

class serializer {
public:
    void put_bool(Tag tag, bool value);
    void put_int16(Tag tag, std::int16_t value);
    void put_int(Tag tag, int value);
    // As an int, but without a sign.
    void put_enum(Tag tag, std::uint32_t value);
    void put_int64(Tag tag, std::int64_t value);
    void put_float(Tag tag, float value);
    void put_double(Tag tag, double value);
    void put_string(Tag tag, std::string_view text);
    void put_binary(Tag tag, std::string_view bytes);
    void put_object(Tag tag, const serializer& record);
    // An empty list leaves no field.
    void put_array(Tag tag, const std::vector<serializer>& records);

    const std::string& bytes() const { return bytes_; }

private:
    std::string bytes_;
};

// A document is cut short, or an item in it is not what its place asks for.
struct format_error : std::runtime_error {
    using std::runtime_error::runtime_error;
};

struct value_t {
    std::uint32_t type = 0;
    std::uint64_t integer = 0;
    double real = 0;
    std::string_view bytes;  // of a text or a document, where they stand in the outer one
};

// A document's fields by their tags; of two with one tag the first counts. A field that is missing or of
// another type reads as nothing. All that takes a document apart may throw a format_error.
class param_tree {
public:
    // The bytes must outlast it, and all that it gives.
    explicit param_tree(std::string_view document);

    // Of every width, and a bool.
    std::optional<std::uint64_t> get_integer(Tag tag) const;
    std::optional<float> get_float(Tag tag) const;
    std::optional<double> get_double(Tag tag) const;
    std::optional<std::string_view> get_string(Tag tag) const;
    // Also of a binary field.
    std::optional<param_tree> get_object(Tag tag) const;
    std::vector<param_tree> get_array(Tag tag) const;

private:
    const value_t* find(Tag tag, bool (*accepts)(std::uint32_t type)) const;

    std::map<Tag, value_t> fields_;
};

}  // namespace zpl::binary_burger
