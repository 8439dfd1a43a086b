// What it means when two pieces touch: whether they bounce or pass, which enchantments fire, and whether it
// is a hit. All of this runs inside the physics step, so a hit is only queued (battle_scene_attacks.cpp).
#pragma once

#include <box2d/b2_world_callbacks.h>

#include <vector>

class BattleScene;
class BattleUnitData;

class BattleContactListener : public b2ContactListener {
public:
    explicit BattleContactListener(BattleScene& scene) : scene_(scene) {}

    // ---- From the physics world
    void BeginContact(b2Contact* contact) override;
    void PreSolve(b2Contact* contact, const b2Manifold*) override;
    void PostSolve(b2Contact* contact, const b2ContactImpulse*) override;
    void EndContact(b2Contact* contact) override;

    // ---- Forgetting: a piece that leaves the board, and all at the start of an action
    void mRemoveContactData(const BattleUnitData* piece);
    void mClearContactData() { mContactDataList.clear(); }
    void mClearFieldItemContactList() { mFieldItemContacts.clear(); }

private:
    struct ContactData {
        const BattleUnitData* a = nullptr;
        const BattleUnitData* b = nullptr;
        bool operator==(const ContactData&) const = default;
    };
    struct Collision;
    enum class Outcome { Bounces, Passes };

    static ContactData pairOf(const b2Contact* contact);
    Outcome BeginContact_Main(b2Contact* contact);
    bool fireFieldItem(BattleUnitData* item, const b2Body* body);
    Outcome collide(const Collision& collision);
    bool damagesWall(const Collision& collision);
    void queueAttack(const Collision& collision);

    BattleScene& scene_;                          // its owner
    std::vector<ContactData> mContactDataList;    // pairs that pass through each other while they touch
    std::vector<ContactData> mFieldItemContacts;  // a wall or item, and the unit for which it has fired
};
