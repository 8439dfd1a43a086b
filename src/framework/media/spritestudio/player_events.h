// The events of an animation player: the user data of a frame, and the end of the animation.
#pragma once

#include <array>
#include <cstdint>

#include "framework/media/worker/listeners.h"

class SSPlayer;

struct SSUserData {
    std::uint32_t flags = 0;  // which fields are set (spritestudio::UserDataFlag); the others are zero
    std::int32_t integer = 0;
    std::array<std::int32_t, 4> rectangle{};
    std::array<std::int32_t, 2> point{};
    const char* text = nullptr;  // points into the animation's data; NUL-terminated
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
    // Set this if an event handler has changed the player's `m_playingFrame`, so that playback continues at
    // the new position.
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

// Event handlers may change or remove any player, even the sender, and may add and remove delegates. A
// delegate is removed automatically when it is destroyed.
class SSPlayerDelegate : public tamselApp::util::ListenerBase<SSPlayerDelegate> {
public:
    virtual ~SSPlayerDelegate() = default;
    virtual void onUserData(SSPlayer* player, SSUserDataEventArgs* args) {}
    virtual void onPlayEnd(SSPlayer* player, SSPlayEndEventArgs* args) {}
};
