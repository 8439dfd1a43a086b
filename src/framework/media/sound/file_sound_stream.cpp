#include "framework/media/sound/file_sound_stream.h"

#include "framework/core/io/file_stream.h"
#include "framework/media/sound/sound_preloader.h"

namespace tamselBase::Sound::android {

int SoundStream_Default::attachStream(IO::Stream* stream, tagQV_SOUND_STREAM_TYPE type,
                                      std::uint32_t containerFormat) {
    stream_.reset(stream);
    streamType_ = type;
    containerFormat_ = containerFormat;
    path_.clear();
    descriptor_ = nullptr;
    sound_.reset();
    auto* const file = dynamic_cast<IO::FileStream*>(stream);
    if (!file) return 1;

    path_ = file->getInternalPathName();
    void* descriptor = nullptr;
    if (file->queryInterface(IO::QVIID_QID_AndrodFileDescrFromStream, &descriptor) >= 0)
        descriptor_ = static_cast<const qv_android_descriptor_t*>(descriptor);
    file->seek(0, IO::SEEK_ORIGIN_BEGIN);
    if (path_.starts_with('/'))
        sound_ = SoundPreloader::instance().preload(path_, type == SOUND_STREAM_BUFFERED);
    return 1;
}

int SoundStream_Default::unload() {
    descriptor_ = nullptr;
    stream_.reset();
    return 1;
}

int SoundStream_Default::queryInterface(const IO::_tagQV_IID& iid, void** out) {
    if (iid == IO::QVIID_QID_AndrodPathFromStream && !path_.empty()) {
        *out = path_.data();
        return kResultOk;
    }
    if (iid == IO::QVIID_QID_AndrodFileDescrFromStream && descriptor_) {
        *out = const_cast<qv_android_descriptor_t*>(descriptor_);
        return kResultOk;
    }
    return kResultFailed;
}

}  // namespace tamselBase::Sound::android
