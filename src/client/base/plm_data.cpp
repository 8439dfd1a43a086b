#include "client/base/plm_data.h"

namespace {

// Maximum lengths in bytes.
constexpr std::size_t kMaxSessionKeyLength = 49;
constexpr std::size_t kMaxUserIdLength = 19;
constexpr std::size_t kMaxTiecodeLength = 49;
constexpr std::size_t kMaxPlatformIdLength = 7;
constexpr std::size_t kMaxDeviceHashLength = 255;

}  // namespace

std::unique_ptr<plmData> plmData::datas;

plmData* plmData::getInstance() {
    if (!datas) datas = std::make_unique<plmData>();
    return datas.get();
}

void plmData::deleteInstance() {
    datas.reset();
}

void plmData::setSessionKey(std::string_view text) {
    sessionKey_ = text.substr(0, kMaxSessionKeyLength);
}

void plmData::setUserId(std::string_view text) {
    userId_ = text.substr(0, kMaxUserIdLength);
}

void plmData::setTiecode(std::string_view text) {
    tiecode_ = text.substr(0, kMaxTiecodeLength);
}

void plmData::setPlatformId(std::string_view text) {
    platformId_ = text.substr(0, kMaxPlatformIdLength);
}

void plmData::setDeviceHash(std::string_view text) {
    deviceHash_ = text.substr(0, kMaxDeviceHashLength);
}

// Keeps the language, because other threads may be reading it.
void plmData::clearData() {
    for (std::string* const text : {&sessionKey_, &userId_, &tiecode_, &platformId_, &deviceHash_})
        text->clear();
    gameId_ = 0;
}
