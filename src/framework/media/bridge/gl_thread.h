// Functions that post work from other threads to the GL thread, for example to deliver the result of an HTTP
// request:
//
//     handlerPost([](void* result) { ... }, result, 1);
#pragma once

#include <atomic>
#include <functional>

#include "phone/java/jni.h"

// Queues a call to fn(arg) on the GL thread. Calls run in the order in which they were queued, but never in
// the current iteration of the main loop. `fn` takes ownership of `arg`. `n` is always 1. May be called on
// any thread, which then stays attached to the Java VM. If the Java side isn't available, `fn` is never
// called.
void handlerPost(void (*fn)(void*), void* arg, int n);
// Like `handlerPost`, but for a function object. By the time it runs, the current scene may have been
// destroyed, so it must look up scenes and nodes instead of capturing them.
void postToGlThread(std::function<void()> step);

// A thread must not end while it is attached to the Java VM. A short-lived thread therefore has to call
// `attachThread` before its first post and `detachThread` after its last one.
void attachThread();
void detachThread();

extern "C" {
// Called when the phone loads the native library, before anything else.
JNIEXPORT jint JNI_OnLoad(JavaVM* vm, void* reserved);
// Looks up the Java class that receives the posted functions, and stores a global reference to it.
JNIEXPORT void setGlobalReference();
}

// A global reference to the Java class that receives the posted functions.
extern std::atomic<jclass> tamselJNI_GlobalReferenceClass_QVHandler;
