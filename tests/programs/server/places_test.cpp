#include <gtest/gtest.h>

#include <set>

#include "support/local_server.h"

namespace {

TEST(Places, EveryPositionLiesInANamedMesh) {
    LocalServer server;
    const LocalServer::Player player = server.makePlayer();
    const auto standAt = [&](const server::Json& latitude, const server::Json& longitude) {
        return server.ask(player, "PUT", "/api/v1/location", {{"lat", latitude}, {"lon", longitude}});
    };
    const auto storedMesh = [&] {
        return server.sql("SELECT mesh_id FROM players WHERE id = ?", {player.id})[0]["mesh_id"];
    };

    for (const auto& [latitude, longitude] :
         {std::pair{13.75, 100.5}, {-1, -1.5}, {0, 0}, {90, 180}, {-90, -180}}) {
        const server::Json mesh = standAt(latitude, longitude).json["mesh"];
        EXPECT_GT(mesh["id"].integer(), 0);
        EXPECT_NE(mesh["name"].text(), "");
        EXPECT_EQ(storedMesh(), mesh["id"]);
    }
    EXPECT_EQ(standAt(91, 0).status, 400);
    EXPECT_EQ(standAt(-1, -1).json["errors"]["code"], 25003);
    EXPECT_EQ(standAt("-1", "-1").status, 200);
    EXPECT_TRUE(storedMesh().isNull());

    std::set<std::string> namesOfOneMap;
    for (int cell = 0; cell < 25; ++cell)
        namesOfOneMap.emplace(
            standAt(13.01 + cell / 5 / 24.0, 100.01 + cell % 5 / 16.0).json["mesh"]["name"].text());
    EXPECT_EQ(namesOfOneMap.size(), 25u);
}

}  // namespace
