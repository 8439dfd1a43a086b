// An instant as a date and time of a zone: reads and writes the server's date texts
// ("2016/03/05 09:07:01"). The zone follows the device until setTimeDiff fixes it.
// Offered by the library; this game does not call it.
#pragma once

#include <compare>
#include <ctime>
#include <string>

namespace tamselBase::util {

class QVDateTime {
public:
    // "+0900" fixes the offset for everyone; null follows the device's zone again. 0 or 0x80000000.
    static int setTimeDiff(const char* text);
    // Follows a change of the device's zone, unless the offset is fixed.
    static int refreshTimeDiff();
    static int getTimeDiffSeconds();
    static std::string getTimeDiffString();
    // Abbreviation of the device's zone; empty while the offset is fixed.
    static std::string getTimeZone();
    static int getTimediffFromGMT(const std::tm& fields);

    // 0 or 0x80000000; the results are untouched by a text that does not parse.
    static int parseTimeDiff(const char* text, int* sign, int* hours, int* minutes);
    static int parseDateTimeStr(const char* text, int* year, int* month, int* day, int* hour, int* minute,
                                int* second);

    QVDateTime();  // now, by the server's clock
    explicit QVDateTime(long timestamp);
    QVDateTime(long timestamp, int offset);
    QVDateTime(int year, int month, int day, int hour, int minute, int second);
    explicit QVDateTime(const char* text);  // timestamp 0 for a text that does not parse

    void setTimeStamp(long timestamp);
    void setTimeStamp(long timestamp, int offset);
    // The fields are those of the current zone, or UTC when inZone is false.
    void setDateTime(int year, int month, int day, int hour, int minute, int second, bool inZone);

    long timeStamp() const { return timestamp_; }
    int year() const { return fields_.tm_year + 1900; }
    int month() const { return fields_.tm_mon + 1; }
    int day() const { return fields_.tm_mday; }
    int hour() const { return fields_.tm_hour; }
    int minute() const { return fields_.tm_min; }
    int second() const { return fields_.tm_sec; }
    int wday() const { return fields_.tm_wday; }  // 0 Sunday
    std::string toString() const;

    QVDateTime asUTC() const { return {timestamp_, 0}; }
    QVDateTime asDeviceLocale() const;

    // By instant, whatever the offsets.
    int compare(const QVDateTime& other) const;
    bool equals(const QVDateTime& other) const { return *this == other; }
    friend bool operator==(const QVDateTime& a, const QVDateTime& b) { return a.timestamp_ == b.timestamp_; }
    friend auto operator<=>(const QVDateTime& a, const QVDateTime& b) {
        return a.timestamp_ <=> b.timestamp_;
    }

private:
    long timestamp_ = 0;  // seconds since the epoch, UTC
    int offset_ = 0;      // seconds that the fields are ahead of UTC
    std::tm fields_{};
};

}  // namespace tamselBase::util
