// The second between the boot and the title: the night view goes dark, and the phone may ask for the
// permission to tell its position.
#pragma once

#include "app/location/fetch_location_delegate.h"
#include "app/scene/zq_base_scene.h"

class GpsStandbyScene : public ZQBaseScene<GpsStandbyScene>,
                        public LocationFetch::Listener,
                        public FetchLocationDelegate<GpsStandbyScene> {
public:
    // The boot's wish that the title let the player through.
    static inline bool sSkipFlag2 = false;

    void initScene() override;
    void update(float seconds) override;
    // The phone's question may be what has covered the game: it all begins again.
    void callBackForApplicationDidEnterBackground() override { enterState(State::kRestartWait); }
    void recieveGeoLocationEvent(LocationFetch::Event, Location*, Location*) override {}

private:
    enum class State { kRestartWait, kStandby, kStandbyWait, kNextScene };

    void enterState(State state);
    void wait(float seconds, State then);
    void gpsStandby();
    void nextScene();

    State mStandbyState = State::kStandby;
    float mElapsed = 0;
};
