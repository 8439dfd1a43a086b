// The phone's game service: sign-in and achievements. What the phone reports is kept here, so that a scene
// may ask for the state in every frame.
#pragma once

namespace tamselBase {

class PlayGameService {
public:
    class QVPlayGameServiceListener {
    public:
        virtual ~QVPlayGameServiceListener() = default;
        // 0 signed in, 2 given up by the player, 1 failed. On the thread on which the phone reports.
        virtual void signInResult(int result) = 0;
    };

    // One; null is none.
    static void registerListener(QVPlayGameServiceListener* listener);

    static void StartSignIn();
    static void StartSignOut();
    static void UnlockAchievement(const char* id);
    static void ShowAchievement();

    static int IsSignedIn();
    static int IsInProgress();
};

}  // namespace tamselBase
