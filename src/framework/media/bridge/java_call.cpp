#include "framework/media/bridge/java_call.h"

#include <atomic>

#include "framework/core/platform/android_platform.h"

namespace tamselBase::Java {

namespace {

std::atomic<JavaVM*> keptMachine{nullptr};
std::atomic<unsigned> machines{0};  // so far; a later one may have the address of an earlier one

}  // namespace

JavaVM* machine() {
    return keptMachine;
}

void keepMachine(JavaVM* vm) {
    ++machines;
    keptMachine = vm;
}

JNIEnv* environment() {
    return environmentOf(machine());
}

JNIEnv* attach() {
    JavaVM* const vm = machine();
    JNIEnv* found = nullptr;
    return vm && vm->AttachCurrentThread(&found, nullptr) == JNI_OK ? found : nullptr;
}

std::string pathOf(std::string_view className) {
    if (className.find('/') != std::string_view::npos) return std::string(className);
    return std::string("jp/co/kolvan/tamsel/lib/").append(className);
}

StaticMethods::~StaticMethods() {
    if (JNIEnv* const current = ownEnvironment()) current->DeleteGlobalRef(class_);
}

JNIEnv* StaticMethods::ownEnvironment() const {
    return class_ && machine_ == machines ? environment() : nullptr;
}

StaticMethods::Missing StaticMethods::find(const char* className, std::initializer_list<Name> methods) {
    JNIEnv* const current = environment();
    if (!current) return Missing::type;
    const Local type(current, current->FindClass(pathOf(className).c_str()));
    if (!type) return Missing::type;
    machine_ = machines;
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
