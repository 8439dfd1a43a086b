// Tips to read while something loads: a picture and a text, and the next ones every nine seconds.
#pragma once

#include <string>
#include <vector>

#include "app/widgets/screen.h"
#include "app/widgets/zqss_player.h"
#include "engine/scene/layer.h"

class TipsLayer : public engine::Layer, public ZQSSPlayerDelegate {
public:
    struct TipsData {
        int id = 0;
        std::string title, text;
    };

    static TipsLayer* create();
    // Whether the tips are shuffled when they are read.
    bool getTextRandom() const { return textRandom_; }
    void setTextRandom(bool random) { textRandom_ = random; }

    // Goes on to the next tip and shows its text.
    void showTips();
    // The frame and the picture, and from now on the changes.
    void initView();

    // Goes on to the next tip without showing it. Null when the file holds none.
    const TipsData* getTipsText();
    int getDisplayTipsIndex() const { return index_; }
    void setDisplayTipsIndex(int index) { index_ = index; }

    void onPlayEnd(SSPlayer* player, SSPlayEndEventArgs* args) override;
    // These animations give no commands.
    void onUserData(SSPlayer*, SSUserDataEventArgs*) override {}

protected:
    static constexpr screen::LabelStyle kTextStyle{.box = {210, 70},
                                                   .align = engine::TextAlignment::Left,
                                                   .verticalAlign = engine::VerticalTextAlignment::Center};

    // Of the tip so many steps from the one that shows.
    std::string pictureOfTip(int steps) const;

private:
    void loadTipsData();
    void animationWait();
    void updateTips(float) { animationJump(); }
    void animationJump();
    void play(const char* file, const SSPlayer::Replacements& pictures, int loops);

    std::vector<TipsData> tips_;
    int index_ = 0;
    bool textRandom_ = true;
    ZQLabelTTF* label_ = nullptr;      // its child
    ZQSSPlayer* animation_ = nullptr;  // its child: the waiting one or the jump
};
