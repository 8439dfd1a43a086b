// What the server tells of the gacha: its offers, and what a draw has brought.
#pragma once

#include <cstdint>
#include <string>

#include "client/base/json.h"

// Both keep whatever other number the server sends.
enum class GACHA_KIND : int {
    Rare = 0,
    Friend = 1,
    Event = 2,
    Topic = 3,  // an event with a page about it, and ten draws at once
};
enum class GACHA_POINT_KIND : int { Premium = 0, Friend = 1 };

struct GachaInfo {
    bool isOpenAt(std::int64_t time) const { return start_at <= time && time <= end_at; }
    // What the server takes for so many draws.
    int priceOf(int lotCount) const;

    std::uint64_t id = 0;
    std::string path;  // a part of its draws' addresses
    std::string name;
    GACHA_KIND kind = GACHA_KIND::Friend;
    int button_kind = 0;
    GACHA_POINT_KIND point_kind = GACHA_POINT_KIND::Friend;
    int price = 0;  // of one draw
    std::string ribbon;
    std::int64_t start_at = 0, end_at = 0;
};

struct GachaResultInfo {
    std::uint64_t id = 0;  // of the unit in the player's box
    std::string content_type;
    bool is_new = false;
};

struct GachaBonusInfo {
    std::uint64_t content_id = 0;  // 0: there is none
    std::string content_type;
};

GachaInfo createGachaInfo(JSON::Value json);
GachaResultInfo createGachaResultInfo(JSON::Value json);
GachaBonusInfo createGachaBonusInfo(JSON::Value json);

// Of ten draws at once; 0 in an unknown currency.
int getMultiGachaPrice(GACHA_POINT_KIND kind);

// The server may name an offer or a gift whose picture this phone has not downloaded yet.
bool isStored(const std::string& picture);
