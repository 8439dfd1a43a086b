// The short way to an area map that takes touches.
#pragma once

#include "client/storage/zq_common_data.h"
#include "play/home.h"
#include "play/scenes.h"
#include "play/steps.h"

namespace play {

// In the middle of its container of tiles, so that the server draws no other.
inline constexpr double kLatitude = 13.9, kLongitude = 100.7;

inline std::string tileOf(const server::Json& mesh) {
    const std::int64_t id = mesh["id"].integer();
    return std::to_string(id / 1000) + "-" + std::to_string(1000 + id % 1000).substr(1) + ".png";
}

// Row 0 is the northern one, column 0 the eastern one.
inline engine::Point middleOfCell(int row, int column) {
    return {288.0f - 64 * column, 418.0f - 64 * row};
}

// The details of the mesh in which he stands open last.
inline void waitForMap(Player& player) {
    player.waitFor(ofClass("AreaDetailsLayer"), 60);
}

// Past tutorial and help. Who has no home mesh gets a dialog before the map.
inline void openMap(Player& player) {
    player.inside([] { ZQCommonData::getInstance()->m_area_tutorial_done = true; });
    skipAdvice(player);
    openScene<AreaMapScene>(player);
}

// At home, and living in the mesh where he stands.
struct Settled : AtHome {
    explicit Settled(const std::string& language = "en")
        : AtHome(
              {.language = language, .prepare = [](LocalServer& server, const LocalServer::Player& account) {
                   server.ask(account, "PUT", "/api/v1/meshes/change_base",
                              {{"lat", kLatitude}, {"lon", kLongitude}});
               }}) {
        player.setPosition(kLatitude, kLongitude);
    }
};

}  // namespace play
