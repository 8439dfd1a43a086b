#include "framework/media/bridge/device_control.h"

#include "framework/core/platform/log.h"
#include "framework/media/bridge/java_call.h"

namespace tamselBase::Device {

namespace Impl {

class DeviceControlImp_Android : public DeviceControlImp {
public:
    int initialize() override {
        constexpr ModuleLog log{"VELTA_DEVC_CTX ", 7};
        using Missing = Java::StaticMethods::Missing;
        switch (java_.find("QVJNIHelper", {{"vibrate", "(II)V"}})) {
            case Missing::type:
                log("FindClass<QVJNIHelper> failed");
                return kResultFailed;
            case Missing::method:
                log("GetMethodID<jp.co.kolvan.tamsel.lib.QVJNIHelper.vibrate> failed");
                return kResultFailed;
            case Missing::nothing:
                break;
        }
        return kResultOk;
    }

    int vibrate(unsigned first, unsigned second) override {
        if (!java_) return kResultFailed;
        java_.call("vibrate", static_cast<jint>(first), static_cast<jint>(second));
        return kResultOk;
    }

private:
    Java::StaticMethods java_;
};

}  // namespace Impl

DeviceControl* DeviceControl::m_pSelf = nullptr;

int DeviceControl::initialize() {
    if (m_pSelf) return kResultOk;
    m_pSelf = new DeviceControl(std::make_unique<Impl::DeviceControlImp_Android>());
    return m_pSelf->imp_->initialize();
}

void DeviceControl::dispose() {
    delete m_pSelf;
    m_pSelf = nullptr;
}

}  // namespace tamselBase::Device
