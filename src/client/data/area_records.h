// The area map's records: the 5 x 5 meshes around the player, who holds them, and what has happened there.
// Fields are named like their keys in the replies.
#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "client/base/json.h"

// The mesh to whose territory another belongs.
struct Occupied {
    std::uint64_t id = 0;
    std::string name, default_name;
    int point = 0;
    int territory_color_id = 0;  // 0 and 1: no outline
};

struct AreaMesh {
    void init() { *this = {}; }
    // False, and nothing changes, for null.
    bool parse(JSON::Value json);

    std::uint64_t id = 0;
    std::string mesh_code;  // names its tile
    std::string name, default_name;
    bool enabled = false, base = false;
    int fever_level = 0;
    int base_mesh_rank = 0, base_mesh_rank_score = 0;
    int user_member_rank = 0, user_member_rank_score = 0;
    Occupied occupied_mesh;
};

// The one that the player stands in.
struct CurrentMesh {
    std::uint64_t id = 0;
    std::string name;
    double base_lat = -1, base_lon = -1;  // of its south-western corner, in degrees
};

struct AreaData {
    static constexpr int kSide = 5;

    void init() { *this = {}; }
    // Cells that the reply lacks are empty; those beyond the block are dropped.
    void parse(const std::string& body);

    // Row 0 is the northern, column 0 the EASTERN one. Both null when there is no such mesh.
    const AreaMesh* getMesh(int row, int column) const;
    const AreaMesh* getMesh(std::uint64_t id) const;
    bool hasControlArea() const { return new_count > 0 || continuous_count > 0; }

    std::uint64_t base_mesh_id = 0;  // the player's home
    CurrentMesh current_mesh;
    int new_count = 0, continuous_count = 0;     // meshes won, and still held
    std::array<AreaMesh, kSide * kSide> meshes;  // row by row
};

// A line of a mesh's feed.
struct Activity {
    static constexpr const char* kWhite = "#FFFFFF";

    std::string time, message;
    std::string text_color = kWhite;  // the "#" may be missing
};

// In degrees.
struct LocationData {
    double latitude = -1, longitude = -1;
};
