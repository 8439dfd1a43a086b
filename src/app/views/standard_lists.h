// The lists as most screens want them, of the game's kind and of the framework's, and the base of layers that
// are one such list.
#pragma once

#include "app/views/list_view.h"
#include "framework/media/ui/line_list_views.h"

// Both fill the space between header and footer.
class VantoLayerFactory {
public:
    static VantoLayerFactory* getInstance();
    static QVListView* createQVListView();
    static tamselApp::ui::QXVerticalListView* createQXVerticalListView();
};

class BaseListViewLayer : public engine::Layer {
protected:
    // Each makes and keeps its list; the layer fills it and adds it.
    QVListView* setDefaultQVListView();
    tamselApp::ui::QXVerticalListView* setDefaultQXListView();

    engine::Ref<QVListView> qvList_;
    engine::Ref<tamselApp::ui::QXVerticalListView> qxList_;
};
