#include "phone/device/native_part.h"

#include "phone/java/jni.h"

NativePart native;

namespace {

std::string text(JNIEnv* environment, jstring string) {
    const char* const characters = environment->GetStringUTFChars(string, nullptr);
    std::string copy = characters ? characters : "null";
    environment->ReleaseStringUTFChars(string, characters);
    return copy;
}

}  // namespace

#define LIBRARY(name) JNICALL Java_jp_co_kolvan_tamsel_lib_##name
#define STORE(name) LIBRARY(QVPaymentBridge_nativeCallbackFuncFor##name)

extern "C" {

JNIEXPORT jint JNI_OnLoad(JavaVM* vm, void*) {
    native.add("load");
    return vm ? JNI_VERSION_1_4 : 0;
}
JNIEXPORT void rendererInit(JNIEnv*, jobject, jint width, jint height) {
    native.add("renderer " + std::to_string(width) + "x" + std::to_string(height));
}
JNIEXPORT void LIBRARY(QVJNIHelper_initNativeContext)(JNIEnv* java, jclass, jobject activity) {
    const jclass type = java->GetObjectClass(activity);
    const jobject folder =
        java->CallObjectMethod(activity, java->GetMethodID(type, "getFilesDir", "()Ljava/io/File;"));
    const jmethodID path =
        java->GetMethodID(java->GetObjectClass(folder), "getAbsolutePath", "()Ljava/lang/String;");
    native.add("init " + text(java, static_cast<jstring>(java->CallObjectMethod(folder, path))));
}
JNIEXPORT void LIBRARY(QVHandler_nativeCallbackFuncForHandlerPost)(JNIEnv*, jclass, jlong function,
                                                                   jlong argument, jint) {
    reinterpret_cast<void (*)(void*)>(function)(reinterpret_cast<void*>(argument));
}
JNIEXPORT void LIBRARY(QVNotificationDispatcherNotify_nativeCallbackFuncForRegistNotification)(
    JNIEnv* java, jclass, jstring token) {
    native.add("token " + text(java, token));
}
JNIEXPORT void LIBRARY(QVPlayGameService_native_1ReportSignInState)(JNIEnv*, jclass, jboolean in,
                                                                    jboolean progress) {
    native.add("state " + std::to_string(in) + std::to_string(progress));
}
JNIEXPORT void LIBRARY(QVPlayGameService_native_1ReportSignInResult)(JNIEnv*, jclass, jboolean first,
                                                                     jboolean second) {
    native.add("result " + std::to_string(first) + std::to_string(second));
}
JNIEXPORT jboolean LIBRARY(QVWebView_nativeCallbackFuncForWebViewShouldStartLoadWithRequest)(JNIEnv* java,
                                                                                             jclass,
                                                                                             jstring url,
                                                                                             jint id) {
    const std::string address = text(java, url);
    native.add("start " + address + " " + std::to_string(id));
    return native.shouldRefuse && native.shouldRefuse(address);
}
JNIEXPORT void LIBRARY(QVWebView_nativeCallbackFuncForWebViewDidFinishLoad)(JNIEnv*, jclass, jint id) {
    native.add("finished " + std::to_string(id));
}
JNIEXPORT void LIBRARY(QVWebView_nativeCallbackFuncForWebViewDidFailLoadWithError)(JNIEnv* java, jclass,
                                                                                   jstring reason) {
    native.add("failed " + text(java, reason));
}

JNIEXPORT void STORE(LoadProduct)(JNIEnv* java, jclass, jstring id, jboolean valid, jstring currency,
                                  jfloat price, jstring, jstring, jstring title, jstring) {
    native.add("product " + text(java, id) +
               (valid ? " " + text(java, currency) + " " + std::to_string(static_cast<int>(price)) + " " +
                            text(java, title)
                      : " invalid"));
}
JNIEXPORT void STORE(DidFinishLoadingProductList)(JNIEnv*, jclass) {
    native.add("products");
}
JNIEXPORT void STORE(DidFailLoadingProductList)(JNIEnv*, jclass, jint, jstring) {
    native.add("no products");
}
JNIEXPORT void STORE(DidFinishPurchaseProduct)(JNIEnv* java, jclass, jlong request, jstring id, jstring data,
                                               jstring signature) {
    const bool complete = text(java, data).find("\"purchaseToken\"") != std::string::npos && signature;
    native.add("paid " + std::to_string(request) + " " + text(java, id) + (complete ? "" : " broken"));
}
JNIEXPORT void STORE(DidFailPurchaseProduct)(JNIEnv* java, jclass, jlong, jstring id, jint code, jstring) {
    native.add("not paid " + text(java, id) + " " + std::to_string(code));
}
JNIEXPORT void STORE(LoadPurchase)(JNIEnv* java, jclass, jstring id, jstring token, jstring) {
    native.add("purchase " + text(java, id));
    native.add(text(java, token));
}
JNIEXPORT void STORE(DidFinishLoadingPurchaseList)(JNIEnv*, jclass) {
    native.add("purchases");
}
JNIEXPORT void STORE(DidFailLoadingPurchaseList)(JNIEnv*, jclass, jint, jstring) {
    native.add("no purchases");
}
JNIEXPORT void STORE(DidFinishConsumePurchase)(JNIEnv* java, jclass, jlong, jstring id, jstring data,
                                               jstring) {
    const bool complete = text(java, data).find("\"purchaseToken\"") != std::string::npos;
    native.add("consumed " + text(java, id) + (complete ? "" : " broken"));
}
JNIEXPORT void STORE(DidFailConsumePurchase)(JNIEnv*, jclass, jlong, jint, jstring) {
    native.add("not consumed");
}
}
