// The player's birthday, which can be entered only once, and his age range, which limits purchases.
#include <chrono>
#include <optional>

#include "server/shop/shop.h"

namespace server::shop {

namespace {

using namespace std::chrono;

constexpr std::size_t kDigits = 8, kMaxTextLength = 64;
constexpr year kMinYear{1900};
enum AgeRange { kAdult = 1, kUnder20 = 2, kUnder16 = 3 };

// Parses a date in the format "yyyymmdd". Returns std::nullopt if it is invalid.
std::optional<year_month_day> dateOf(const std::string& text) {
    if (text.size() != kDigits || text.find_first_not_of("0123456789") != std::string::npos) return {};
    const auto number = unsigned(std::stoi(text));
    const year_month_day date{year(int(number / 10000)), month(number / 100 % 100), day(number % 100)};
    return date.ok() ? std::optional(date) : std::nullopt;
}

year_month_day today(Call& call) {
    return sys_days(days(dayOf(call.world.now())));
}

Json reportAge(Call& call) {
    const auto born =
        dateOf(call.db.value("SELECT birthday FROM birthdays WHERE player_id = ?", {call.player}).text());
    if (!born) return {{"has_birthday", false}, {"age_range", 0}};
    const auto hasReached = [&](int age) { return *born + years(age) <= today(call); };
    return {{"has_birthday", true},
            {"age_range", int(hasReached(20)   ? kAdult
                              : hasReached(16) ? kUnder20
                                               : kUnder16)}};
}

Json storeBirthday(Call& call) {
    const auto refusal = [&](std::string_view english, std::string_view thai) {
        return Json{{"status", "error"}, {"message", call.localizedText(english, thai)}};
    };
    const std::string birthday = call["birthday"].text(kMaxTextLength);
    const auto born = dateOf(birthday);
    if (!born || born->year() < kMinYear || *born > today(call))
        return refusal("This is not a valid date of birth.", "วันเกิดไม่ถูกต้อง");
    call.db.run("INSERT OR IGNORE INTO birthdays (player_id, birthday) VALUES (?, ?)",
                {call.player, birthday});
    if (!call.db.has("SELECT 1 FROM birthdays WHERE player_id = ? AND birthday = ?", {call.player, birthday}))
        return refusal("Your date of birth cannot be changed.", "ไม่สามารถแก้ไขวันเกิดได้");
    return {{"status", "ok"}};
}

}  // namespace

const std::vector<Route> kBirthdayRoutes{
    {"GET", "/api/v1/user_birthday", reportAge},
    {"PUT", "/api/v1/user_birthday", storeBirthday},
};

}  // namespace server::shop
