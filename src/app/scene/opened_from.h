// Missions, gifts and friends are reached from home and from the menu, and their back button leads back
// there. Who opens one says so first; the scene derives from this.
//
//     OpenedFrom<FriendScene>::setPrevScene(FromBy::Home);
#pragma once

enum class FromBy { Home, Menu };

template <class Scene>
class OpenedFrom {
public:
    static void setPrevScene(FromBy origin) { s_from_by = origin; }
    static FromBy getPrevScene() { return s_from_by; }

private:
    static inline FromBy s_from_by = FromBy::Home;
};
