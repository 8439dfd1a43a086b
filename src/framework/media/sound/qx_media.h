// A sound file by its name, loaded once and shared by whoever holds a reference: ports and caches of the
// sound player.
// Offered by the library; this game does not call it.
#pragma once

#include <cstdint>
#include <string>

#include "framework/core/io/component_object.h"
#include "framework/media/sound/media.h"

namespace tamselApp::sound {

class QXMedia : public tamselBase::Interoperable::QVComponentObject {
public:
    // Null when storage doesn't know the name or the file can't be opened. Without a reference yet.
    static QXMedia* create(const std::string& name, tamselBase::Sound::tagQV_SOUND_STREAM_TYPE type);
    static QXMedia* createBufferMedia(const std::string& name) {
        return create(name, tamselBase::Sound::SOUND_STREAM_BUFFERED);
    }
    static QXMedia* createStreamMedia(const std::string& name) {
        return create(name, tamselBase::Sound::SOUND_STREAM_STREAMED);
    }
    ~QXMedia() override;

    // Loads it afresh.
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
