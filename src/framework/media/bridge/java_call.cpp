#include "framework/media/bridge/java_call.h"

#include <atomic>

#include "framework/core/platform/android_platform.h"

namespace tamselBase::Java {

namespace {

std::atomic<JavaVM*> javaVm{nullptr};
// Number of Java VMs created so far. Used to identify a VM, because its address may be reused.
std::atomic<unsigned> javaVmCount{0};

}  // namespace

JavaVM* getJavaVm() {
    return javaVm;
}

void setJavaVm(JavaVM* vm) {
    ++javaVmCount;
    javaVm = vm;
}

JNIEnv* environment() {
    return environmentOf(getJavaVm());
}

JNIEnv* attach() {
    JavaVM* const vm = getJavaVm();
    JNIEnv* found = nullptr;
    return vm && vm->AttachCurrentThread(&found, nullptr) == JNI_OK ? found : nullptr;
}

std::string pathOf(std::string_view className) {
    if (className.find('/') != std::string_view::npos) return std::string(className);
    return std::string("jp/co/kolvan/tamsel/lib/").append(className);
}

StaticMethods::~StaticMethods() {
    if (JNIEnv* const current = usableEnvironment()) current->DeleteGlobalRef(class_);
}

JNIEnv* StaticMethods::usableEnvironment() const {
    return class_ && javaVmNumber_ == javaVmCount ? environment() : nullptr;
}

StaticMethods::Missing StaticMethods::find(const char* className, std::initializer_list<Name> methods) {
    JNIEnv* const current = environment();
    if (!current) return Missing::type;
    const Local type(current, current->FindClass(pathOf(className).c_str()));
    if (!type) return Missing::type;
    javaVmNumber_ = javaVmCount;
    class_ = static_cast<jclass>(current->NewGlobalRef(type.get()));
    for (const Name& method : methods) {
        const jmethodID id = current->GetStaticMethodID(class_, method.name, method.signature);
        if (!id) return Missing::method;
        methods_.push_back({method.name, id});
    }
    complete_ = true;
    return Missing::nothing;
}

}  // namespace tamselBase::Java
