#include "framework/media/bridge/custom_scheme.h"

#include "framework/media/bridge/java_call.h"

namespace Java = tamselBase::Java;

namespace {

constexpr const char* kClass = "jp/co/kolvan/vanto/CustomScheme";

}  // namespace

std::string CustomScheme::getReceivedScheme() {
    return Java::callWithEnvironment<Java::OptionalString>(Java::environment(), kClass, "getCustomScheme",
                                                           "()Ljava/lang/String;")
        .value_or("");
}

void CustomScheme::clearReceivedScheme() {
    Java::callWithEnvironment(Java::environment(), kClass, "clearCustomScheme", "()V");
}
