// The phone's part of the framework's start; the rest belongs to rooms above the bridge.
#include "framework/core/io/directory.h"
#include "framework/core/platform/android_platform.h"

extern "C" JNIEXPORT void JNICALL
Java_jp_co_kolvan_tamsel_lib_QVJNIHelper_initNativeContext(JNIEnv* environment, jclass, jobject activity) {
    JavaVM* vm = nullptr;
    environment->GetJavaVM(&vm);
    QV_android_init(vm, activity, {[] {}, tamselBase::IO::prepareAppFolders});
}
