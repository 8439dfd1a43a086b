// The way back to the GL thread, for whoever works on another one: HTTP results, archive events, purchase
// steps, page commands.
//
//     handlerPost([](void* result) { ... }, result, 1);
#pragma once

#include <atomic>
#include <functional>

#include "phone/java/jni.h"

// Runs fn(arg) once on the GL thread, in a later pass of the main loop, in order of posting. Any thread; it
// stays attached to the Java machine. fn owns arg. Every caller passes 1 as n. Without a phone nothing runs.
void handlerPost(void (*fn)(void*), void* arg, int n);
// The same for a step that brings its own data.
void postToGlThread(std::function<void()> step);

// Around the posts of a thread that lives shortly: a thread must not end attached.
void attachThread();
void detachThread();

extern "C" {
// The phone loads the native part with this, before anything else.
JNIEXPORT jint JNI_OnLoad(JavaVM* vm, void* reserved);
// Looks the dispatcher class up again.
JNIEXPORT void setGlobalReference();
}

// The Java class that takes the posts; a global reference.
extern std::atomic<jclass> tamselJNI_GlobalReferenceClass_QVHandler;
