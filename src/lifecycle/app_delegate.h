// Handles the application's lifecycle events (launch, background, foreground) on the GL thread.
#pragma once

#include "engine/scene/application.h"

class AppDelegate : public engine::Application {
public:
    bool applicationDidFinishLaunching() override;
    void applicationDidEnterBackground() override;
    void applicationWillEnterForeground() override;
};
