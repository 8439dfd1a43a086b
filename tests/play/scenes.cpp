#include "play/scenes.h"

#include "app/sound/sound_manager.h"
#include "app/widgets/label.h"
#include "client/base/plm_data.h"
#include "client/resources/resource_manager.h"
#include "client/storage/user_config.h"
#include "framework/core/archive/global_nty_pool.h"

namespace play {

namespace {

SceneDoor bootDoor = nullptr, firstDoor = nullptr;

void performBootSteps() {
    using namespace tamselBase::util;
    UserConfig::init();
    SoundManager::init();
    const char* const boot = plmData::getInstance()->getLanguage() == 0 ? "BOOT.DAT" : "BOOT2.DAT";
    for (const char* archive : {"SOUND.DAT", boot, "FONTS.DAT", "MOVIE.DAT", "DATA.DAT", "LOADING.DAT"})
        GlobalNtyPool::attach(archive, nullptr, GNP::ATTACH_NOW);
    ResourceManager::fontLoader("NotoSansThai-Bold.ttf", kGameFont);
}

}  // namespace

void skipBootFor(SceneDoor door) {
    firstDoor = door;
    bootDoor = std::exchange(doorOf<StartScene>, [] {
        doorOf<StartScene> = bootDoor;
        performBootSteps();
        return firstDoor();
    });
}

}  // namespace play
