// One entry of a list: a node and its place, and what the list tells it.
#pragma once

#include "engine/scene/node.h"
#include "engine/scene/touch.h"

namespace tamselApp::ui {

class QXListView;
class QXListViewItem;

struct QXListViewItemEventArgs {
    virtual ~QXListViewItemEventArgs() = default;
    engine::Touch* touch = nullptr;  // both null for a long touch and for a touch that was dropped
    engine::Event* event = nullptr;
};

class QXListViewItemEventListener {
public:
    virtual ~QXListViewItemEventListener() = default;
    virtual void itemTouchBegan(QXListView* list, QXListViewItemEventArgs* args) {}
    // False keeps the list from scrolling for this step of the finger.
    virtual bool itemTouchWillMove(QXListView* list, QXListViewItemEventArgs* args) { return true; }
    virtual void itemTouchMoved(QXListView* list, QXListViewItemEventArgs* args) {}
    virtual void itemTouchCancelled(QXListView* list, QXListViewItemEventArgs* args) {}
    virtual void itemTouchEnded(QXListView* list, QXListViewItemEventArgs* args) {}
    virtual void itemTouchSelected(QXListView* list, QXListViewItemEventArgs* args) {}
    virtual void itemLongTouched(QXListView* list, QXListViewItemEventArgs* args) {}
    // The node left the scene graph because it is far from the view, or came back.
    virtual void itemRemoved(QXListView* list) {}
    virtual void itemAdded(QXListView* list) {}
};

class QXListViewItem : public QXListViewItemEventListener {
public:
    explicit QXListViewItem(engine::Node* node = nullptr) : node_(node) {}
    ~QXListViewItem() override;
    QXListViewItem(const QXListViewItem&) = delete;
    QXListViewItem& operator=(const QXListViewItem&) = delete;

    engine::Node* getNode() const { return node_.get(); }
    void setNode(engine::Node* node) { node_ = node; }
    unsigned getIndex() const { return index_; }
    void setIndex(unsigned index) { index_ = index; }
    // In the space of the list's item container; empty without a node.
    virtual engine::Rect getBoundingBox() const { return node_ ? node_->getBoundingBox() : engine::Rect(); }

private:
    engine::Ref<engine::Node> node_;
    unsigned index_ = 0;
};

}  // namespace tamselApp::ui
