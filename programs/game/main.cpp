// Opens the phone and runs the game on it until it ends. --help tells the options.
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <filesystem>

#include "framework/core/platform/log.h"
#include "framework/core/settings/service_settings.h"
#include "game/options.h"
#include "game/orders.h"
#include "phone/device/profile.h"
#include "phone/window/running_phone.h"

int main(int count, char** arguments) try {
    const game::Options options = game::readOptions({arguments + 1, arguments + count});
    if (options.help) return std::fputs(game::helpText().c_str(), stdout) < 0;

    phone::device::Profile profile = phone::device::loadProfile(options.profile);
    options.applyTo(profile);
    // The game looks for its files in the working folder first: what lies where a player starts it from must
    // not hide an asset.
    std::filesystem::current_path("/");
    phone::window::RunningPhone phone(
        std::move(profile),
        {.visible = options.window,
         .title = "Tamsel",
         .certificateAuthority = tamselBase::settings::serviceSettings().certificateAuthority});
    if (!phone.start()) return 1;
    // The game silences itself when it starts.
    if (const auto level = phone.getPhone().profile.logLevel)
        QV_independence_set_log_level(std::uint32_t(*level));
    game::Orders orders(phone);
    phone.run([&] { orders.read(); });
    // A phone ends its apps without ceremony: threads of the game may still be at work.
    std::fflush(nullptr);
    std::_Exit(0);
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 2;
}
