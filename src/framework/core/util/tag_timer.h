// Where the time of a frame goes: code brackets sections with tags 0 to 3, an inner section pauses the
// outer one, and the last ten frames give averages and maxima for the diagnostic overlay. GL thread only.
// Offered by the library; this game does not call it.
#pragma once

#include <array>
#include <vector>

namespace tamselBase::util {

class QVTagTimer {
public:
    using Clock = double (*)();  // milliseconds

    static QVTagTimer* globalInstance();

    QVTagTimer();
    explicit QVTagTimer(Clock clock) : clock_(clock) {}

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
    static constexpr unsigned getTagMaxSize() { return kTagCount; }

    // Once a frame: first the figures, then on to the next frame.
    void calcLog();
    void cleanup();
    double getLogAverage(unsigned tag) const { return tag < kTagCount ? averages_[tag] : 0; }
    double getLogMax(unsigned tag) const { return tag < kTagCount ? maxima_[tag] : 0; }

    // Times the block it stands in.
    class scope {
    public:
        scope(unsigned tag, QVTagTimer* timer) : timer_(timer) {
            if (timer_) timer_->start(tag);
        }
        ~scope() {
            if (timer_) timer_->stop();
        }
        scope(const scope&) = delete;
        scope& operator=(const scope&) = delete;

    private:
        QVTagTimer* timer_;
    };

private:
    static constexpr unsigned kTagCount = 4;
    static constexpr unsigned kFrameCount = 10;

    // Books the time since the running section last resumed.
    void settle(double now);

    Clock clock_;
    double resumeTime_ = 0;
    std::array<std::array<double, kTagCount>, kFrameCount> frames_{};
    std::array<double, kTagCount> maxima_{};
    std::array<double, kTagCount> averages_{};
    unsigned frame_ = 0;
    std::vector<unsigned> sections_;
};

}  // namespace tamselBase::util
