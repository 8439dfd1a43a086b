// One page at a time, turned by a swipe: decks, banners, advice. A pager owns a list whose items are the
// pages.
#pragma once

#include "framework/media/ui/line_list_views.h"

namespace tamselApp::ui {

class QXPager;

// Hears the events of the pages, too.
class QXPagerEventListener : public QXListViewEventListener, public util::ListenerBase<QXPagerEventListener> {
public:
    virtual void pageIndexChanged(QXPager* pager, unsigned oldIndex, unsigned newIndex) {}
};

class QXPager : public engine::Layer, public QXScrollEventListener, public QXListViewEventListener {
public:
    static constexpr float DEFAULT_NEXT_INDEX_LENGTH_PER = 0.3f;
    static constexpr int MAX_FRAME_COUNT_FROM_TOUCH_BEGAN = 300;

    // `loop`: the last page is followed by the first. A pager one point taller than the window takes no
    // swipes: its pages turn only through `setIndex`.
    virtual bool initialize(const engine::Size& size, bool loop);

    // A page; the current one stays in view.
    QXListViewItem* addItem(engine::Node* node);
    bool addItem(QXListViewItem* item);
    unsigned getIndex() const { return index; }
    // False when there is no such page.
    bool setIndex(unsigned page, bool animated);

    // Length of a swipe that turns the page, as a fraction of the width; a tenth of it is enough for a quick
    // flick.
    float getNextIndexLengthPer() const { return nextIndexLengthPer; }
    void setNextIndexLengthPer(float fraction) { nextIndexLengthPer = fraction; }
    // Whether swipes turn pages.
    bool doFlickPaging() const { return flickPaging; }
    void setDoFlickPaging(bool turns) { flickPaging = turns; }

    void registerEventListener(QXPagerEventListener* listener) { listeners.add(listener); }
    void unregisterEventListener(QXPagerEventListener* listener) { listeners.remove(listener); }
    QXListView* getListView() const { return listView.get(); }

    // The list's events go on to the pager's listeners.
    void listViewDidScroll(QXListView* list, QXScrollView* view) override;
    void itemTouchBegan(QXListView* list, QXListViewEventArgs* args) override;
    void itemTouchCancelled(QXListView* list, QXListViewEventArgs* args) override;
    void itemTouchEnded(QXListView* list, QXListViewEventArgs* args) override;
    void itemTouchSelected(QXListView* list, QXListViewEventArgs* args) override;
    void itemLongTouched(QXListView* list, QXListViewEventArgs* args) override;
    bool itemTouchWillMove(QXListView* list, QXListViewEventArgs* args) override;
    void itemTouchMoved(QXListView* list, QXListViewEventArgs* args) override;

    bool scrollViewTouchWillMove(engine::Touch*, engine::Event*) override { return !m_special; }
    void scrollViewTouchBegan(engine::Touch* touch, engine::Event* event) override;
    void scrollViewTouchMoved(engine::Touch*, engine::Event*) override {}
    void scrollViewTouchCancelled(engine::Touch* touch, engine::Event* event) override;
    void scrollViewTouchForceCancelled() override { scrollViewTouchCancelled(nullptr, nullptr); }
    void update(float seconds) override;

protected:
    virtual QXListView* createListView(const engine::Size& size, bool loop) { return nullptr; }
    const engine::Point& getTouchBeganPoint() const { return touchBeganPoint; }
    // The finger lifted `distance` points further along the pages than it came down: turns the page or goes
    // back to it.
    void finishSwipe(float distance);

private:
    int countPages() const;

    engine::Ref<QXListView> listView;  // a child
    engine::Point touchBeganPoint;
    int frameCount = 0;  // since the touch began
    unsigned index = 0;
    float nextIndexLengthPer = DEFAULT_NEXT_INDEX_LENGTH_PER;
    bool loop = false, flickPaging = true;
    bool m_special = false;  // takes no swipes
    util::Listeners<QXPagerEventListener> listeners;
};

class QXHorizontalPager : public QXPager {
public:
    static QXHorizontalPager* create(const engine::Size& size, bool loop = false);
    void scrollViewTouchEnded(engine::Touch* touch, engine::Event* event) override;

protected:
    QXListView* createListView(const engine::Size& size, bool loop) override {
        return QXHorizontalListView::create(size, loop);
    }
};

}  // namespace tamselApp::ui
