// Hands a text, such as the invitation to a room, to the LINE messenger. GL thread.
#pragma once

#include <string>
#include <string_view>

#include "framework/core/data/text_encodings.h"
#include "framework/media/bridge/phone_services.h"

namespace ZQSNS {

class LINEHelper {
public:
    LINEHelper() = delete;

    // False, and nothing opens, for an empty text.
    static bool sendLINEMessage(std::string_view text) {
        if (text.empty()) return false;
        execUrlScheme((kShareAddress + tamselBase::Data::QVURLEncode::encode(text)).c_str());
        return true;
    }

private:
    static constexpr const char* kShareAddress = "http://line.me/R/msg/text/?";
};

}  // namespace ZQSNS
