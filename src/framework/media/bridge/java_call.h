// How native code of the bridge calls the application's Java part:
//
//     Java::call("QVSleepSettingDispatcherNotify", "setDeviceSleep", "(Z)V", allow);
//     const bool ready = Java::call<bool>("QVTwitterHelper", "initialize", "()Z");
//
// Classes go without their package. What is missing on the Java side is one line of the phone's log, and the
// call answers 0, false or nothing. No local reference is left behind.
#pragma once

#include <algorithm>
#include <initializer_list>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "phone/java/jni.h"

namespace tamselBase::Java {

using Texts = std::span<const char* const>;

// The machine that loaded the native part; null before. Any thread.
JavaVM* getJavaVm();
void setJavaVm(JavaVM* vm);

// The calling thread's environment. `attach` attaches the thread for good when it has none; null without a
// machine.
JNIEnv* environment();
JNIEnv* attach();

// With the package of the application's Java part.
std::string pathOf(std::string_view className);

// A Java string's text while a callback runs. A null string gives a null text.
class CallbackText {
public:
    CallbackText(JNIEnv* environment, jstring string)
        : environment_(environment),
          string_(string),
          text_(string ? environment->GetStringUTFChars(string, nullptr) : nullptr) {}
    ~CallbackText() {
        if (text_) environment_->ReleaseStringUTFChars(string_, text_);
    }
    CallbackText(const CallbackText&) = delete;
    CallbackText& operator=(const CallbackText&) = delete;

    operator const char*() const { return text_; }
    std::string copy() const { return text_ ? text_ : ""; }

private:
    JNIEnv* environment_;
    jstring string_;
    const char* text_;
};

// A local reference that ends with the scope.
template <class T>
class Local {
public:
    Local(JNIEnv* environment, T reference) : environment_(environment), reference_(reference) {}
    ~Local() {
        if (reference_) environment_->DeleteLocalRef(reference_);
    }
    Local(const Local&) = delete;
    Local& operator=(const Local&) = delete;

    T get() const { return reference_; }
    explicit operator bool() const { return reference_ != nullptr; }

private:
    JNIEnv* environment_;
    T reference_;
};

// What a native value is on the Java side, for the length of a call.
template <class T>
class Argument {
public:
    Argument(JNIEnv*, T value) : value_(value) {}
    T get() const { return value_; }

private:
    T value_;
};
template <>
class Argument<const char*> : public Local<jstring> {
public:
    Argument(JNIEnv* environment, const char* text)
        : Local<jstring>(environment, environment->NewStringUTF(text)) {}
};
template <>
class Argument<Texts> : public Local<jobjectArray> {
public:
    Argument(JNIEnv* environment, Texts texts) : Local<jobjectArray>(environment, make(environment, texts)) {}

private:
    static jobjectArray make(JNIEnv* environment, Texts texts) {
        const Local<jclass> type(environment, environment->FindClass("java/lang/String"));
        const jobjectArray array =
            environment->NewObjectArray(static_cast<jsize>(texts.size()), type.get(), nullptr);
        for (jsize i = 0; i < static_cast<jsize>(texts.size()); ++i)
            environment->SetObjectArrayElement(array, i, Argument<const char*>(environment, texts[i]).get());
        return array;
    }
};

using OptionalString = std::optional<std::string>;  // of a method that gives a string

// R: void, bool, jint, jlong, jfloat or Answer. A bool is true only for exactly 1.
template <class R, class... A>
R invoke(JNIEnv* environment, jclass type, jmethodID method, A... arguments) {
    if constexpr (std::is_void_v<R>) {
        environment->CallStaticVoidMethod(type, method, arguments...);
    } else if constexpr (std::is_same_v<R, bool>) {
        return environment->CallStaticBooleanMethod(type, method, arguments...) == JNI_TRUE;
    } else if constexpr (std::is_same_v<R, jint>) {
        return environment->CallStaticIntMethod(type, method, arguments...);
    } else if constexpr (std::is_same_v<R, jlong>) {
        return environment->CallStaticLongMethod(type, method, arguments...);
    } else if constexpr (std::is_same_v<R, jfloat>) {
        return environment->CallStaticFloatMethod(type, method, arguments...);
    } else {
        static_assert(std::is_same_v<R, OptionalString>);
        const Local text(environment, static_cast<jstring>(
                                          environment->CallStaticObjectMethod(type, method, arguments...)));
        return text ? OptionalString(CallbackText(environment, text.get()).copy()) : OptionalString();
    }
}

// For callers that must not attach their thread.
template <class R = void, class... A>
R callWithEnvironment(JNIEnv* environment, const char* className, const char* method, const char* signature,
                      A... arguments) {
    if (!environment) return R();
    const Local type(environment, environment->FindClass(pathOf(className).c_str()));
    const jmethodID id = type ? environment->GetStaticMethodID(type.get(), method, signature) : nullptr;
    if (!id) return R();
    return invoke<R>(environment, type.get(), id, Argument<A>(environment, arguments).get()...);
}

template <class R = void, class... A>
R call(const char* className, const char* method, const char* signature, A... arguments) {
    return callWithEnvironment<R>(attach(), className, method, signature, arguments...);
}

// A class whose static methods are all looked up at once, for bridges that must know at their start whether
// the Java side is whole.
class StaticMethods {
public:
    struct Name {
        const char* name;
        const char* signature;
    };
    enum class Missing { nothing, type, method };

    StaticMethods() = default;
    ~StaticMethods();
    StaticMethods(const StaticMethods&) = delete;
    StaticMethods& operator=(const StaticMethods&) = delete;

    // Looks them up in this order and ends at the first that is missing.
    Missing find(const char* className, std::initializer_list<Name> methods);

    // Never attaches: a thread without an environment gets the empty answer.
    template <class R = void, class... A>
    R call(std::string_view name, A... arguments) const {
        const auto found = std::ranges::find(methods_, name, &Method::name);
        JNIEnv* const current = usableEnvironment();
        if (found == methods_.end() || !current) return R();
        return invoke<R>(current, class_, found->id, Argument<A>(current, arguments).get()...);
    }
    explicit operator bool() const { return complete_; }

private:
    struct Method {
        std::string_view name;
        jmethodID id;
    };

    // Null, too, when the machine that the methods belong to is gone.
    JNIEnv* usableEnvironment() const;

    jclass class_ = nullptr;  // global reference
    std::vector<Method> methods_;
    bool complete_ = false;
    unsigned javaVmNumber_ = 0;  // number of the machine
};

}  // namespace tamselBase::Java
