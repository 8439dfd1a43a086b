#include "framework/core/util/date_time.h"

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <mutex>
#include <string_view>

#include "framework/core/platform/result.h"
#include "framework/core/util/time_helper.h"

namespace tamselBase::util {

namespace {

constexpr const char* DATE_STRING_FORMAT = "%04d/%02d/%02d %02d:%02d:%02d";

struct Zone {
    bool sm_initialized = false;
    std::string sm_timeZone;
    std::string sm_timeDiffString;
    int sm_timeDiffSeconds = 0;

    bool usesDeviceZone() const { return !sm_initialized || !sm_timeZone.empty(); }
};
std::mutex zoneMutex;  // guards `g_zone`
Zone g_zone;

int readDeviceZone(Zone& zone) {
    const long now = QVTimeHelper::time();
    std::tm local;
    char offset[6] = "+0000";
    if (!QVTimeHelper::localTime(&now, &local) || !std::strftime(offset, sizeof offset, "%z", &local) ||
        !local.tm_zone || !*local.tm_zone) {
        return kResultFailed;
    }
    zone = {true, local.tm_zone, offset, QVDateTime::getTimediffFromGMT(local)};
    return kResultOk;
}

Zone currentZone() {
    std::lock_guard guard(zoneMutex);
    if (g_zone.usesDeviceZone()) readDeviceZone(g_zone);
    return g_zone;
}

// Parses an unsigned number. Returns false if the text contains anything but digits.
bool parseNumber(std::string_view text, int& value) {
    const bool digits = !text.empty() && std::all_of(text.begin(), text.end(),
                                                     [](unsigned char c) { return c >= '0' && c <= '9'; });
    return digits && std::from_chars(text.data(), text.data() + text.size(), value).ec == std::errc();
}

}  // namespace

int QVDateTime::setTimeDiff(const char* text) {
    if (!text) {
        std::lock_guard guard(zoneMutex);
        return readDeviceZone(g_zone);
    }
    int sign, hours, minutes;
    if (failed(parseTimeDiff(text, &sign, &hours, &minutes))) return kResultFailed;
    std::lock_guard guard(zoneMutex);
    g_zone = {true, "", text, sign * (hours * 3600 + minutes * 60)};
    return kResultOk;
}

int QVDateTime::refreshTimeDiff() {
    currentZone();
    return kResultOk;
}
int QVDateTime::getTimeDiffSeconds() {
    return currentZone().sm_timeDiffSeconds;
}
std::string QVDateTime::getTimeDiffString() {
    return currentZone().sm_timeDiffString;
}
std::string QVDateTime::getTimeZone() {
    return currentZone().sm_timeZone;
}
int QVDateTime::getTimediffFromGMT(const std::tm& fields) {
    return static_cast<int>(fields.tm_gmtoff);
}

int QVDateTime::parseTimeDiff(const char* text, int* sign, int* hours, int* minutes) {
    const std::string_view offset = text ? text : "";
    int h, m;
    if (offset.size() != 5 || (offset[0] != '+' && offset[0] != '-') ||
        !parseNumber(offset.substr(1, 2), h) || !parseNumber(offset.substr(3, 2), m) || h >= 24 || m >= 60) {
        return kResultFailed;
    }
    *sign = offset[0] == '+' ? 1 : -1;
    *hours = h;
    *minutes = m;
    return kResultOk;
}

int QVDateTime::parseDateTimeStr(const char* text, int* year, int* month, int* day, int* hour, int* minute,
                                 int* second) {
    struct Piece {
        char separator;  // character that follows the number
        int first, last;
        int* result;
    };
    const Piece pieces[] = {{'/', 1970, 2037, year}, {'/', 1, 12, month},  {' ', 1, 31, day},
                            {':', 0, 23, hour},      {':', 0, 59, minute}, {'\0', 0, 59, second}};
    std::string_view left = text ? text : "";
    int values[6];
    for (int i = 0; i < 6; ++i) {
        const Piece& piece = pieces[i];
        const std::size_t end = piece.separator ? left.find(piece.separator) : left.size();
        if (end == std::string_view::npos || end > 4 || !parseNumber(left.substr(0, end), values[i]) ||
            values[i] < piece.first || values[i] > piece.last) {
            return kResultFailed;
        }
        left.remove_prefix(std::min(end + 1, left.size()));
    }
    for (int i = 0; i < 6; ++i) *pieces[i].result = values[i];
    return kResultOk;
}

QVDateTime::QVDateTime() {
    setTimeStamp(QVTimeHelper::time());
}
QVDateTime::QVDateTime(long timestamp) {
    setTimeStamp(timestamp);
}
QVDateTime::QVDateTime(long timestamp, int offset) {
    setTimeStamp(timestamp, offset);
}
QVDateTime::QVDateTime(int year, int month, int day, int hour, int minute, int second) {
    setDateTime(year, month, day, hour, minute, second, true);
}
QVDateTime::QVDateTime(const char* text) {
    int year, month, day, hour, minute, second;
    if (succeeded(parseDateTimeStr(text, &year, &month, &day, &hour, &minute, &second))) {
        setDateTime(year, month, day, hour, minute, second, true);
    } else {
        setTimeStamp(0);
    }
}

void QVDateTime::setTimeStamp(long timestamp) {
    setTimeStamp(timestamp, getTimeDiffSeconds());
}

void QVDateTime::setTimeStamp(long timestamp, int offset) {
    timestamp_ = timestamp;
    offset_ = offset;
    const long shown = std::max(timestamp + offset, 0L);
    QVTimeHelper::gmtime(&shown, &fields_);
}

void QVDateTime::setDateTime(int year, int month, int day, int hour, int minute, int second, bool inZone) {
    std::tm fields{};
    fields.tm_year = year - 1900;
    fields.tm_mon = month - 1;
    fields.tm_mday = day;
    fields.tm_hour = hour;
    fields.tm_min = minute;
    fields.tm_sec = second;
    const int offset = getTimeDiffSeconds();
    setTimeStamp(timegm(&fields) - (inZone ? offset : 0), offset);
}

std::string QVDateTime::toString() const {
    char text[64];
    std::snprintf(text, sizeof text, DATE_STRING_FORMAT, year(), month(), day(), hour(), minute(), second());
    return text;
}

QVDateTime QVDateTime::asDeviceLocale() const {
    std::tm local{};
    QVTimeHelper::localTime(&timestamp_, &local);
    return {timestamp_, getTimediffFromGMT(local)};
}

int QVDateTime::compare(const QVDateTime& other) const {
    return timestamp_ < other.timestamp_ ? -1 : timestamp_ > other.timestamp_ ? 1 : 0;
}

}  // namespace tamselBase::util
