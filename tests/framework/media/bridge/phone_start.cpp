// A minimal initNativeContext for these tests. The real one also starts the sound device and the framework's
// global objects.
#include "framework/core/io/directory.h"
#include "framework/core/platform/android_platform.h"

extern "C" JNIEXPORT void JNICALL
Java_jp_co_kolvan_tamsel_lib_QVJNIHelper_initNativeContext(JNIEnv* environment, jclass, jobject activity) {
    JavaVM* vm = nullptr;
    environment->GetJavaVM(&vm);
    QV_android_init(vm, activity, {[] {}, tamselBase::IO::prepareAppFolders});
}
