// A sound file that the phone's own decoder plays: nearly every sound of the game. It has no PCM of its own
// and only tells where the file is.
#pragma once

#include <memory>
#include <string>

#include "framework/core/platform/android_platform.h"
#include "framework/media/sound/sound_stream.h"

namespace tamselBase::Sound {
struct PreloadedSound;
}

namespace tamselBase::Sound::android {

class SoundStream_Default : public SoundStream {
public:
    int attachStream(IO::Stream* stream, tagQV_SOUND_STREAM_TYPE type,
                     std::uint32_t containerFormat) override;
    // Closes the file; its path is still known, so that the medium can be bound again.
    int unload() override;
    // For files only: their path and, opened in descriptor mode and not yet unloaded, their descriptor.
    int queryInterface(const IO::_tagQV_IID& iid, void** out) override;

private:
    IO::StreamPointer stream_;
    std::string path_;
    const qv_android_descriptor_t* descriptor_ = nullptr;  // belongs to the stream
    std::shared_ptr<PreloadedSound> sound_;                // keeps what was read ahead as long as the medium
};

// Of stream media.
class SoundStream_Default_FS : public SoundStream_Default {};

}  // namespace tamselBase::Sound::android
