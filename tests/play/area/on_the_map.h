// Helpers for tests of the area map. They open the map without its tutorial and wait until it accepts
// touches.
#pragma once

#include "client/storage/zq_common_data.h"
#include "play/home.h"
#include "play/scenes.h"
#include "play/steps.h"

namespace play {

// A position in the middle of a container of map tiles, so that the server has to draw only one container.
inline constexpr double kLatitude = 13.9, kLongitude = 100.7;

inline std::string tileOf(const server::Json& mesh) {
    const std::int64_t id = mesh["id"].integer();
    return std::to_string(id / 1000) + "-" + std::to_string(1000 + id % 1000).substr(1) + ".png";
}

// Returns the screen position of a cell's centre. Row 0 is the northernmost, column 0 the easternmost.
inline engine::Point middleOfCell(int row, int column) {
    return {288.0f - 64 * column, 418.0f - 64 * row};
}

// Waits until the map accepts touches, which it does once the details of the player's current mesh are open.
inline void waitForMap(Player& player) {
    player.waitFor(ofClass("AreaDetailsLayer"), 60);
}

// Opens the map without its tutorial and help. A player without a home mesh gets a dialog first.
inline void openMap(Player& player) {
    player.inside([] { ZQCommonData::getInstance()->m_area_tutorial_done = true; });
    skipAdvice(player);
    openScene<AreaMapScene>(player);
}

// A player who is in his home mesh, with the game on the home screen.
struct InHomeMesh : AtHome {
    explicit InHomeMesh(const std::string& language = "en")
        : AtHome(
              {.language = language, .prepare = [](LocalServer& server, const LocalServer::Player& account) {
                   server.ask(account, "PUT", "/api/v1/meshes/change_base",
                              {{"lat", kLatitude}, {"lon", kLongitude}});
               }}) {
        player.setPosition(kLatitude, kLongitude);
    }
};

}  // namespace play
