// Loaded animation files, shared by their players, and the two caches that keep them between players: one
// that is filled by hand, and one that, while it is switched on, keeps whatever is asked for. GL thread only.
#pragma once

#include <map>
#include <memory>
#include <string>

#include "framework/core/io/component_object.h"
#include "framework/media/spritestudio/animation_data.h"

class SSDataHandle : public tamselBase::Interoperable::QVComponentObject {
public:
    explicit SSDataHandle(std::vector<std::uint8_t> bytes) : bytes_(std::move(bytes)), data_(bytes_) {}
    SSDataHandle(const SSDataHandle&) = delete;

    int _QVCOM_FN_Release() override;
    int _QVCOM_FN_AddRef() override { return ++count_; }
    int _QVCOM_FN_GetRef() override { return count_; }

    const SSData& getData() const { return data_; }
    const char* getPartName(int index) const { return data_.getPartName(index); }
    // The first part of that name, or -1.
    int indexOfPart(const char* name) const;

private:
    const std::vector<std::uint8_t> bytes_;
    const SSData data_;
    int count_ = 0;
};

class SSPlayerHelper {
public:
    // A new handle around the file, counting 0; null when there is no such file or it is no animation.
    static std::unique_ptr<SSDataHandle> loadFile(const char* name);
};

// Keeps one reference on each of its handles.
class SSDataHandleCache {
public:
    static std::unique_ptr<SSDataHandleCache> create() { return std::make_unique<SSDataHandleCache>(); }
    SSDataHandle* get(const char* name) const;
    bool isExists(const char* name) const { return get(name) != nullptr; }
    // Loads what is not there yet; null, and nothing kept, when that fails.
    SSDataHandle* add(const char* name);
    void remove(const char* name);
    void clear() { handles_.clear(); }

private:
    std::map<std::string, tamselBase::Interoperable::ComponentRef<SSDataHandle>, std::less<>> handles_;
};

class SSDataHandleCacheManager {
public:
    static SSDataHandleCacheManager* instance();

    SSDataHandleCache* getPreloadCache() { return &preload_; }
    void clearPreloadCache() { preload_.clear(); }
    void clearAutoCache() { automatic_.clear(); }
    void enableAutoCache() { automaticOn_ = true; }
    void disableAutoCache(bool clear);
    // From a cache or loaded now; null when it can't be loaded. A fresh handle belongs to whoever takes the
    // first reference.
    SSDataHandle* createDataHandle(const char* name);

private:
    SSDataHandleCache preload_, automatic_;
    bool automaticOn_ = false;
};
