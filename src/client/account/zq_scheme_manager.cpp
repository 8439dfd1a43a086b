#include "client/account/zq_scheme_manager.h"

#include <algorithm>

#include "framework/media/bridge/custom_scheme.h"

namespace {

constexpr std::string_view kRoomPath = "multi/rooms/";

bool isIdCharacter(char character) {
    return (character >= 'a' && character <= 'z') || (character >= 'A' && character <= 'Z') ||
           (character >= '0' && character <= '9') || character == '-' || character == '_';
}

}  // namespace

ZQSchemeManager* ZQSchemeManager::getInstance() {
    static ZQSchemeManager manager;
    return &manager;
}

bool ZQSchemeManager::updateReceivedScheme() {
    const std::string link = CustomScheme::getReceivedScheme();
    parseScheme(link);
    return !link.empty();
}

void ZQSchemeManager::parseScheme(std::string_view link) {
    const std::size_t path = link.find(kRoomPath, kScheme.size());
    if (!link.starts_with(kScheme) || path == std::string_view::npos) return;
    const std::string_view id = link.substr(path + kRoomPath.size());
    if (std::ranges::all_of(id, isIdCharacter)) roomId_ = id;
}

void ZQSchemeManager::clearScheme(SCHEME_TYPE type) {
    CustomScheme::clearReceivedScheme();
    if (type == kRoomInvitation) roomId_.clear();
}
