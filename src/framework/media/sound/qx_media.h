// A sound file, identified by its name. Reference-counted, so that ports and caches can share it.
// Part of the library, but not used by this game.
#pragma once

#include <cstdint>
#include <string>

#include "framework/core/io/component_object.h"
#include "framework/media/sound/media.h"

namespace tamselApp::sound {

class QXMedia : public tamselBase::Interoperable::QVComponentObject {
public:
    // Returns null if the file doesn't exist or can't be opened. The new object has a reference count of 0.
    static QXMedia* create(const std::string& name, tamselBase::Sound::tagQV_SOUND_STREAM_TYPE type);
    static QXMedia* createBufferMedia(const std::string& name) {
        return create(name, tamselBase::Sound::SOUND_STREAM_BUFFERED);
    }
    static QXMedia* createStreamMedia(const std::string& name) {
        return create(name, tamselBase::Sound::SOUND_STREAM_STREAMED);
    }
    ~QXMedia() override;

    // Loads or reloads the file.
    bool initialize();

    int _QVCOM_FN_Release() override;
    int _QVCOM_FN_AddRef() override { return ++references_; }
    int _QVCOM_FN_GetRef() override { return references_; }

    tamselBase::Sound::Media* getMedia() const { return media_; }
    const char* getFileName() const { return name_.c_str(); }
    void getFileName(std::string& name) const { name = name_; }
    bool equalsFileName(const QXMedia* other) const { return other && other->name_ == name_; }
    bool equalsFileName(const std::string& name) const { return name == name_; }
    std::int64_t getLoadTime() const { return loadTime_; }

private:
    QXMedia(std::string name, tamselBase::Sound::tagQV_SOUND_STREAM_TYPE type)
        : name_(std::move(name)), type_(type) {}

    const std::string name_;
    const tamselBase::Sound::tagQV_SOUND_STREAM_TYPE type_;
    tamselBase::Sound::Media* media_ = nullptr;  // owned
    std::int64_t loadTime_ = 0;                  // milliseconds since the epoch
    int references_ = 0;
};

using MediaRef = tamselBase::Interoperable::ComponentRef<QXMedia>;

}  // namespace tamselApp::sound
