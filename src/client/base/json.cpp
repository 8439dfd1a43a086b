#include "client/base/json.h"

#include <optional>
#include <utility>

#include "framework/core/data/envelope_texts.h"
#include "framework/core/data/json.h"
#include "framework/core/data/md159.h"
#include "framework/core/platform/result.h"
#include "framework/core/storage/storage.h"

namespace JSON {
namespace {

using tamselBase::Data::QV159::TamselKey;
using tamselBase::Data::yajlJson::ValueMediator;

}  // namespace

void Document::FreeTree::operator()(Value tree) const {
    ValueMediator::deleteValue(tree);
}

Document parse(const char* text) {
    tamselBase::Data::yajlJson::Parser parser;
    Document document(static_cast<Result>(parser.parse(text)));
    document.tree_.reset(std::exchange(parser.tree, nullptr));
    return document;
}

Document parse(const std::string& text) {
    return parse(text.c_str());
}

Document parseFile(const std::string& name, const TamselKey* key) {
    using namespace tamselBase;
    util::VariableBuffer* read = nullptr;
    if (failed(QVStorage::readToBuffer(name.c_str(), STORAGE_IN_PLACE, &read)))
        return Document(Result::NotFound);
    const std::unique_ptr<util::VariableBuffer> bytes(read);
    if (bytes->size() == 0) return Document(Result::Unreadable);
    std::optional<std::string> text(std::in_place, bytes->data(), bytes->data() + bytes->size());
    if (key) text = Data::openEnvelope(key->context, *text);
    return text ? parse(*text) : Document(Result::Unreadable);
}

Value getValue(Value object, Path key) {
    return ValueMediator::getValue(object, key.text);
}

Value getValue(Value array, int index) {
    return ValueMediator::getValue(array, index);
}

Value getObject(Value value) {
    return ValueMediator::asObject(value);
}

Value getObject(Value object, Path key) {
    return getObject(getValue(object, key));
}

Value getArray(Value value) {
    return ValueMediator::asArray(value);
}

Value getArray(Value object, Path key) {
    return getArray(getValue(object, key));
}

std::span<const Value> elements(Value array) {
    if (!getArray(array)) return {};
    return {array->u.array.values, array->u.array.len};
}

std::span<const Value> elements(Value object, Path key) {
    return elements(getValue(object, key));
}

std::vector<std::string> getKeys(Value object) {
    const char** const keys = ValueMediator::getKeys(object);
    return {keys, keys + ValueMediator::getCount(object)};
}

std::string getString(Value object, Path key, std::string_view fallback) {
    return asString(getValue(object, key), fallback);
}

std::int64_t getInteger(Value object, Path key, std::int64_t fallback) {
    return asInteger(getValue(object, key), fallback);
}

int getInteger32(Value object, Path key, int fallback) {
    return asInteger32(getValue(object, key), fallback);
}

std::uint64_t getId(Value object, Path key, std::uint64_t fallback) {
    return asId(getValue(object, key), fallback);
}

double getDouble(Value object, Path key, double fallback) {
    return asDouble(getValue(object, key), fallback);
}

bool getBool(Value object, Path key, bool fallback) {
    return asBool(getValue(object, key), fallback);
}

std::string asString(Value value, std::string_view fallback) {
    const char* const text = ValueMediator::asString(value, nullptr);
    return std::string(text ? text : fallback);
}

std::int64_t asInteger(Value value, std::int64_t fallback) {
    return ValueMediator::asInteger(value, fallback);
}

int asInteger32(Value value, int fallback) {
    return static_cast<int>(asInteger(value, fallback));
}

std::uint64_t asId(Value value, std::uint64_t fallback) {
    return static_cast<std::uint64_t>(asInteger(value, static_cast<std::int64_t>(fallback)));
}

double asDouble(Value value, double fallback) {
    return ValueMediator::asDouble(value, fallback);
}

bool asBool(Value value, bool fallback) {
    return ValueMediator::asBoolean(value, fallback);
}

}  // namespace JSON
