// What a player tells about its animation: the data that an animator attached to a frame, and the end of
// play.
#pragma once

#include <array>
#include <cstdint>

#include "framework/media/worker/listeners.h"

class SSPlayer;

struct SSUserData {
    std::uint32_t flags = 0;  // spritestudio::UserDataFlag: what is there; the rest is zero
    std::int32_t integer = 0;
    std::array<std::int32_t, 4> rectangle{};
    std::array<std::int32_t, 2> point{};
    const char* text = nullptr;  // within the animation's data, ends in NUL
    std::int32_t textLength = 0;
};

class SSUserDataEventArgs {
public:
    SSUserDataEventArgs(const SSUserData& data, int frame, const char* part)
        : data_(data), frame_(frame), part_(part) {}
    virtual ~SSUserDataEventArgs() = default;

    SSUserData* getUserData() { return &data_; }
    int getFrameNo() const { return frame_; }
    const char* getPartName() const { return part_; }
    // Who writes the player's m_playingFrame says so here: the player then goes on from there.
    bool isUpdatedPlaingFrame() const { return updatedPlayingFrame_; }
    void setUpdatedPlayingFrame(bool updated) { updatedPlayingFrame_ = updated; }

private:
    SSUserData data_;
    int frame_;
    const char* part_;
    bool updatedPlayingFrame_ = false;
};

class SSPlayEndEventArgs {
public:
    virtual ~SSPlayEndEventArgs() = default;
};

// Any event may remove, start, step or change players, this one included, and delegates. One that dies signs
// off.
class SSPlayerDelegate : public tamselApp::util::ListenerBase<SSPlayerDelegate> {
public:
    virtual ~SSPlayerDelegate() = default;
    virtual void onUserData(SSPlayer* player, SSUserDataEventArgs* args) {}
    virtual void onPlayEnd(SSPlayer* player, SSPlayEndEventArgs* args) {}
};
