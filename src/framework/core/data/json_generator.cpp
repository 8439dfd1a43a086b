#include <cstring>
#include <memory>

#include "framework/core/data/json.h"

namespace tamselBase::Data::yajlJson {
namespace {

constexpr int success = 0;
constexpr int badArgument = 1;
constexpr int tooDeep = 3;
constexpr int notAllowedNow = 4;

// One more and yajl would read behind its own state.
constexpr std::size_t deepestNesting = YAJL_MAX_DEPTH - 1;

}  // namespace

Generator::~Generator() {
    if (m_generator) yajl_gen_free(m_generator);
}

Generator* Generator::create(bool beautify) {
    auto made = std::make_unique<Generator>();
    return made->init(beautify) ? made.release() : nullptr;
}

bool Generator::init(bool beautify) {
    if (m_generator) yajl_gen_free(m_generator);
    m_open.clear();
    m_generator = yajl_gen_alloc(nullptr);
    if (!m_generator) return false;
    yajl_gen_config(m_generator, yajl_gen_validate_utf8, 1);
    yajl_gen_config(m_generator, yajl_gen_beautify, beautify ? 1 : 0);
    return true;
}

int Generator::convErrorType(yajl_gen_status status) {
    constexpr int codes[] = {success,       notAllowedNow, tooDeep, notAllowedNow,
                             notAllowedNow, badArgument,   5,       badArgument};
    return status >= 0 && static_cast<std::size_t>(status) < std::size(codes) ? codes[status] : 6;
}

int Generator::open(char kind) {
    if (!m_generator) return notAllowedNow;
    if (m_open.size() >= deepestNesting) return tooDeep;
    const int code =
        convErrorType(kind == '{' ? yajl_gen_map_open(m_generator) : yajl_gen_array_open(m_generator));
    if (code == success) m_open += kind;
    return code;
}

// yajl itself would close what isn't open, or an array with a brace.
int Generator::close(char kind) {
    if (!m_generator || !m_open.ends_with(kind)) return notAllowedNow;
    const int code =
        convErrorType(kind == '{' ? yajl_gen_map_close(m_generator) : yajl_gen_array_close(m_generator));
    if (code == success) m_open.pop_back();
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
    if (!m_generator) return notAllowedNow;
    return addValue(key);
}

int Generator::addKeyValue(const char* key) {
    const int code = addKey(key);
    return code == success ? addValue() : code;
}

int Generator::addKeyValue(const char* key, long long value) {
    const int code = addKey(key);
    return code == success ? addValue(value) : code;
}

int Generator::addKeyValue(const char* key, double value) {
    const int code = addKey(key);
    return code == success ? addValue(value) : code;
}

int Generator::addKeyValue(const char* key, const char* value) {
    return addKeyValue(key, value, value ? std::strlen(value) : 0);
}

int Generator::addKeyValue(const char* key, const char* value, std::size_t length) {
    if (!value) return badArgument;
    const int code = addKey(key);
    if (code != success) return code;
    return convErrorType(yajl_gen_string(m_generator, reinterpret_cast<const unsigned char*>(value), length));
}

int Generator::addKeyValue(const char* key, bool value) {
    const int code = addKey(key);
    return code == success ? addValue(value) : code;
}

int Generator::addValue() {
    return m_generator ? convErrorType(yajl_gen_null(m_generator)) : notAllowedNow;
}

int Generator::addValue(long long value) {
    return m_generator ? convErrorType(yajl_gen_integer(m_generator, value)) : notAllowedNow;
}

int Generator::addValue(double value) {
    return m_generator ? convErrorType(yajl_gen_double(m_generator, value)) : notAllowedNow;
}

int Generator::addValue(const char* value) {
    if (!m_generator) return notAllowedNow;
    if (!value) return badArgument;
    return convErrorType(
        yajl_gen_string(m_generator, reinterpret_cast<const unsigned char*>(value), std::strlen(value)));
}

int Generator::addValue(bool value) {
    return m_generator ? convErrorType(yajl_gen_bool(m_generator, value)) : notAllowedNow;
}

int Generator::getBuffer(const char** text, std::size_t* length) {
    if (!m_generator) return notAllowedNow;
    if (!text || !length) return badArgument;
    const unsigned char* bytes = nullptr;
    const int code = convErrorType(yajl_gen_get_buf(m_generator, &bytes, length));
    *text = reinterpret_cast<const char*>(bytes);
    return code;
}

void Generator::clearBuffer() {
    if (m_generator) yajl_gen_clear(m_generator);
}

}  // namespace tamselBase::Data::yajlJson
