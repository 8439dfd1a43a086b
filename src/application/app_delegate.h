// The game as the engine sees it: its start, and its going to the background and coming back. GL thread.
#pragma once

#include "engine/scene/application.h"

class AppDelegate : public engine::Application {
public:
    bool applicationDidFinishLaunching() override;
    void applicationDidEnterBackground() override;
    void applicationWillEnterForeground() override;
};
