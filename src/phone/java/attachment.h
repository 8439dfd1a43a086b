// What the Java machine keeps for one attached thread, and the insides of method and field ids. Only for
// the sources of this folder.
#pragma once

#include <cstdarg>
#include <string>
#include <thread>
#include <vector>

#include "phone/java/java_vm.h"

struct _jmethodID {
    std::string name;
    std::string text;  // the signature as written
    phone::java::Signature signature;
    bool isStatic;
    phone::java::Function function;
};

struct _jfieldID {
    std::string name;
};

namespace phone::java {

class Attachment {
public:
    explicit Attachment(Machine& owner) : machine(owner) {}

    // Null and unfitting targets do nothing and give an empty value.
    Value call(jobject target, jmethodID method, bool isStatic, va_list arguments);
    void raiseMissing(const std::string& what);

    Machine& machine;
    const std::thread::id thread = std::this_thread::get_id();
    JNIEnv environment{this};
    std::string exception;  // pending; empty = none. Only this thread's

    struct Local {
        jobject reference;
        int depth;
    };
    std::vector<Local> locals;  // newest last; guarded by the machine's mutex
    int depth = 0;              // of local frames
};

}  // namespace phone::java
