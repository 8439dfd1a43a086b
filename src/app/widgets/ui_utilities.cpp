#include "app/widgets/ui_utilities.h"

#include <algorithm>
#include <array>
#include <bit>
#include <charconv>

#include "app/widgets/screen.h"
#include "framework/core/util/time_helper.h"
#include "framework/media/bridge/text_draw_size.h"

using namespace engine;

namespace {

// Parses red, green and blue from two hexadecimal digits each. Parsing of a pair stops at its first invalid
// digit.
Color colorOfPairs(std::string_view digits) {
    const auto pair = [&](std::size_t start) {
        const std::string_view piece = digits.substr(std::min(start, digits.size()), 2);
        std::uint8_t value = 0;
        std::from_chars(piece.data(), piece.data() + piece.size(), value, 16);
        return value;
    };
    return {pair(0), pair(2), pair(4)};
}

// Removes up to `count` characters from the front, and returns how many were removed.
int skipCharacters(std::string_view& text, int count) {
    int skipped = 0;
    for (; skipped < count && !text.empty(); ++skipped)
        text.remove_prefix(static_cast<std::size_t>(std::max(ZQUtility::getUtf8CharByte(text), 1)));
    return skipped;
}

}  // namespace

// ---- Positions and colours

Point ZQNodeUIUtil::GetWinCenterPoint() {
    return screen::centre();
}

bool ZQNodeUIUtil::getResizedRatio(const Size& from, const Size& to, Size* ratio, Size* resized) {
    if (!ratio) return false;
    *ratio = {to.width / from.width, to.height / from.height};
    if (resized) *resized = {from.width * ratio->width, from.height * ratio->height};
    return true;
}

Color ZQNodeUIUtil::createColorWithCode(std::string_view code) {
    if (code.starts_with('#')) code.remove_prefix(1);
    const bool valid = code.size() == 6 && code.find_first_not_of("0123456789ABCDEFabcdef") == code.npos;
    return valid ? colorOfPairs(code) : kBlack;
}

Color ZQNodeUIUtil::convertColorCodeToColor3B(std::string_view code) {
    return code.empty() ? kBlack : colorOfPairs(code.substr(1));
}

// ---- Characters

int ZQUtility::getUtf8CharByte(std::string_view text) {
    constexpr std::size_t kMaxCharacterLength = 5;
    const auto leadingOnes = [](char byte) { return std::countl_one(static_cast<unsigned char>(byte)); };
    const auto length = static_cast<std::size_t>(text.empty() ? 0 : leadingOnes(text.front()));
    if (length == 0 || length > kMaxCharacterLength) return 1;
    if (length == 1) return kNoLeadByte;
    const bool whole =
        text.size() >= length &&
        std::ranges::all_of(text.substr(1, length - 1), [&](char byte) { return leadingOnes(byte) == 1; });
    return whole ? static_cast<int>(length) : kTruncated;
}

int ZQUtility::getUtf8StringSize(std::string_view text) {
    return skipCharacters(text, static_cast<int>(text.size()));
}

int ZQUtility::getUtf8StringByteSize(int* walked, std::string_view text, int startIndex, int count) {
    const int before = count > 0 ? skipCharacters(text, startIndex) : 0;
    const std::size_t rest = text.size();
    const int counted = skipCharacters(text, count);
    if (walked) *walked = before + counted;
    return static_cast<int>(rest - text.size());
}

int ZQUtility::getUtf8StringByteIndex(std::string_view text, int index) {
    const std::size_t size = text.size();
    skipCharacters(text, index);
    return index < 0 || text.empty() ? -1 : static_cast<int>(size - text.size());
}

std::string ZQUtility::cutToBytes(std::string_view text, std::size_t maxBytes) {
    while (maxBytes > 0 && maxBytes < text.size() && getUtf8CharByte(text.substr(maxBytes)) == kNoLeadByte)
        --maxBytes;
    return std::string(text.substr(0, maxBytes));
}

// ---- What players type

bool ZQUtility::validateString0_9(std::string_view text) {
    return !text.empty() && text.find_first_not_of("0123456789") == text.npos;
}

bool ZQUtility::validateEmptyString(std::string_view text) {
    while (text.starts_with(' ') || text.starts_with("\u3000")) skipCharacters(text, 1);
    return !text.empty();
}

// ---- Fitting

int ZQUtility::calcFontSizeByStringWidth(int startSize, const std::string& font, const std::string& text,
                                         float width) {
    constexpr int kMinMeasuredSize = 2;
    const auto characters = static_cast<unsigned>(getUtf8StringSize(text));
    const auto fits = [&](int size) {
        Size drawn;
        unsigned fitting = 0;
        return tamselApp::util::QXFontUtil::getDrawSize(drawn, fitting, text.c_str(), font.c_str(),
                                                        static_cast<float>(size), width) &&
               fitting == characters;
    };
    int size = startSize;
    while (size >= kMinMeasuredSize && !fits(size)) --size;
    return size;
}

void ZQUtility::stretchSpriteTexture(Sprite* sprite, float width, float height) {
    sprite->setScale(width / sprite->getContentSize().width, height / sprite->getContentSize().height);
    sprite->setContentSize({width, height});
}

bool ZQUtility::isJetLaggedDevice(std::int64_t serverTime) {
    constexpr std::int64_t kTolerance = 180;  // seconds
    const std::int64_t now = tamselBase::util::QVTimeHelper::time();
    return serverTime < now - kTolerance || serverTime > now + kTolerance;
}

std::string ZQPrimitiveUtil::numberToString(int value, bool grouping) {
    constexpr std::size_t kGroup = 3;
    std::string text = std::to_string(value);
    const std::size_t sign = value < 0 ? 1 : 0;
    for (std::size_t end = text.size(); grouping && end > sign + kGroup;) text.insert(end -= kGroup, ",");
    return text;
}

const char* UnitUtil::getUnitDetailElementImageName(int kind) {
    static constexpr std::array kNames{"",
                                       "unit_icon_attribute_red.png",
                                       "unit_icon_attribute_blue.png",
                                       "unit_icon_attribute_green.png",
                                       "unit_icon_attribute_yellow.png",
                                       "unit_icon_attribute_purple.png"};
    return kind >= 0 && kind < std::ssize(kNames) ? kNames[static_cast<std::size_t>(kind)] : nullptr;
}
