// Factory functions for the list that most screens use, as the game's QVListView or the framework's
// QXVerticalListView. Also a base class for layers that consist of such a list.
#pragma once

#include "app/views/list_view.h"
#include "framework/media/ui/line_list_views.h"

// Creates lists that fill the space between the header and the footer.
class VantoLayerFactory {
public:
    static VantoLayerFactory* getInstance();
    static QVListView* createQVListView();
    static tamselApp::ui::QXVerticalListView* createQXVerticalListView();
};

class BaseListViewLayer : public engine::Layer {
protected:
    // These functions create and retain a list. The derived class has to fill the list and add it to the
    // layer.
    QVListView* setDefaultQVListView();
    tamselApp::ui::QXVerticalListView* setDefaultQXListView();

    engine::Ref<QVListView> qvList_;
    engine::Ref<tamselApp::ui::QXVerticalListView> qxList_;
};
