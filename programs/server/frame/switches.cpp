#include "server/frame/switches.h"

#include <algorithm>
#include <stdexcept>
#include <string>

namespace server {

namespace {

constexpr int kVersionOfBattleRecords = 8;

}  // namespace

Switches::Switches() {
    values_[std::size_t(Switch::bcdVersion)] = kVersionOfBattleRecords;
    values_[std::size_t(Switch::termsVersion)] = 1;
}

void Switches::set(std::string_view name, std::int64_t value) {
    const auto found = std::ranges::find(kSwitchNames, name);
    if (found == kSwitchNames.end())
        throw std::runtime_error("There is no switch \"" + std::string(name) + "\"; --help lists them.");
    values_[std::size_t(found - kSwitchNames.begin())] = value;
}

}  // namespace server
