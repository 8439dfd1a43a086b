// The scenery of the quest menu, which moves with the pages: the landscape behind the buttons, and the
// character Vudaz in front of them.
#pragma once

#include "app/widgets/zqss_player.h"
#include "engine/scene/layer.h"

class QuestSelectScenery : public engine::Layer {
public:
    enum PLAY_STATE { kNone, kPageIn, kPageOut, kSlideLeft, kSlideRight, kScaleOut };

protected:
    // Starts the animation of a state. Returns null if the animation is already playing or missing. `side` is
    // "back" or "front".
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
    // `callback` is notified when the animation ends. It replaces the previous callback and may be null.
    void play(PLAY_STATE state, ScaleOutCallback* callback);
    void onPlayEnd(SSPlayer* player, SSPlayEndEventArgs* args) override;

private:
    void playPageInOutSE(float);

    ScaleOutCallback* callback_ = nullptr;
};
