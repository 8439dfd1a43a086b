// Opens the phone and runs the game on it until it ends. --help tells the options.
#include <fcntl.h>
#include <sys/file.h>

#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <stdexcept>

#include "framework/core/platform/log.h"
#include "framework/core/settings/service_settings.h"
#include "game/options.h"
#include "game/orders.h"
#include "phone/device/profile.h"
#include "phone/window/running_phone.h"

namespace {

constexpr char kWayOut[] = ". --profile names another folder.";

phone::device::Profile openProfile(const std::filesystem::path& path) try {
    phone::device::Profile profile = phone::device::loadProfile(path);
    // Two games that write the same files would spoil them. Held until the program ends.
    const int folder = ::open(profile.folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (folder >= 0 && ::flock(folder, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK)
        throw std::runtime_error("The player in " + profile.folder.string() + " plays already" + kWayOut);
    return profile;
} catch (const std::filesystem::filesystem_error& error) {
    throw std::runtime_error("No player can be kept in " + path.string() + ": " + error.code().message() +
                             kWayOut);
}

}  // namespace

int main(int count, char** arguments) try {
    const game::Options options = game::readOptions({arguments + 1, arguments + count});
    if (options.help) return std::fputs(game::helpText().c_str(), stdout) < 0;

    phone::device::Profile profile = openProfile(options.profile);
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
