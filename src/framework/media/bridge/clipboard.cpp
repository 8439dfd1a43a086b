#include "framework/media/bridge/clipboard.h"

#include "framework/media/bridge/java_call.h"

using namespace tamselBase;

namespace {
constexpr char kDispatcher[] = "QVClipboardDispatcherNotify";
}

void setStringToClipboard(const char* text) {
    Java::call(kDispatcher, "setStringToClipboard", "(Ljava/lang/String;)V", text);
}

bool getStringFromClipboard(std::string* out) {
    Java::StaticMethods clipboard;
    if (clipboard.find(kDispatcher, {{"getStringFromClipboard", "()Ljava/lang/String;"}}) !=
        Java::StaticMethods::Missing::nothing)
        return false;
    const Java::OptionalString text = clipboard.call<Java::OptionalString>("getStringFromClipboard");
    *out = text.value_or("");
    return text.has_value();
}
