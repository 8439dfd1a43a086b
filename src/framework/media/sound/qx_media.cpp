#include "framework/media/sound/qx_media.h"

#include <memory>

#include "framework/core/storage/storage.h"
#include "framework/core/util/time_helper.h"

namespace tamselApp::sound {

using tamselBase::Sound::Media;

QXMedia* QXMedia::create(const std::string& name, tamselBase::Sound::tagQV_SOUND_STREAM_TYPE type) {
    std::unique_ptr<QXMedia> media(new QXMedia(name, type));
    return media->initialize() ? media.release() : nullptr;
}

QXMedia::~QXMedia() {
    Media::dispose(&media_);
}

bool QXMedia::initialize() {
    char path[1022];
    Media::dispose(&media_);
    if (tamselBase::QVStorage::lookupFilePath(name_.c_str(), tamselBase::STORAGE_USUAL, path, sizeof path) <
        0)
        return false;
    media_ = Media::fromFile(path, type_, 0);
    loadTime_ = tamselBase::util::QVTimeHelper::getMilliTime();
    return media_ != nullptr;
}

int QXMedia::_QVCOM_FN_Release() {
    if (references_ > 1) return --references_;
    delete this;
    return 0;
}

}  // namespace tamselApp::sound
