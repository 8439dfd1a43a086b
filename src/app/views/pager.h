// A list that shows one page at a time: a drag of more than a third of its size turns the page, a shorter one
// springs back. All pages have the size of the first.
// Offered by the library; this game does not call it.
#pragma once

#include "app/views/list_view.h"

class QVPager;

class QVPagerEventListener : public QVListViewEventListener {
public:
    virtual void pageIndexChanged(QVPager* pager, int oldIndex, int newIndex) = 0;
};

class QVPager : public QVListView {
public:
    // Horizontal until told otherwise.
    static QVPager* create(const engine::Point& topLeft, const engine::Size& size);

    // The first page follows the last. Set before the build, which clears it for fewer than three pages.
    bool mIsLoop = false;
    // They hear the events of the items too.
    void registerPagerEventHandler(QVPagerEventListener* listener) { registerEventHandler(listener); }

    // A loop goes the shorter way. False during a drag and without pages.
    bool setPageIndex(int index, bool animated);
    // The page of an index that has counted on beyond an end of the loop.
    int getRegulatedPageIndex(int index) const;
    bool isSliding() override { return false; }

    void scrollViewTouchBegan(engine::Touch* touch, engine::Event* event) override;
    void scrollViewTouchMoved(engine::Touch* touch, engine::Event* event) override;
    void scrollViewTouchCancelled(engine::Touch* touch, engine::Event* event) override;
    void scrollViewTouchEnded(engine::Touch* touch, engine::Event* event) override;
    void update(float seconds) override;

protected:
    void buildItem() override;
    // Lays the pages out on both sides of that offset.
    void relocateForLoop(float offsetX);
    void raiseIndexChangedEvent(int oldIndex, int newIndex);

private:
    int countPages() const { return static_cast<int>(cellOrigins_.size()); }
    float getPageStep() const;
    void showCurrentPage(bool animated);

    int mPageIndex = 0;  // counts on beyond both ends of a loop
    bool mIsTouchIgnored = false, mIsDragging = false;
    std::optional<float> mLastRelocateOffset;
};
