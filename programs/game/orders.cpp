#include "game/orders.h"

#include <poll.h>
#include <unistd.h>

#include <array>
#include <cstdio>
#include <sstream>

namespace game {

namespace {

using phone::device::Phone;
using phone::window::RunningPhone;

struct Order {
    const char *name, *value, *help;
    // False: the value makes no sense.
    bool (*obey)(RunningPhone& phone, const std::string& value);
};

// A function of the phone without a value.
template <void (RunningPhone::*function)()>
bool simply(RunningPhone& phone, const std::string&) {
    (phone.*function)();
    return true;
}

constexpr Order kOrders[] = {
    {"back", "", "press the back key",
     [](RunningPhone& phone, const std::string&) {
         phone.getInput().pressBack();
         return true;
     }},
    {"background", "", "put another app before the game", simply<&RunningPhone::enterBackground>},
    {"foreground", "", "come back to the game", simply<&RunningPhone::enterForeground>},
    {"lose-context", "", "take all pictures from the game's graphics", simply<&RunningPhone::loseContext>},
    {"silent", "on|off", "the phone's silent mode",
     [](RunningPhone& phone, const std::string& value) {
         if (value != "on" && value != "off") return false;
         phone.getPhone().setSilent(value == "on");
         return true;
     }},
    {"token", "[TEXT]", "give the game a push token, or tell it that there is none",
     [](RunningPhone& phone, const std::string& value) {
         phone.getPhone().sendPushToken(value.empty() ? std::nullopt : phone::java::Text(value));
         return true;
     }},
    {"notify", "TEXT", "a push notification comes in",
     [](RunningPhone& phone, const std::string& value) {
         if (value.empty()) return false;
         phone.getPhone().sendNotification(value);
         return true;
     }},
    {"page", "ADDRESS", "follow a link of the page on show, also a command as webview://title_back",
     [](RunningPhone& phone, const std::string& value) {
         const auto& pages = phone.getPhone().screen.webViews;
         if (!pages.empty()) phone.getPhone().followLink(pages.back().id, value);
         return !value.empty() && !pages.empty();
     }},
    {"sign-in", "accepted|cancelled|failed", "how the game service answers from now on",
     [](RunningPhone& phone, const std::string& value) {
         auto& answer = phone.getPhone().gameServiceAnswer;
         if (value == "accepted") return answer = Phone::SignIn::accepted, true;
         if (value == "cancelled") return answer = Phone::SignIn::cancelled, true;
         if (value == "failed") return answer = Phone::SignIn::failed, true;
         return false;
     }},
    {"link", "[ADDRESS]", "the link that the game finds when it looks for one",
     [](RunningPhone& phone, const std::string& value) {
         phone.getPhone().profile.launchLink = value.empty() ? std::nullopt : std::optional(value);
         return true;
     }},
    {"position", "LATITUDE LONGITUDE", "carry the phone there",
     [](RunningPhone& phone, const std::string& value) {
         phone::device::Position position;
         if (!(std::istringstream(value) >> position.latitude >> position.longitude)) return false;
         phone.getPhone().setPosition(position);
         return true;
     }},
    {"free-space", "[BYTES]", "what the phone says about its disk; without a number the truth",
     [](RunningPhone& phone, const std::string& value) {
         std::int64_t bytes = 0;
         if (!value.empty() && !(std::istringstream(value) >> bytes)) return false;
         phone.getPhone().profile.freeSpace = value.empty() ? std::nullopt : std::optional(bytes);
         return true;
     }},
    {"clipboard", "TEXT", "copy a text",
     [](RunningPhone& phone, const std::string& value) {
         phone.getPhone().clipboard = value;
         return true;
     }},
};

std::string listOrders() {
    std::string text;
    for (const Order& order : kOrders)
        text += std::string(order.name) + (*order.value ? " " : "") + order.value + ": " + order.help + "\n";
    return text + "records [KIND]: what the game did to the outside world so far\n";
}

std::string listRecords(const Phone& phone, const std::string& kind) {
    std::string text;
    for (const auto& record : kind.empty() ? phone.records.all() : phone.records.of(kind)) {
        text += record.kind;
        for (const std::string& value : record.values) text += " " + value;
        text += "\n";
    }
    return text;
}

}  // namespace

void Orders::read() {
    // A game in the background of a terminal would be stopped for reading what is typed for another program.
    if (const pid_t front = ::tcgetpgrp(input_); front >= 0 && front != ::getpgrp()) return;
    pollfd state{input_, POLLIN, 0};
    while (open_ && ::poll(&state, 1, 0) > 0) {
        std::array<char, 4096> bytes;
        const ssize_t count = ::read(input_, bytes.data(), bytes.size());
        open_ = count > 0;
        if (open_)
            rest_.append(bytes.data(), std::size_t(count));
        else if (!rest_.empty())
            rest_ += '\n';  // the last line may come without its end
        for (std::size_t end; (end = rest_.find('\n')) != std::string::npos; rest_.erase(0, end + 1)) {
            std::fputs(obey(rest_.substr(0, end)).c_str(), stdout);
            std::fflush(stdout);
        }
    }
}

std::string Orders::obey(const std::string& line) {
    const std::size_t end = line.find(' ');
    const std::string name = line.substr(0, end);
    const std::string value = end == std::string::npos ? "" : line.substr(end + 1);
    if (name.empty()) return "";
    if (name == "help") return listOrders();
    if (name == "records") return listRecords(phone_.getPhone(), value);
    for (const Order& order : kOrders) {
        if (name != order.name) continue;
        if (order.obey(phone_, value)) return "";
        return "That did not work: " + name + " " + order.value + " (" + order.help + ")\n";
    }
    return "There is no order \"" + name + "\"; \"help\" lists them.\n";
}

}  // namespace game
