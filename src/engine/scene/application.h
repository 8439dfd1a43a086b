// The interface through which the phone starts the game, sends it to the background and brings it back. The
// game creates one instance, which lives until the process ends. All functions are called on the GL thread.
#pragma once

namespace engine {

class Application {
public:
    virtual ~Application() = default;
    // The return value is ignored.
    virtual bool applicationDidFinishLaunching() = 0;
    virtual void applicationDidEnterBackground() = 0;
    virtual void applicationWillEnterForeground() = 0;

    static Application* shared();
    static void setShared(Application* application);
};

}  // namespace engine
