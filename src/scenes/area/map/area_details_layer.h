// The box beside a touched mesh: how the player and his guild rank there, and the ways to both rankings. Any
// touch beside its buttons closes it, and goes on to the map.
#pragma once

#include "client/data/area_records.h"
#include "engine/scene/layer.h"

class AreaDetailsLayerEventListener {
public:
    virtual ~AreaDetailsLayerEventListener() = default;
    virtual void closeDetail() = 0;
    virtual void onAreaRankButton() = 0;
    virtual void onHarvokRankButton() = 0;
};

class AreaDetailsLayer : public engine::Layer {
public:
    // The listener must outlast it.
    static AreaDetailsLayer* create(AreaDetailsLayerEventListener* listener);
    void setAreaData(const AreaMesh& mesh) { mesh_ = mesh; }
    // Once it stands on the mesh: the box keeps clear of that, and on the map.
    void buildPopup();

    bool touchBegan(engine::Touch* touch, engine::Event* event) override;
    void keyBackClicked() override { close(); }

private:
    static engine::Point calcPopupBoxPoint(const engine::Point& focus);
    engine::Node* createPopupBox();

    void close() { listener_->closeDetail(); }
    void callbackAreaRankButton(engine::Object*) { listener_->onAreaRankButton(); }
    void callbackHarvokRankButton(engine::Object*) { listener_->onHarvokRankButton(); }

    AreaDetailsLayerEventListener* listener_ = nullptr;
    AreaMesh mesh_;
};
