#include "framework/media/bridge/play_game_service.h"

#include <atomic>

#include "framework/media/bridge/java_call.h"

namespace tamselBase {

namespace {

enum class SignIn { signedOut, inProgress, signedIn };

// Set on the thread on which the phone reports the sign-in state.
std::atomic<SignIn> state{SignIn::signedOut};
std::atomic<PlayGameService::QVPlayGameServiceListener*> registered{nullptr};

template <class... A>
void callJava(const char* method, const char* signature, A... arguments) {
    Java::callWithEnvironment(Java::environment(), "QVPlayGameService", method, signature, arguments...);
}

}  // namespace

void PlayGameService::registerListener(QVPlayGameServiceListener* listener) {
    registered = listener;
}

void PlayGameService::StartSignIn() {
    callJava("postStartSignIn", "()V");
}
void PlayGameService::StartSignOut() {
    callJava("postStartSignOut", "()V");
}
void PlayGameService::UnlockAchievement(const char* id) {
    callJava("postUnlockAchievement", "(Ljava/lang/String;)V", id);
}
void PlayGameService::ShowAchievement() {
    callJava("showAchievement", "()V");
}

int PlayGameService::IsSignedIn() {
    return state == SignIn::signedIn;
}
int PlayGameService::IsInProgress() {
    return state == SignIn::inProgress;
}

}  // namespace tamselBase

using namespace tamselBase;

extern "C" {

JNIEXPORT void JNICALL Java_jp_co_kolvan_tamsel_lib_QVPlayGameService_native_1ReportSignInState(
    JNIEnv*, jclass, jboolean signedIn, jboolean inProgress) {
    state = inProgress ? SignIn::inProgress : signedIn ? SignIn::signedIn : SignIn::signedOut;
}

JNIEXPORT void JNICALL Java_jp_co_kolvan_tamsel_lib_QVPlayGameService_native_1ReportSignInResult(
    JNIEnv*, jclass, jboolean succeeded, jboolean cancelled) {
    if (auto* const listener = registered.load()) listener->signInResult(succeeded ? 0 : cancelled ? 2 : 1);
}
}
