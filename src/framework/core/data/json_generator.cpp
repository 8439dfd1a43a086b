#include <cstring>
#include <memory>

#include "framework/core/data/json.h"

namespace tamselBase::Data::yajlJson {
namespace {

constexpr int kSuccess = 0;
constexpr int kBadArgument = 1;
constexpr int kTooDeep = 3;
constexpr int kNotAllowedNow = 4;
constexpr int kNoBuffer = 5;
constexpr int kUnrecognised = 6;

// At a greater depth, yajl reads past the end of its state array.
constexpr std::size_t kMaxNesting = YAJL_MAX_DEPTH - 1;

}  // namespace

Generator::~Generator() {
    if (generator_) yajl_gen_free(generator_);
}

Generator* Generator::create(bool beautify) {
    auto made = std::make_unique<Generator>();
    return made->init(beautify) ? made.release() : nullptr;
}

bool Generator::init(bool beautify) {
    if (generator_) yajl_gen_free(generator_);
    open_.clear();
    generator_ = yajl_gen_alloc(nullptr);
    if (!generator_) return false;
    yajl_gen_config(generator_, yajl_gen_validate_utf8, 1);
    yajl_gen_config(generator_, yajl_gen_beautify, beautify ? 1 : 0);
    return true;
}

int Generator::convErrorType(yajl_gen_status status) {
    constexpr int kCodes[] = {kSuccess,       kNotAllowedNow, kTooDeep,  kNotAllowedNow,
                              kNotAllowedNow, kBadArgument,   kNoBuffer, kBadArgument};
    return status >= 0 && static_cast<std::size_t>(status) < std::size(kCodes) ? kCodes[status]
                                                                               : kUnrecognised;
}

int Generator::open(char kind) {
    if (!generator_) return kNotAllowedNow;
    if (open_.size() >= kMaxNesting) return kTooDeep;
    const int code =
        convErrorType(kind == '{' ? yajl_gen_map_open(generator_) : yajl_gen_array_open(generator_));
    if (code == kSuccess) open_ += kind;
    return code;
}

// yajl doesn't check whether a closing bracket matches the open object or array, so check it here.
int Generator::close(char kind) {
    if (!generator_ || !open_.ends_with(kind)) return kNotAllowedNow;
    const int code =
        convErrorType(kind == '{' ? yajl_gen_map_close(generator_) : yajl_gen_array_close(generator_));
    if (code == kSuccess) open_.pop_back();
    return code;
}

int Generator::openObject() {
    return open('{');
}
int Generator::closeObject() {
    return close('{');
}
int Generator::openArray() {
    return open('[');
}
int Generator::closeArray() {
    return close('[');
}

int Generator::addKey(const char* key) {
    return addValue(key);
}

int Generator::addKeyValue(const char* key) {
    const int code = addKey(key);
    return code == kSuccess ? addValue() : code;
}

int Generator::addKeyValue(const char* key, long long value) {
    const int code = addKey(key);
    return code == kSuccess ? addValue(value) : code;
}

int Generator::addKeyValue(const char* key, double value) {
    const int code = addKey(key);
    return code == kSuccess ? addValue(value) : code;
}

int Generator::addKeyValue(const char* key, const char* value) {
    return addKeyValue(key, value, value ? std::strlen(value) : 0);
}

int Generator::addKeyValue(const char* key, const char* value, std::size_t length) {
    if (!value) return kBadArgument;
    const int code = addKey(key);
    if (code != kSuccess) return code;
    return convErrorType(yajl_gen_string(generator_, reinterpret_cast<const unsigned char*>(value), length));
}

int Generator::addKeyValue(const char* key, bool value) {
    const int code = addKey(key);
    return code == kSuccess ? addValue(value) : code;
}

int Generator::addValue() {
    return generator_ ? convErrorType(yajl_gen_null(generator_)) : kNotAllowedNow;
}

int Generator::addValue(long long value) {
    return generator_ ? convErrorType(yajl_gen_integer(generator_, value)) : kNotAllowedNow;
}

int Generator::addValue(double value) {
    return generator_ ? convErrorType(yajl_gen_double(generator_, value)) : kNotAllowedNow;
}

int Generator::addValue(const char* value) {
    if (!generator_) return kNotAllowedNow;
    if (!value) return kBadArgument;
    return convErrorType(
        yajl_gen_string(generator_, reinterpret_cast<const unsigned char*>(value), std::strlen(value)));
}

int Generator::addValue(bool value) {
    return generator_ ? convErrorType(yajl_gen_bool(generator_, value)) : kNotAllowedNow;
}

int Generator::getBuffer(const char** text, std::size_t* length) {
    if (!generator_) return kNotAllowedNow;
    if (!text || !length) return kBadArgument;
    const unsigned char* bytes = nullptr;
    const int code = convErrorType(yajl_gen_get_buf(generator_, &bytes, length));
    *text = reinterpret_cast<const char*>(bytes);
    return code;
}

void Generator::clearBuffer() {
    if (generator_) yajl_gen_clear(generator_);
}

}  // namespace tamselBase::Data::yajlJson
