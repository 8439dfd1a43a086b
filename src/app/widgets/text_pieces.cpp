#include "app/widgets/text_pieces.h"

#include <algorithm>

#include "app/widgets/label.h"
#include "app/widgets/ui_utilities.h"
#include "engine/text/text_layout.h"
#include "framework/media/bridge/text_draw_size.h"

std::optional<std::vector<std::string>> cutIntoPieces(std::string text, float fontSize) {
    constexpr float kWidth = 600;
    std::vector<std::string> pieces;
    while (!text.empty()) {
        engine::Size drawn;
        unsigned fits = 0;
        if (!tamselApp::util::QXFontUtil::getDrawSize(drawn, fits, text.c_str(), kGameFont, fontSize, kWidth))
            return std::nullopt;
        const int characters = engine::extendToWholeCharacter(text, static_cast<int>(fits) + 1);
        const int bytes = std::max(1, ZQUtility::getUtf8StringByteSize(nullptr, text, 0, characters));
        pieces.push_back(text.substr(0, bytes));
        text.erase(0, bytes);
    }
    return pieces;
}
