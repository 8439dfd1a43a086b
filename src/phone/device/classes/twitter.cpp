#include "phone/device/classes/classes.h"
#include "phone/device/phone.h"

namespace phone::device {

// Only records the calls, without their keys and tokens. There is no Twitter account, and nothing is posted.
void defineTwitterClass(Phone& phone) {
    using java::Text;
    java::Class& twitter = phone.machine.define(classPath("QVTwitterHelper"));
    const auto note = [&phone](const char* what) { phone.records.add("twitter", {what}); };

    twitter.staticMethod("initialize", "()Z", [] { return true; });
    twitter.staticMethod("getVerifier", "()Ljava/lang/String;", [] { return Text(); });
    for (const char* const name : {"finalization", "refreshAuthorization"})
        twitter.staticMethod(name, "()V", [note, name] { note(name); });
    for (const char* const name : {"getOAuthRequestToken", "updateStatus", "openAuthorizeURL"})
        twitter.staticMethod(name, "(Ljava/lang/String;)V", [note, name](const Text&) { note(name); });
    for (const char* const name : {"setConsumerKey", "setAccessToken", "updateStatusWithMedia"})
        twitter.staticMethod(name, "(Ljava/lang/String;Ljava/lang/String;)V",
                             [note, name](const Text&, const Text&) { note(name); });
    twitter.staticMethod("getOAuthAccessToken", "(Ljava/lang/String;Ljava/lang/String;Ljava/lang/String;)V",
                         [note](const Text&, const Text&, const Text&) { note("getOAuthAccessToken"); });
}

}  // namespace phone::device
