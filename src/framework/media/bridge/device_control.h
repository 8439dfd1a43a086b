// Vibration. The battle shakes the phone with it:
//
//     if (!DeviceControl::m_pSelf) DeviceControl::initialize();
//     DeviceControl::m_pSelf->vibrate(1, 0);
//
// GL thread.
#pragma once

#include <memory>

#include "framework/core/platform/result.h"

namespace tamselBase::Device {

// What a kind of phone must be able to do. Those without motion sensors keep the 0.
class DeviceControlImp {
public:
    virtual ~DeviceControlImp() = default;
    virtual int initialize() = 0;
    // 0, or 0x80000000 when the phone's side is not set up.
    virtual int vibrate(unsigned first, unsigned second) = 0;
    virtual int startMotionSensor() { return kResultOk; }
    virtual int stopMotionSensor() { return kResultOk; }
    virtual int getGyroVec3() { return kResultOk; }
    virtual int getAccelerationVec3() { return kResultOk; }
    virtual int getUsableSensor() { return kResultOk; }
    virtual int getActiveMotionSensor() { return kResultOk; }
};

class DeviceControl {
public:
    // Null before initialize.
    static DeviceControl* m_pSelf;

    // 0 when it is there already, else the phone's answer.
    static int initialize();
    static void dispose();

    explicit DeviceControl(std::unique_ptr<DeviceControlImp> imp) : imp_(std::move(imp)) {}
    virtual ~DeviceControl() = default;

    int vibrate(unsigned first, unsigned second) { return imp_->vibrate(first, second); }
    DeviceControlImp& getImp() { return *imp_; }

private:
    std::unique_ptr<DeviceControlImp> imp_;
};

}  // namespace tamselBase::Device
