// Base class for scenes that can be opened from the home screen or from the menu. Their back button returns
// to wherever the player came from. Set the origin before you open such a scene.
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
