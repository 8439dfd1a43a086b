// What moves with the pages of the quest menu: the landscape behind the buttons, and Vudaz in front of them.
#pragma once

#include "app/widgets/zqss_player.h"
#include "engine/scene/layer.h"

class QuestSelectScenery : public engine::Layer {
public:
    enum PLAY_STATE { kNone, kPageIn, kPageOut, kSlideLeft, kSlideRight, kScaleOut };

protected:
    // Null when that state plays already. `side` is "back" or "front".
    ZQSSPlayer* start(PLAY_STATE state, const char* side, const SSPlayer::Replacements& replacements = {});

private:
    PLAY_STATE state_ = kNone;
};

class QuestSelectBG : public QuestSelectScenery {
public:
    static QuestSelectBG* create();
    void play(PLAY_STATE state);
};

class QuestSelectVudaz : public QuestSelectScenery, public SSPlayerDelegate {
public:
    class ScaleOutCallback {
    public:
        virtual ~ScaleOutCallback() = default;
        virtual void vudazScaleOutFinish() = 0;
    };

    static QuestSelectVudaz* create();
    // The last callback given hears of the animation's end; it may be null.
    void play(PLAY_STATE state, ScaleOutCallback* callback);
    void onPlayEnd(SSPlayer* player, SSPlayEndEventArgs* args) override;

private:
    void playPageInOutSE(float);

    ScaleOutCallback* callback_ = nullptr;
};
