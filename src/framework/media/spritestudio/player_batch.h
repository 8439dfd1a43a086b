// Draws many players together: simple parts that follow each other and share a texture, also across players,
// stand in one sprite batch. A player added here is updated and drawn by the batch, in the batch's space.
#pragma once

#include <set>
#include <vector>

#include "engine/nodes/sprite_batch.h"

class SSPlayer;

class SSPlayerBatch : public engine::Node {
public:
    static SSPlayerBatch* create();
    ~SSPlayerBatch() override;
    bool init() override;
    // For sprite batches made from now on.
    void setDefaultSpriteBatchCapacity(unsigned capacity) { capacity_ = capacity; }

    // Players only.
    using engine::Node::addChild;
    void addChild(engine::Node* node, int z, int tag) override;
    void removeChild(engine::Node* node, bool cleanUp = true) override;
    void removeAllChildren(bool cleanUp = true) override;

    // Where the next parts go: simple ones into a batch of their texture, others under a plain node.
    engine::Node* getNode(bool simple, engine::Texture* texture);

    void update(float dt) override;

private:
    friend class SSPlayer;
    struct Group {
        engine::Ref<engine::Node> node, plain;
        engine::Ref<engine::SpriteBatch> batch;
    };

    std::set<SSPlayer*> players_;  // registered here; each signs off when it goes
    engine::Ref<engine::Node> playersNode_, groupsNode_;
    std::vector<Group> groups_;
    unsigned capacity_ = 29;
    int position_ = -1;  // of the present group
    bool simple_ = false;
    engine::Ref<engine::Texture> texture_;
};
