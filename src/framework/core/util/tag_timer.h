// Where the time of a frame goes: code brackets sections with tags 0 to 3, an inner section pauses the
// outer one, and the last ten frames give averages and maxima for the diagnostic overlay. GL thread only.
#pragma once

#include <array>
#include <vector>

namespace tamselBase::util {

class QVTagTimer {
public:
    using Clock = double (*)();  // milliseconds

    static QVTagTimer* globalInstance();

    QVTagTimer();
    explicit QVTagTimer(Clock clock) : m_clock(clock) {}

    unsigned initialize(unsigned value) { return value; }

    void start(unsigned tag);
    void stop();
    // Ends every open section; gives the last tag that was open.
    unsigned stopAll();

    // The stack of sections without timing.
    int pushTag(unsigned tag);
    void popTag();
    int getCurrentTag() const;  // -1 without a section

    // Milliseconds in the current frame; other tags than 0 to 3 are not recorded and read as 0.
    void setLog(unsigned tag, double milliseconds);
    double getLog(unsigned tag) const;
    static constexpr unsigned getTagMaxSize() { return tagCount; }

    // Once a frame: first the figures, then on to the next frame.
    void calcLog();
    void cleanup();
    double getLogAverage(unsigned tag) const { return tag < tagCount ? m_averages[tag] : 0; }
    double getLogMax(unsigned tag) const { return tag < tagCount ? m_maxima[tag] : 0; }

    // Times the block it stands in.
    class scope {
    public:
        scope(unsigned tag, QVTagTimer* timer) : m_timer(timer) {
            if (m_timer) m_timer->start(tag);
        }
        ~scope() {
            if (m_timer) m_timer->stop();
        }
        scope(const scope&) = delete;
        scope& operator=(const scope&) = delete;

    private:
        QVTagTimer* m_timer;
    };

private:
    static constexpr unsigned tagCount = 4;
    static constexpr unsigned frameCount = 10;

    // Books the time since the running section last resumed.
    void settle(double now);

    Clock m_clock;
    double m_resumed = 0;
    std::array<std::array<double, tagCount>, frameCount> m_frames{};
    std::array<double, tagCount> m_maxima{};
    std::array<double, tagCount> m_averages{};
    unsigned m_frame = 0;
    std::vector<unsigned> m_sections;
};

}  // namespace tamselBase::util
