#include "framework/start/framework_start.h"

#include "framework/core/archive/global_nty_pool.h"
#include "framework/core/net/qv_web_request_tb.h"
#include "framework/core/platform/result.h"
#include "framework/core/storage/font_loader.h"
#include "framework/core/storage/storage.h"
#include "framework/core/threading/artillery.h"
#include "framework/media/bridge/device_control.h"
#include "framework/media/sound/device.h"
#include "framework/start/engine_files.h"

using namespace tamselBase;

int tamselBaseInitializeGlobals(JavaVM* vm) {
    if (!vm) return kResultFailed;
    if (const int before = tamselBaseBeforeInitialize(); failed(before)) return before;
    Threading::Artillery::init();
    Sound::Device::initialize();
    Net::Impl::QVWebRequest_TB::initializeTB();
    Device::DeviceControl::initialize();
    const int after = tamselBaseAfterInitialize();
    return failed(after) ? after : kResultOk;
}

int tamselBaseBeforeInitialize() {
    return kResultOk;
}

int tamselBaseAfterInitialize() {
    QVFontLoader::initialize();
    QVStorage::initialize();
    connectEngineFiles();
    return kResultOk;
}

int tamselBaseTerminateGlobals(void* reserved) {
    if (const int before = tamselBaseBeforeTerminate(reserved); failed(before)) return before;
    Device::DeviceControl::dispose();
    tamselBaseAfterTerminate();
    return kResultOk;
}

int tamselBaseBeforeTerminate(void*) {
    return kResultOk;
}

int tamselBaseAfterTerminate() {
    disconnectEngineFiles();
    QVFontLoader::dispose();
    util::GlobalNtyPool::terminate();
    QVStorage::dispose();
    return kResultOk;
}
