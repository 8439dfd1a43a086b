// What stands on the cells of the map: tiles, the clash of a contested mesh, name plates. An indicator makes
// one kind of them, and the manager leads it over the 25 cells.
#pragma once

#include <cstdint>
#include <string>

#include "client/data/area_records.h"
#include "engine/nodes/sprite.h"

namespace engine {
class RenderTexture;
}

// Knows its mesh, so that a touch can name it.
class AreaMapTileSprite : public engine::Sprite {
public:
    // Null without the picture. The id 0 takes no touches.
    static AreaMapTileSprite* create(const std::string& file, std::uint64_t meshId);
    std::uint64_t getMeshId() const { return meshId_; }

private:
    std::uint64_t meshId_ = 0;
};

class IAreaMeshIndicator {
public:
    virtual ~IAreaMeshIndicator() = default;
    // Its node for the cell around that point, in its place; null when the mesh has none.
    virtual engine::Node* add(const engine::Point& point, const AreaMesh& mesh) const = 0;
    // Draws it into the render texture that is open.
    void visit(const engine::Point& point, const AreaMesh& mesh) const;
};

class AreaMeshMapTile : public IAreaMeshIndicator {
public:
    engine::Node* add(const engine::Point& point, const AreaMesh& mesh) const override;
};

// Scattered by lrand48, in place and in time.
class AreaMeshMapFever : public IAreaMeshIndicator {
public:
    engine::Node* add(const engine::Point& point, const AreaMesh& mesh) const override;
};

class AreaMeshMapName : public IAreaMeshIndicator {
public:
    engine::Node* add(const engine::Point& point, const AreaMesh& mesh) const override;
};

class AreaMeshSpriteManager {
public:
    // The block must outlast it.
    explicit AreaMeshSpriteManager(const AreaData& block) : block_(block) {}
    // Of the map's size, and clear.
    static engine::RenderTexture* createRenderTexture();

    // Adds the indicator's nodes to the layer; without one, draws them.
    void setup(const IAreaMeshIndicator& indicator, engine::Node* layer) const;

private:
    const AreaData& block_;
};
