// The grid that divides the earth into meshes, a 24th of a degree high and a 16th wide, and their numbers.
// An id is the number of a container of tiles times 1000, plus a place in it; a container holds 6 x 6 meshes.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace atlas {

inline constexpr int kRowsPerDegree = 24;
inline constexpr int kColumnsPerDegree = 16;
inline constexpr int kRows = 180 * kRowsPerDegree;
inline constexpr int kColumns = 360 * kColumnsPerDegree;

struct Mesh {
    int row = 0;     // from the south pole
    int column = 0;  // eastwards from the date line

    // None for a position that is not on earth.
    static std::optional<Mesh> at(double latitude, double longitude);
    // None for a number that no mesh has, such as 0.
    static std::optional<Mesh> withId(std::int64_t id);

    // Across the date line, but not beyond a pole.
    std::optional<Mesh> neighbour(int north, int east) const;

    // Of its south-western corner.
    double latitude() const;
    double longitude() const;

    std::int32_t id() const;
    std::int32_t container() const;
    // The name of its tile, without ".png": "0012-034".
    std::string code() const;

    bool operator==(const Mesh&) const = default;
};

// Empty for a number that no container has.
std::vector<Mesh> meshesOf(std::int64_t container);

}  // namespace atlas
