// The orders that act for the world around the phone: other apps, services, links, the place on earth.
#include "game/orders.h"
#include "phone/device/sdkbox/plugin_facebook.h"
#include "phone/window/running_phone.h"

namespace game {

namespace {

using phone::device::Phone;
using phone::window::RunningPhone;

Phone& phoneOf(Errand& errand) {
    return errand.driver.getPhone().getPhone();
}

std::optional<std::string> restIfAny(Words& words) {
    return words.isEmpty() ? std::nullopt : std::optional(words.rest());
}

// A function of the phone without a value.
template <void (RunningPhone::*function)()>
void simply(Errand& errand) {
    (errand.driver.getPhone().*function)();
}

void usePage(Errand& errand) {
    const auto& pages = phoneOf(errand).screen.webViews;
    const auto link = restIfAny(errand.words);
    if (link && pages.empty()) throw Lost("No page is on show, so it has no link " + *link);
    if (link) return phoneOf(errand).followLink(pages.back().id, *link);
    if (!pages.empty()) errand.answer = pages.back().url + "\n" + pages.back().text;
}

void listRecords(Errand& errand) {
    const auto& records = phoneOf(errand).records;
    for (const auto& record : errand.words.isEmpty() ? records.all() : records.of(errand.words.word())) {
        errand.answer += record.kind;
        for (const std::string& value : record.values) errand.answer += " " + Words::quoted(value);
        errand.answer += "\n";
    }
}

void scriptStore(Errand& errand) {
    using Request = phone::device::Store::Request;
    using Answer = phone::device::Store::Answer;
    Words& words = errand.words;
    const Request request = words.take("details")     ? Request::details
                            : words.take("payment")   ? Request::payment
                            : words.take("purchases") ? Request::purchases
                            : words.take("consume")   ? Request::consume
                                                      : throw Words::Wrong();
    const Answer answer = words.take("usual")       ? Answer::usual
                          : words.take("unknown")   ? Answer::unknown
                          : words.take("cancelled") ? Answer::cancelled
                          : words.take("failed")    ? Answer::failed
                          : words.take("killed")    ? Answer::killed
                          : words.take("never")     ? Answer::never
                                                    : throw Words::Wrong();
    phoneOf(errand).store.script(request, answer);
}

constexpr Order kOrders[] = {
    {"background", "", "put another app before the game", simply<&RunningPhone::enterBackground>},
    {"foreground", "", "come back to the game", simply<&RunningPhone::enterForeground>},
    {"lose-context", "", "take all pictures from the game's graphics", simply<&RunningPhone::loseContext>},
    {"silent", "on|off", "the phone's silent mode",
     [](Errand& errand) { phoneOf(errand).setSilent(errand.words.isOn()); }},
    {"token", "[TEXT]", "give the game a push token, or tell it that there is none",
     [](Errand& errand) { phoneOf(errand).sendPushToken(restIfAny(errand.words)); }},
    {"notify", "TEXT", "a push notification comes in",
     [](Errand& errand) {
         if (errand.words.isEmpty()) throw Words::Wrong();
         phoneOf(errand).sendNotification(errand.words.rest());
     }},
    {"page", "[ADDRESS]", "read the page on show, or follow a link of it, also one as webview://title_back",
     usePage},
    {"sign-in", "accepted|cancelled|failed", "how the game service answers from now on",
     [](Errand& errand) {
         Words& words = errand.words;
         phoneOf(errand).gameServiceAnswer = words.take("accepted")    ? Phone::SignIn::accepted
                                             : words.take("cancelled") ? Phone::SignIn::cancelled
                                             : words.take("failed")    ? Phone::SignIn::failed
                                                                       : throw Words::Wrong();
     }},
    {"facebook", "accepted|refused [USER]", "how Facebook answers a login from now on",
     [](Errand& errand) {
         auto& script = sdkbox::PluginFacebook::script;
         const bool accepts = errand.words.take("accepted");
         if (!accepts && !errand.words.take("refused")) throw Words::Wrong();
         script.acceptsLogin = accepts;
         script.userId = restIfAny(errand.words).value_or(script.userId);
     }},
    {"store", "details|payment|purchases|consume usual|unknown|cancelled|failed|killed|never",
     "how the store answers its next such request, without asking the player", scriptStore},
    {"link", "[ADDRESS]", "the link that the game finds when it looks for one",
     [](Errand& errand) { phoneOf(errand).profile.launchLink = restIfAny(errand.words); }},
    {"position", "LATITUDE LONGITUDE", "carry the phone there",
     [](Errand& errand) {
         phoneOf(errand).setPosition({errand.words.number<double>(), errand.words.number<double>()});
     }},
    {"free-space", "[BYTES]", "what the phone says about its disk; without a number the truth",
     [](Errand& errand) {
         phoneOf(errand).profile.freeSpace =
             errand.words.isEmpty() ? std::nullopt : std::optional(errand.words.number<std::int64_t>());
     }},
    {"clipboard", "TEXT", "copy a text",
     [](Errand& errand) { phoneOf(errand).writeClipboard(errand.words.rest()); }},
    {"records", "[KIND]", "what the game did to the outside world so far", listRecords},
};

}  // namespace

std::span<const Order> phoneOrders() {
    return kOrders;
}

}  // namespace game
