// The deck at home: its units float on an ellipse that a finger turns. The one in front has its panel, and
// glows in its element while the circle rests.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "app/views/circle_list_view.h"
#include "client/data/unit_records.h"

class MypageUnitLayer;

class MypageCircleViewEventListener {
public:
    virtual ~MypageCircleViewEventListener() = default;
    // A tap anywhere on the circle.
    virtual void unitSelected() = 0;
};

class MypageCircleViewLayer : public engine::Layer, public QVCircleListViewEventListener {
public:
    // By their places in the deck; an empty place is null. Null for a deck without units. The listener is not
    // owned.
    static MypageCircleViewLayer* create(std::span<const UserCardInfo* const> deck,
                                         MypageCircleViewEventListener* listener);

    void reorderdZOrder(QVCircleListView* view, const std::vector<engine::Node*>& items) override;
    void topItemIndexChanged(QVCircleListView*, unsigned, unsigned newIndex) override { index_ = newIndex; }
    void circleViewTouchSelected(QVCircleListView*, QVCircleListViewEventArgs*) override;
    void circleViewRotateStop(QVCircleListView*) override;

private:
    struct Member {
        UserCardInfo unit;
        int place;  // in the deck
    };

    void initView();
    // Of that member, or none.
    void showPanel(std::optional<int> index);
    void showEffect();
    void hideEffect();

    std::vector<Member> members_;
    unsigned index_ = 0;                // of the member that the circle has turned to
    MypageUnitLayer* panel_ = nullptr;  // its child
    std::optional<int> panelIndex_;
    bool glows_ = false;
    MypageCircleViewEventListener* listener_ = nullptr;
};
