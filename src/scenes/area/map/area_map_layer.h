// The map of 5 x 5 meshes, with the territories, the names and a marker for the player's position. Touching a
// mesh moves the focus there and notifies the listener, which can then open the details of the mesh.
#pragma once

#include <cstdint>

#include "app/widgets/zqss_player.h"
#include "client/data/area_records.h"
#include "engine/scene/layer.h"

class AreaDetailsLayerEventListener;
class AreaMapTileSprite;

class AreaMapLayerEventListener {
public:
    virtual ~AreaMapLayerEventListener() = default;
    virtual void onMapTile(std::uint64_t meshId) = 0;
};

class AreaMapLayer : public engine::Layer, public ZQSSPlayerDelegate {
public:
    // Creates a layer that contains only the background. The listener must outlive the layer.
    static AreaMapLayer* create(AreaMapLayerEventListener* listener);

    // Replaces the map. If `block` has no current mesh, shows the out-of-area picture instead.
    void showMap(const AreaData& block, const LocationData& position);
    void showTutorialMap();

    // Opens the details of a mesh next to the focus. Does nothing if the map has no meshes.
    void openAreaDetails(const AreaMesh& mesh, AreaDetailsLayerEventListener* listener);
    void closeAreaDetails();

    bool touchBegan(engine::Touch* touch, engine::Event* event) override;
    void touchMoved(engine::Touch* touch, engine::Event* event) override;
    void touchEnded(engine::Touch* touch, engine::Event* event) override;
    void onPlayEnd(SSPlayer* player, SSPlayEndEventArgs* args) override;

    // If false, the map ignores touches. The scene can't use `setTouchEnabled` for this, because an
    // InteractionLock saves and restores that value.
    bool acceptsTouches = false;

private:
    enum class FocusStage { Appearing, Settling, Resting };

    void setupBg();
    void clearMap();
    void setupMapFaame();
    void setupAreaMap(const AreaData& block, const LocationData& position);
    static engine::Node* createAreaMapMarker(const CurrentMesh& mesh, const LocationData& position);

    void showFocus(FocusStage stage, const engine::Point& point);
    ZQSSPlayer* getFocus() const;
    AreaMapTileSprite* getSelectedAreaMapTile(const engine::Touch* touch) const;

    AreaMapLayerEventListener* listener_ = nullptr;
    FocusStage focusStage_ = FocusStage::Appearing;
};
