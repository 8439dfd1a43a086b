#include "framework/core/util/tag_timer.h"

#include <algorithm>

#include "framework/core/util/time_helper.h"

namespace tamselBase::util {

QVTagTimer* QVTagTimer::globalInstance() {
    static QVTagTimer timer;
    return &timer;
}

QVTagTimer::QVTagTimer() : QVTagTimer(QVTimeHelper::getMilliTimeAsDouble) {}

void QVTagTimer::settle(double now) {
    if (!m_sections.empty()) setLog(m_sections.back(), now - m_resumed);
}

void QVTagTimer::start(unsigned tag) {
    settle(m_clock());
    m_sections.push_back(tag);
    m_resumed = m_clock();
}

void QVTagTimer::stop() {
    settle(m_clock());
    popTag();
    m_resumed = m_clock();
}

unsigned QVTagTimer::stopAll() {
    unsigned last = 0;
    while (!m_sections.empty()) {
        last = m_sections.back();
        if (last == 0xFFFFFFFF) break;  // a mark that keeps what is below it open
        stop();
    }
    return last;
}

int QVTagTimer::pushTag(unsigned tag) {
    m_sections.push_back(tag);
    return static_cast<int>(m_sections.size());
}
void QVTagTimer::popTag() {
    if (!m_sections.empty()) m_sections.pop_back();
}
int QVTagTimer::getCurrentTag() const {
    return m_sections.empty() ? -1 : static_cast<int>(m_sections.back());
}

void QVTagTimer::setLog(unsigned tag, double milliseconds) {
    if (tag < tagCount) m_frames[m_frame][tag] += milliseconds;
}
double QVTagTimer::getLog(unsigned tag) const {
    return tag < tagCount ? m_frames[m_frame][tag] : 0;
}

void QVTagTimer::calcLog() {
    for (unsigned tag = 0; tag < tagCount; ++tag) {
        double sum = 0, largest = 0;
        for (const auto& frame : m_frames) {
            sum += frame[tag];
            largest = std::max(largest, frame[tag]);
        }
        m_averages[tag] = sum / frameCount;
        if (m_frame == frameCount - 1) m_maxima[tag] = largest;
    }
}

void QVTagTimer::cleanup() {
    m_sections.clear();
    m_frame = (m_frame + 1) % frameCount;
    m_frames[m_frame] = {};
    m_resumed = 0;
}

}  // namespace tamselBase::util
