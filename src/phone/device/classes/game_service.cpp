#include "phone/device/classes/classes.h"
#include "phone/device/phone.h"

namespace phone::device {

namespace {

void report_state(Phone& phone, bool signed_in, bool in_progress) {
    phone.deliver([&phone, signed_in, in_progress] {
        phone.machine.callNative(class_path("QVPlayGameService"), "native_ReportSignInState", signed_in,
                                 in_progress);
    });
}

}  // namespace

void define_game_service(Phone& phone) {
    phone.machine.define(class_path("QVPlayGameService"))
        .staticMethod("postStartSignIn", "()V",
                      [&phone] {
                          phone.records.add("game-service", {"sign-in"});
                          const auto answer = phone.game_service_answer;
                          report_state(phone, false, true);
                          phone.queue.post([&phone, answer] {
                              const bool accepted = answer == Phone::SignIn::accepted;
                              report_state(phone, accepted, false);
                              phone.deliver([&phone, answer, accepted] {
                                  phone.machine.callNative(class_path("QVPlayGameService"),
                                                           "native_ReportSignInResult", accepted,
                                                           answer == Phone::SignIn::cancelled);
                              });
                          });
                      })
        .staticMethod("postStartSignOut", "()V",
                      [&phone] {
                          phone.records.add("game-service", {"sign-out"});
                          report_state(phone, false, false);
                      })
        .staticMethod("postUnlockAchievement", "(Ljava/lang/String;)V",
                      [&phone](const java::Text& id) { phone.records.add("achievement", {id.value_or("")}); })
        .staticMethod("showAchievement", "()V",
                      [&phone] { phone.records.add("game-service", {"achievements"}); });
}

}  // namespace phone::device
