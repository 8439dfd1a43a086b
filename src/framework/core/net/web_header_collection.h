// Names and values of a web request: its headers, the reply's headers, the fields of a form. Names are told
// apart by every byte ("Content-Type" is not "content-type") and come in ascending order.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>

#include "framework/core/util/cache_map.h"

namespace tamselBase::Net {

class WebHeaderCollection {
public:
    using iterator = util::CacheMap<std::string, std::string>::const_iterator;
    using const_iterator = iterator;
    using value_type = util::CacheMap<std::string, std::string>::Item;

    virtual ~WebHeaderCollection() = default;

    virtual void dispose();
    // Replaces the value of a name that is there already. 1.
    virtual int set(const char* key, const char* value);
    // elementsEnd() when absent.
    virtual iterator get(const char* key) const;
    virtual bool containsKey(const char* key) const;
    virtual std::string getString(const char* key, const char* fallback) const;
    // The value's leading digits, 0 when it has none; the fallback only for an absent name.
    virtual int getInt(const char* key, int fallback) const;
    virtual std::int64_t getInt64(const char* key, std::int64_t fallback) const;
    // Appends name=value&name=value as it is: whoever needs escapes puts them into the fields.
    virtual void getCombinedString(std::string& out) const;
    // Takes "Name: value" apart; lines without a colon, such as the status line, are passed over.
    virtual void storeCombinedHttpHeader(const char* line);
    virtual unsigned count() const;
    virtual iterator elementsBegin() const;
    virtual iterator elementsEnd() const;

    iterator begin() const { return elementsBegin(); }
    iterator end() const { return elementsEnd(); }

private:
    util::CacheMap<std::string, std::string> entries_;
};

}  // namespace tamselBase::Net
