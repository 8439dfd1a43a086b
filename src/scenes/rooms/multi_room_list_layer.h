// The rooms that a search has found, as one scrolling column of rows that are pressed like buttons. It is
// filled once; a new search makes a new scene.
#pragma once

#include <functional>

#include "app/views/list_view.h"
#include "app/views/scroll_bar.h"
#include "app/widgets/exclusive_taps.h"
#include "scenes/rooms/room_data.h"

class MultiRoomListLayer : public engine::Layer, QVListViewEventListener, ZQScrollEventDelegate {
public:
    using Chosen = std::function<void(const RoomData&)>;

    static MultiRoomListLayer* create(Chosen chosen);
    void showMenuLine(JSON::Value reply);
    // To be called after another scene's list: of all bars only the newest shows.
    void resetScrollViewBar();

private:
    void showScrollView();
    void itemTouchSelected(const QVListView* list, QVListViewEventArgs* args) override;
    void pushedButton(engine::Object* sender);

    Chosen onChosen;
    std::vector<RoomData> rooms;     // that have a row, by its tag
    QVListView* listView = nullptr;  // a child
    MenuItemExclusiveController taps;
};
