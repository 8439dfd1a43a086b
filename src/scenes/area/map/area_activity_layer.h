// The drawer below the map with what has happened in the player's mesh. Closed, it shows its tab and a ticker
// with one line after the other; tapped or dragged up, the whole list.
#pragma once

#include <vector>

#include "client/data/area_records.h"
#include "engine/scene/layer.h"

class AreaActivityLayerEventListener {
public:
    virtual ~AreaActivityLayerEventListener() = default;
    virtual void activityOpend() = 0;
    virtual void activityClosed() = 0;
};

class AreaActivityLayer : public engine::Layer {
public:
    // The listener must outlast it.
    static AreaActivityLayer* create(AreaActivityLayerEventListener* listener);

    // In the place of what it showed; the ticker begins anew.
    void showActivity(const std::vector<Activity>& activities);
    // Each frame: when a line has run out, the next of the stored activities follows.
    void updateActivityMarquee();
    // For what the player has not seen yet.
    void visibleBadge();
    void invisibleBadge();
    bool isOpen() const { return mIsOpen; }

    void visit() override;
    bool touchBegan(engine::Touch* touch, engine::Event* event) override;
    void touchMoved(engine::Touch* touch, engine::Event* event) override;
    void touchEnded(engine::Touch* touch, engine::Event* event) override;
    void touchCancelled(engine::Touch* touch, engine::Event* event) override;
    void keyBackClicked() override;

    // Until then it can't be opened.
    bool mIsEnabled = false;

private:
    void build();
    void setActivityMarquee(const Activity& activity);
    void nextMarquee();
    void openActivityList();
    void closeActivityList();
    void toggleActivityList();
    void slide(bool open);

    AreaActivityLayerEventListener* mListener = nullptr;
    engine::Node* mListView = nullptr;  // a descendant, once there are activities to show
    engine::Point mTouchStartPoint;
    float mSmoothedY =
        0;  // what the finger drags behind it: a tremble, or a small hook back, doesn't reach it
    bool mIsDragging = false, mIsOpen = false;
    std::size_t mMarqueeIndex = 0;
};
