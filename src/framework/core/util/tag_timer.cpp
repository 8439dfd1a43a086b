#include "framework/core/util/tag_timer.h"

#include <algorithm>

#include "framework/core/util/time_helper.h"

namespace tamselBase::util {

QVTagTimer* QVTagTimer::globalInstance() {
    static QVTagTimer timer;
    return &timer;
}

QVTagTimer::QVTagTimer() : QVTagTimer(QVTimeHelper::getSteadyMilliTime) {}

void QVTagTimer::settle(double now) {
    if (!sections_.empty()) setLog(sections_.back(), now - resumeTime_);
}

void QVTagTimer::start(unsigned tag) {
    settle(clock_());
    sections_.push_back(tag);
    resumeTime_ = clock_();
}

void QVTagTimer::stop() {
    settle(clock_());
    popTag();
    resumeTime_ = clock_();
}

unsigned QVTagTimer::stopAll() {
    unsigned last = 0;
    while (!sections_.empty()) {
        last = sections_.back();
        if (last == 0xFFFFFFFF) break;  // a marker: leave the outer sections open
        stop();
    }
    return last;
}

int QVTagTimer::pushTag(unsigned tag) {
    sections_.push_back(tag);
    return static_cast<int>(sections_.size());
}
void QVTagTimer::popTag() {
    if (!sections_.empty()) sections_.pop_back();
}
int QVTagTimer::getCurrentTag() const {
    return sections_.empty() ? -1 : static_cast<int>(sections_.back());
}

void QVTagTimer::setLog(unsigned tag, double milliseconds) {
    if (tag < kTagCount) frames_[frame_][tag] += milliseconds;
}
double QVTagTimer::getLog(unsigned tag) const {
    return tag < kTagCount ? frames_[frame_][tag] : 0;
}

void QVTagTimer::calcLog() {
    for (unsigned tag = 0; tag < kTagCount; ++tag) {
        double sum = 0, largest = 0;
        for (const auto& frame : frames_) {
            sum += frame[tag];
            largest = std::max(largest, frame[tag]);
        }
        averages_[tag] = sum / kFrameCount;
        if (frame_ == kFrameCount - 1) maxima_[tag] = largest;
    }
}

void QVTagTimer::cleanup() {
    sections_.clear();
    frame_ = (frame_ + 1) % kFrameCount;
    frames_[frame_] = {};
    resumeTime_ = 0;
}

}  // namespace tamselBase::util
