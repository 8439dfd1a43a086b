#include "scenes/quest/lists/countdown_label.h"

#include <utility>

#include "framework/core/util/time_helper.h"

using tamselBase::util::QVTimeHelper;

CountdownLabel* CountdownLabel::create(float fontSize, std::function<std::string()> text) {
    return engine::createWith<CountdownLabel>([&](CountdownLabel& countdown) {
        if (!countdown.init()) return false;
        countdown.label_ = screen::addLabel(&countdown, text(), {.size = fontSize, .stroke = engine::kBlack},
                                            {.anchor = screen::kRight});
        countdown.text_ = std::move(text);
        countdown.scheduleUpdate();
        return true;
    });
}

void CountdownLabel::update(float) {
    const long now = QVTimeHelper::time();
    if (std::exchange(shownTime_, now) == now) return;
    if (const std::string text = text_(); text != label_->getString()) label_->setString(text);
}
