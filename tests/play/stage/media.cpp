#include "play/stage/media.h"

#include "framework/core/archive/global_nty_pool.h"
#include "framework/media/picture/border.h"
#include "framework/media/sound/device.h"

namespace stage {

using namespace tamselBase;

namespace {

bool isPaused = false, isInBackground = false;

void updatePause() {
    Sound::Device* const device = Sound::Device::getDevice();
    isPaused || isInBackground ? device->suspend(0) : device->resume(0);
}

}  // namespace

void setSoundPaused(bool paused) {
    isPaused = paused;
    updatePause();
}

void setSoundInBackground(bool inBackground) {
    isInBackground = inBackground;
    updatePause();
}

void prepareMedia() {
    util::GlobalNtyPool::attach("stage_show.nty", nullptr, util::GNP::ATTACH_NOW);

    QVBorder* const border = QVBorder::shared();
    border->topImage = "stage_border_top.png";
    border->bottomImage = "stage_border_bottom.png";
    border->leftImage = "stage_border_left.png";
    border->rightImage = "stage_border_right.png";
    border->reloadTextures();
}

}  // namespace stage
