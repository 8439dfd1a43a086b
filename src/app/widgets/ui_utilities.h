// Small things that the screens share: places and colours, counting and checking what players type, numbers
// as text. Texts are UTF-8; a character is one code point, so a Thai mark counts as one.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/nodes/sprite.h"

class ZQNodeUIUtil {
public:
    static engine::Point GetWinCenterPoint();
    static void setPositionToWindowCenter(engine::Node* node) { node->setPosition(GetWinCenterPoint()); }
    static engine::Rect getWebviewSize(float x, float y, float width, float height) {
        return {x, y, width, height};
    }
    // What `from` must be scaled by to become `to`, and what it then is. False without `ratio`.
    static bool getResizedRatio(const engine::Size& from, const engine::Size& to, engine::Size* ratio,
                                engine::Size* resized = nullptr);

    // "FF8000" or "#ff8000"; anything else is black.
    static engine::Color createColorWithCode(std::string_view code);
    // Lenient: skips one character, and reads of each pair what is hexadecimal.
    static engine::Color convertColorCodeToColor3B(std::string_view code);
};

class ZQUtility {
public:
    // ---- Characters. In a walk, each byte that begins none counts as one.
    static constexpr int kNoLeadByte = -2, kTruncated = -3;
    // The bytes of the first character, or one of the two codes.
    static int getUtf8CharByte(std::string_view text);
    static int getUtf8StringSize(std::string_view text);
    // The bytes of `count` characters from that index on, or of as many as there are. `walked`, if given,
    // gets the index behind the last of them.
    static int getUtf8StringByteSize(int* walked, std::string_view text, int startIndex, int count);
    // Where that character begins; -1 when the text has none of that index.
    static int getUtf8StringByteIndex(std::string_view text, int index);
    // At most that many bytes, and only whole characters.
    static std::string cutToBytes(std::string_view text, std::size_t maxBytes);

    // ---- What players type
    // Digits only, and at least one.
    static bool validateString0_9(std::string_view text);
    // True when it is NOT blank: it holds more than spaces and ideographic spaces.
    static bool validateEmptyString(std::string_view text);

    // Characters as their UTF-8 bytes, packed big-endian.
    struct Emoji {
        enum Kind { kSingle = 1, kPair = 2 } kind;
        std::uint32_t first, second;

        static std::uint32_t pack(std::string_view character);
    };
    // Of the emoji below U+10000; null when the character begins none.
    static const Emoji* findEmoji(std::uint32_t packedCharacter);

    // The largest size, from `startSize` down, at which the text fits that width in one line; at least 1.
    static int calcFontSizeByStringWidth(int startSize, const std::string& font, const std::string& text,
                                         float width);
    static void stretchSpriteTexture(engine::Sprite* sprite, float width, float height);

    // Whether the phone's clock has been changed by more than three minutes since the boot, when the server
    // told its time.
    static bool isJetLaggedDevice(std::int64_t serverTime);
};

class ZQPrimitiveUtil {
public:
    // With grouping: "-1,234,567".
    static std::string numberToString(int value, bool grouping);
};

class UnitUtil {
public:
    // For the elements 1 to 5; "" for 0, which is none, and null for any other number.
    static const char* getUnitDetailElementImageName(int kind);
};
