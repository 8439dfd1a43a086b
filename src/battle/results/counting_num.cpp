#include "battle/results/counting_num.h"

#include "battle/results/result_parts.h"

using namespace engine;

namespace BattleResultParts {
namespace {

constexpr double kFrames = 80;
constexpr float kNominalSize = 20;

Point anchorPointOf(CountingNum::Anchor anchor) {
    using enum CountingNum::Anchor;
    return anchor == Left ? screen::kLeft : anchor == Right ? screen::kRight : screen::kMiddle;
}

}  // namespace

CountingNum* CountingNum::create(const std::vector<CreateParam>& segments, bool plus) {
    return createWith<CountingNum>([&](CountingNum& count) {
        if (segments.empty()) return false;
        count.mSegments = segments;
        count.mHasPlus = plus;
        count.mValue = segments.front().from;
        for (const CreateParam& segment : segments)
            count.mStep += (static_cast<double>(segment.to) - segment.from) / kFrames;
        count.mLabel = addNumber(&count, "", kWhite, {.anchor = anchorPointOf(segments.front().anchor)});
        count.show(count.mValue);
        return true;
    });
}

void CountingNum::setFontSize(float size) {
    mLabel->setScale(size / kNominalSize);
}

void CountingNum::start() {
    if (!hasFinished()) schedule(&CountingNum::counting);
}

void CountingNum::counting(float) {
    show(mValue);
    mValue += mStep;
    const CreateParam& segment = mSegments[mIndex];
    if (segment.from == segment.to || (segment.from < segment.to ? mValue > segment.to : mValue < segment.to))
        countFinish();
}

void CountingNum::countFinish() {
    if (++mIndex == mSegments.size() || mSegments[mIndex].from == mSegments[mIndex].to) return fourceFinish();
    mValue = mSegments[mIndex].from;
}

void CountingNum::fourceFinish() {
    unschedule(&CountingNum::counting);
    mIndex = mSegments.size();
    show(mSegments.back().to);
}

void CountingNum::show(double value) {
    const int whole = static_cast<int>(value);
    mLabel->setString(((mHasPlus && whole > 0 ? "+" : "") + std::to_string(whole)).c_str());
}

}  // namespace BattleResultParts
