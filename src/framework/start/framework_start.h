// Startup and shutdown of the framework. The app's Java code calls initNativeContext (java_entry.cpp) once,
// before the first scene. Don't use the framework earlier.
//
// These functions return 0 on success and a negative value on failure. Use them on the GL thread only.
#pragma once

#include "phone/java/jni.h"

// Returns 0x80000000 if `vm` is null.
int tamselBaseInitializeGlobals(JavaVM* vm);
int tamselBaseBeforeInitialize();
int tamselBaseAfterInitialize();

// Shuts down the framework, so that it can be started again in the same process, for example in tests that
// simulate several phones. The job thread and the sound device keep running. The game exits without calling
// this.
int tamselBaseTerminateGlobals(void* reserved);
int tamselBaseBeforeTerminate(void* reserved);
int tamselBaseAfterTerminate();
