// The flags of the countries that the server names for a player.
#pragma once

#include <string_view>

inline constexpr struct CountryFlag {
    const char *country, *picture;
} kCountryFlags[] = {
    {"plm", "flag2.png"},          {"bn", "flag_brunai.png"},    {"kh", "flag_cambodia.png"},
    {"tp", "flag_east_timor.png"}, {"id", "flag_indonesia.png"}, {"la", "flag_lao.png"},
    {"my", "flag_malay.png"},      {"mm", "flag_myanmar.png"},   {"ph", "flag_philipines.png"},
    {"sg", "flag_singapore.png"},  {"th", "flag_thai.png"},      {"vn", "flag_vietnam.png"},
};

// Its picture; null for any other country.
constexpr const char* flagOfCountry(std::string_view country) {
    for (const CountryFlag& flag : kCountryFlags)
        if (country == flag.country) return flag.picture;
    return nullptr;
}
