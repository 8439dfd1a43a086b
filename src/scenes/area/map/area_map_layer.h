// The map itself: 5 x 5 tiles in a frame, with territories, names and the player's marker. A touch moves the
// focus to a mesh and tells the listener, who may open its details.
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
    // Only its background yet. The listener must outlast it.
    static AreaMapLayer* create(AreaMapLayerEventListener* listener);

    // In the place of what it showed. A block without a current mesh is "out of area".
    void showMap(const AreaData& block, const LocationData& position);
    void showTutorialMap();

    // Beside the focus; nothing on a map without meshes.
    void openAreaDetails(const AreaMesh& mesh, AreaDetailsLayerEventListener* listener);
    void closeAreaDetails();

    bool touchBegan(engine::Touch* touch, engine::Event* event) override;
    void touchMoved(engine::Touch* touch, engine::Event* event) override;
    void touchEnded(engine::Touch* touch, engine::Event* event) override;
    void onPlayEnd(SSPlayer* player, SSPlayEndEventArgs* args) override;

    // Set by the scene. It is apart from setTouchEnabled, which an InteractionLock saves and restores.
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
