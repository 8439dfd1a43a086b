#include "framework/media/bridge/twitter.h"

#include "framework/core/platform/result.h"
#include "framework/media/bridge/java_call.h"

namespace tamselBase::Social::Twitter {

namespace Impl {

class QVTwitterImp_Android : public QVTwitterImp {
public:
    ~QVTwitterImp_Android() override { java_.call("finalization"); }

    int initialize() override {
        const auto missing =
            java_.find("QVTwitterHelper",
                       {{"initialize", "()Z"},
                        {"finalization", "()V"},
                        {"refreshAuthorization", "()V"},
                        {"setConsumerKey", "(Ljava/lang/String;Ljava/lang/String;)V"},
                        {"getOAuthRequestToken", "(Ljava/lang/String;)V"},
                        {"getOAuthAccessToken", "(Ljava/lang/String;Ljava/lang/String;Ljava/lang/String;)V"},
                        {"setAccessToken", "(Ljava/lang/String;Ljava/lang/String;)V"},
                        {"updateStatus", "(Ljava/lang/String;)V"},
                        {"updateStatusWithMedia", "(Ljava/lang/String;Ljava/lang/String;)V"},
                        {"getVerifier", "()Ljava/lang/String;"},
                        {"openAuthorizeURL", "(Ljava/lang/String;)V"}});
        if (missing != Java::StaticMethods::Missing::nothing) return kResultFailed;
        return java_.call<bool>("initialize") ? kResultOk : kResultFailed;
    }

    bool isAvailable() override { return hasAccessToken_ && hasAccessSecret_; }

    int statusUpdate(const std::string& text, std::string) override { return callJava("updateStatus", text); }
    int statusUpdateWithMedia(const std::string& text, const std::string& mediaPath, std::string) override {
        return callJava("updateStatusWithMedia", text, mediaPath);
    }
    int setConsumerKey(const std::string& key, const std::string& secret) override {
        return callJava("setConsumerKey", key, secret);
    }
    int getOAuthRequestToken(const std::string& callbackUrl) override {
        return callJava("getOAuthRequestToken", callbackUrl);
    }
    int getOAuthAccessToken(const std::string& verifier, const std::string& requestToken,
                            const std::string& requestSecret) override {
        return callJava("getOAuthAccessToken", verifier, requestToken, requestSecret);
    }
    int setAccessToken(const std::string& token, const std::string& secret) override {
        hasAccessToken_ = !token.empty();
        hasAccessSecret_ = !secret.empty();
        return callJava("setAccessToken", token, secret);
    }
    int getVerifier(std::string& out) override {
        if (const Java::OptionalString verifier = java_.call<Java::OptionalString>("getVerifier"))
            out = *verifier;
        else
            out.clear();
        return kResultOk;
    }
    int refreshAuthorization() override { return callJava("refreshAuthorization"); }
    int openAuthorizeURL(const std::string& url) override { return callJava("openAuthorizeURL", url); }

private:
    template <class... T>
    int callJava(const char* method, const T&... texts) {
        java_.call(method, texts.c_str()...);
        return kResultOk;
    }

    Java::StaticMethods java_;
    // The token and the secret themselves are stored on the Java side.
    bool hasAccessToken_ = false;
    bool hasAccessSecret_ = false;
};

}  // namespace Impl

QVTwitter* QVTwitter::m_pSelf = nullptr;

int QVTwitter::initialize() {
    if (m_pSelf) return kResultOk;
    m_pSelf = new QVTwitter(std::make_unique<Impl::QVTwitterImp_Android>());
    return m_pSelf->imp_->initialize();
}

int QVTwitter::dispose() {
    delete m_pSelf;
    m_pSelf = nullptr;
    return kResultOk;
}

int QVTwitter::statusUpdate(const std::string& text, std::string extra) {
    return text.empty() ? kResultFailed : imp_->statusUpdate(text, std::move(extra));
}

int QVTwitter::statusUpdateWithMedia(const std::string& text, const std::string& mediaPath,
                                     std::string extra) {
    if (text.empty() || mediaPath.empty()) return kResultFailed;
    return imp_->statusUpdateWithMedia(text, mediaPath, std::move(extra));
}

namespace {

QVTwitterListener* listener() {
    return QVTwitter::m_pSelf ? QVTwitter::m_pSelf->listener : nullptr;
}

std::string copy(JNIEnv* environment, jstring text) {
    return Java::CallbackText(environment, text).copy();
}

// Recognises authorisation errors by their message. Needed if the service hasn't responded, because there is
// no error code then.
bool isAuthorizationError(const std::string& message) {
    for (const char* const reason :
         {"No authentication", "Authentication Challenge", "Received authentication"}) {
        if (message.find(reason) != std::string::npos) return true;
    }
    return false;
}

}  // namespace
}  // namespace tamselBase::Social::Twitter

using namespace tamselBase::Social::Twitter;

extern "C" {

JNIEXPORT void JNICALL Java_jp_co_kolvan_tamsel_lib_QVTwitterHelper_nativegotOAuthRequestToken(
    JNIEnv* java, jclass, jstring url, jstring token, jstring secret) {
    if (auto* const to = listener())
        to->gotOAuthRequestToken(copy(java, url), copy(java, token), copy(java, secret));
}
JNIEXPORT void JNICALL Java_jp_co_kolvan_tamsel_lib_QVTwitterHelper_nativegotOAuthVerifier(JNIEnv* java,
                                                                                           jclass,
                                                                                           jstring verifier) {
    if (auto* const to = listener()) to->gotOAuthVerifier(copy(java, verifier));
}
JNIEXPORT void JNICALL Java_jp_co_kolvan_tamsel_lib_QVTwitterHelper_nativecloseAuthorizeURL(JNIEnv*, jclass) {
    if (auto* const to = listener()) to->closeAuthorizeURL();
}
JNIEXPORT void JNICALL Java_jp_co_kolvan_tamsel_lib_QVTwitterHelper_nativegotOAuthAccessToken(
    JNIEnv* java, jclass, jstring token, jstring secret) {
    if (auto* const to = listener()) to->gotOAuthAccessToken(copy(java, token), copy(java, secret));
}
JNIEXPORT void JNICALL Java_jp_co_kolvan_tamsel_lib_QVTwitterHelper_nativeupdatedStatus(JNIEnv*, jclass) {
    if (auto* const to = listener()) to->updatedStatus();
}
JNIEXPORT void JNICALL Java_jp_co_kolvan_tamsel_lib_QVTwitterHelper_nativeupdatedStatusWithMedia(JNIEnv*,
                                                                                                 jclass) {
    if (auto* const to = listener()) to->updatedStatusWithMedia();
}
JNIEXPORT void JNICALL Java_jp_co_kolvan_tamsel_lib_QVTwitterHelper_nativeonException(
    JNIEnv* java, jclass, jstring name, jint status, jint error, jstring message, jint detail) {
    auto* const to = listener();
    if (!to) return;
    const std::string reason = copy(java, message);
    const bool authorization = status == -1 && error == -1 && isAuthorizationError(reason);
    to->onException(copy(java, name), status, error, reason, {detail == 1, authorization});
}
}
