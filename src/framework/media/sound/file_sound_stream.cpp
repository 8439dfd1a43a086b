#include "framework/media/sound/file_sound_stream.h"

#include "framework/core/io/file_stream.h"
#include "framework/media/sound/known_sounds.h"

namespace tamselBase::Sound::android {

int SoundStream_Default::attachStream(IO::Stream* stream, tagQV_SOUND_STREAM_TYPE type,
                                      std::uint32_t containerFormat) {
    m_stream.reset(stream);
    m_streamType = type;
    m_containerFormat = containerFormat;
    m_path.clear();
    m_descriptor = nullptr;
    m_sound.reset();
    auto* const file = dynamic_cast<IO::FileStream*>(stream);
    if (!file) return 1;

    m_path = file->getInternalPathName();
    void* descriptor = nullptr;
    if (file->queryInterface(IO::QVIID_QID_AndrodFileDescrFromStream, &descriptor) >= 0)
        m_descriptor = static_cast<const qv_android_descriptor_t*>(descriptor);
    file->seek(0, IO::SEEK_ORIGIN_BEGIN);
    if (m_path.starts_with('/'))
        m_sound = KnownSounds::instance().learn(m_path, type == SOUND_STREAM_BUFFERED);
    return 1;
}

int SoundStream_Default::unload() {
    m_descriptor = nullptr;
    m_stream.reset();
    return 1;
}

int SoundStream_Default::queryInterface(const IO::_tagQV_IID& iid, void** out) {
    if (iid == IO::QVIID_QID_AndrodPathFromStream && !m_path.empty()) {
        *out = m_path.data();
        return resultOk;
    }
    if (iid == IO::QVIID_QID_AndrodFileDescrFromStream && m_descriptor) {
        *out = const_cast<qv_android_descriptor_t*>(m_descriptor);
        return resultOk;
    }
    return resultFailed;
}

}  // namespace tamselBase::Sound::android
