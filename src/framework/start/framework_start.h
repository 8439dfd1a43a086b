// Start and end of the framework. The phone's Java part calls initNativeContext (java_entry.cpp) once, before
// the game's first scene; nothing of the framework may be used earlier. GL thread. Results: 0 for success,
// negative for failure.
#pragma once

#include "phone/java/jni.h"

// 0x80000000, with nothing started, without a Java machine.
int tamselBaseInitializeGlobals(JavaVM* vm);
int tamselBaseBeforeInitialize();
int tamselBaseAfterInitialize();

// The game itself just ends; this comes before the next phone of the same program starts. The job thread and
// the sound device go on.
int tamselBaseTerminateGlobals(void* reserved);
int tamselBaseBeforeTerminate(void* reserved);
int tamselBaseAfterTerminate();
