// The square picture of an owned unit in lists, decks and results: its face in the frame of its element, its
// marks, and the states that screens switch. Its parts lie around its position; its size is that of a cell.
// GL thread.
#pragma once

#include <span>
#include <vector>

#include "app/units/unit_status_action_handler.h"
#include "client/data/unit_records.h"
#include "client/http/http_connector.h"
#include "engine/nodes/sprite.h"

class HttpJsonloader;

// Anything that stands in a cell. The placeholders have no states.
class UnitIconBase : public engine::Node {
public:
    bool init() override;

    virtual void grayOutOn() {}
    virtual void grayOutOff() {}
    virtual bool isGrayOut() const { return false; }
    void toggleGrayOut() { isGrayOut() ? grayOutOff() : grayOutOn(); }

    virtual void checkOff() {}
    virtual bool isCheck() const { return false; }

    virtual void transOn() {}
    virtual void transOff() {}
    virtual bool isTrans() const { return false; }
    void toggleTrans() { isTrans() ? transOff() : transOn(); }

    virtual void favoriteOn() {}
    virtual void favoriteOff() {}
    virtual bool isFavorite() const { return false; }
    void toggleFavorite() { isFavorite() ? favoriteOff() : favoriteOn(); }

    virtual void usingOn() {}
    virtual void usingOff() {}
    virtual bool isUsing() const { return false; }
};

class UnitEmptyIcon : public UnitIconBase {};

class UnitCancelIcon : public UnitIconBase {
public:
    bool init() override;
};

class UnitIcon : public UnitIconBase, public UnitStatusActionHandler {
public:
    static constexpr engine::Color GRAY_OUT_COLOR{80, 80, 80}, NORMAL_COLOR{255, 255, 255};
    enum Tag {
        kFaceTag = 1,
        kFavoriteTag = 2,
        kCheckTag = 4,
        kFrameTag = 5,
        kRarityTag = 6,
        kWeaponTag = 7,
        kBondTag = 8,
        kBondNumberTag = 9,
        kBondBonusTag = 10,
        kNewTag = 11,
        kUsingTag = 12,
    };

    bool init() override;
    const UserCardInfo& getCard() const { return card_; }
    engine::Sprite* getUnitSprite() const { return getChildByTag<engine::Sprite>(kFaceTag); }
    engine::Sprite* getFrameSprite() const { return getChildByTag<engine::Sprite>(kFrameTag); }

    // ---- Marks
    // Of the unit's first skill, in the upper right corner. False when it has none.
    bool putSkillIcon(bool flash);
    void setNewIconVisible(bool visible) { showPart(kNewTag, visible); }
    void setKizunaVisible(bool visible);
    // Of face, frame, heart, rarity and weapon.
    void setColor(const engine::Color& color);

    // ---- States
    void grayOutOn() override;
    void grayOutOff() override;
    bool isGrayOut() const override { return grayedOut_; }

    // The screen makes the mark; null changes nothing.
    void checkOn(engine::Sprite* mark);
    void checkOff() override;
    bool isCheck() const override { return checked_; }
    engine::Sprite* getCheckNumberSprite() const { return getChildByTag<engine::Sprite>(kCheckTag); }
    void removeCheckNumberSprite() { removeChildByTag(kCheckTag); }

    void transOn() override;
    void transOff() override;
    bool isTrans() const override { return translucent_; }

    void favoriteOn() override { showPart(kFavoriteTag, true); }
    void favoriteOff() override { showPart(kFavoriteTag, false); }
    bool isFavorite() const override { return getChildByTag(kFavoriteTag)->isVisible(); }

    // In a deck: a mark flashes, at that phase of its cycle.
    void usingOn() override { usingOn(0); }
    void usingOn(float phase);
    void usingOff() override;
    bool isUsing() const override { return using_; }

    // After the cache has got the unit's new state: the heart shows it, and the server is told.
    // False, and nothing happens, for a unit that is not cached.
    bool callFavoriteAPI(HttpJsonloader* loader, HttpTag favoriteTag, HttpTag unfavoriteTag);

private:
    friend class UnitIconFactory;

    engine::Sprite* addPart(engine::Sprite* part, int tag, const engine::Point& at = {});
    void addBondMarks(const MasterCardInfo& master, const engine::Point& corner);
    void showPart(int tag, bool visible);

    UserCardInfo card_;
    bool grayedOut_ = false, checked_ = false, translucent_ = false, using_ = false;
};

// Null where a picture is missing; screens leave such a unit out.
class UnitIconFactory {
public:
    UnitIconFactory() = delete;

    static UnitIcon* createIcon(const UserCardInfo& unit);
    static std::vector<UnitIcon*> createIcons(std::span<const UserCardInfo> units);
    static UnitEmptyIcon* createUnitEmptyIcon();
    static UnitCancelIcon* createUnitCancelIcon();
    // The plate with the level, or "MAX".
    static engine::Sprite* createLevelFrame(int level, std::uint64_t cardId);
};
