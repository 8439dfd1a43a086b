#include "scenes/area/map/area_mesh_sprites.h"

#include <cstdlib>

#include "app/widgets/screen.h"
#include "app/widgets/zqss_player.h"
#include "client/base/format_text.h"
#include "engine/nodes/render_texture.h"
#include "scenes/area/map/map_geometry.h"

using namespace engine;
using namespace area_map;

AreaMapTileSprite* AreaMapTileSprite::create(const std::string& file, std::uint64_t meshId) {
    return createWith<AreaMapTileSprite>([&](AreaMapTileSprite& tile) {
        tile.meshId_ = meshId;
        return tile.initWithFile(file);
    });
}

// ---- The indicators

void IAreaMeshIndicator::visit(const Point& point, const AreaMesh& mesh) const {
    if (Node* const node = add(point, mesh)) node->visit();
}

Node* AreaMeshMapTile::add(const Point& point, const AreaMesh& mesh) const {
    // The code comes from the server. Reject slashes, so that it can't act as a path.
    if (mesh.mesh_code.empty() || mesh.mesh_code.find('/') != std::string::npos) return nullptr;
    Node* const tile = AreaMapTileSprite::create(mesh.mesh_code + ".png", mesh.enabled ? mesh.id : 0);
    if (tile) tile->setPosition(point);
    return tile;
}

Node* AreaMeshMapFever::add(const Point& point, const AreaMesh& mesh) const {
    constexpr int kLargeFrom = 4, kDelaysInSecond = 1000;
    if (mesh.fever_level <= 0) return nullptr;
    ZQSSPlayer* const clash =
        ZQSSPlayer::create(formatText("area_map_struggle_%04d_anime.ssba", mesh.fever_level), nullptr, 0);
    if (!clash) return nullptr;

    const float room = kCellSize / (mesh.fever_level < kLargeFrom ? 2 : 3);
    const auto scatter = [&] { return float(lrand48() % int(room)) - room / 2; };
    const float up = scatter(), right = scatter();
    clash->setPosition(point + Point{right, up});
    clash->setDelayPlay(float(lrand48() % kDelaysInSecond) / kDelaysInSecond);
    clash->play();
    return clash;
}

Node* AreaMeshMapName::add(const Point& point, const AreaMesh& mesh) const {
    constexpr float kWidth = 62, kHeight = 12.8f, kBelowMiddle = 22;
    if (mesh.default_name.empty()) return nullptr;
    Node* const plate = ColorLayer::create({0, 0, 0, 210}, kWidth, kHeight);
    plate->setPosition(point - Point{kWidth / 2, kHeight / 2 + kBelowMiddle});
    screen::addLabel(plate, mesh.default_name, {.size = 10, .maxWidth = 56}, {.at = screen::middleOf(plate)});
    return plate;
}

// ---- The manager

RenderTexture* AreaMeshSpriteManager::createRenderTexture() {
    RenderTexture* const texture = RenderTexture::create(int(kSize), int(kSize));
    if (!texture) return nullptr;
    texture->beginWithClear({0, 0, 0, 0});
    texture->end();
    return texture;
}

void AreaMeshSpriteManager::setup(const IAreaMeshIndicator& indicator, Node* layer) const {
    for (int cell = 0; cell < kCells; ++cell) {
        const AreaMesh& mesh = block_.meshes[cell];
        if (!layer)
            indicator.visit(centreOf(cell), mesh);
        else if (Node* const node = indicator.add(centreOf(cell), mesh))
            layer->addChild(node);
    }
}
