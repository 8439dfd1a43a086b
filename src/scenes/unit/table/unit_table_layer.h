// The scrolling grid of units that all unit screens share, with its bar of count and order. It works on
// cells: a stack of item cards has one for each copy. It changes no unit; it tells its scene of taps.
// Screens get theirs from addUnitTable (scenes/unit/unit_screen.h).
#pragma once

#include <map>
#include <span>
#include <vector>

#include "app/units/unit_icon.h"
#include "client/data/unit_cache.h"
#include "framework/media/ui/virtual_list_view.h"

class TouchStopLayer;
class UnitSelectManager;
class UnitSortSetupper;

namespace UnitTableLayer_NS {
// In points, beyond the room for header, footer and bar.
struct AdditionalMargin {
    float top = 0, bottom = 0;
};
}  // namespace UnitTableLayer_NS

// A copy of every cached unit, by id.
std::vector<UserCardInfo> cachedUnits();

class UnitTableLayer : public engine::Layer,
                       public tamselApp::ui::QXVirtualListViewEventListener,
                       private UnitCacheEvent {
public:
    using Margin = UnitTableLayer_NS::AdditionalMargin;
    using List = tamselApp::ui::QXVirtualListView;

    // What a cell shows: the icon, and under it the level in turn with the value that is sorted by.
    class Item : public engine::Node, public UnitStatusActionHandler {
    public:
        // Null where a picture is missing.
        static Item* create(const UserCardInfo& unit);
        using Node::init;
        bool init(const UserCardInfo& unit);

        UnitIcon* getIcon() const { return icon_; }
        const UserCardInfo& getCard() const { return icon_->getCard(); }
        int getQuantityIndex() const { return quantityIndex_; }
        void setQuantityIndex(int index) { quantityIndex_ = index; }

        // `clock` is the table's, so that all its items take turns together.
        void startStatusAnimation(float clock);
        void stopStatusAnimation();
        void setColorStatusFrame(const engine::Color& color);

    private:
        UnitIcon* icon_ = nullptr;  // all four are its descendants
        engine::Sprite *statusFrame_ = nullptr, *levelFrame_ = nullptr;
        ZQLabelTTF* statusLabel_ = nullptr;
        int quantityIndex_ = 0;
    };
    using ItemHandler = engine::Callback<void(Item*)>;

    // In the stored order. Its copies of the units follow the cache when a single unit is replaced there.
    static UnitTableLayer* create(std::vector<UserCardInfo> units);
    ~UnitTableLayer() override;
    const std::vector<UserCardInfo>& getUnits() const { return units_; }  // in the order shown

    // ---- Before it is shown
    void setUnitTapCallback(ItemHandler handler) { onTap_ = handler; }
    void setUnitLongTouchCallback(ItemHandler handler) { onLongTouch_ = handler; }
    UnitSelectManager* m_selectManager = nullptr;  // the scene's, if it numbers its picks
    UnitSortSetupper* m_sortSetupper = nullptr;    // sets and clears itself

    // ---- The flags of a cell, by unit and copy. One that is set shows when the cell next comes into view,
    // one that is cleared only after a refresh. Cells that the table lacks are ignored.
    void setGrayOut(std::uint64_t id, int copy) { setFlag(id, copy, &TableSelectInfo::gray, true); }
    void unsetGrayOut(std::uint64_t id, int copy) { setFlag(id, copy, &TableSelectInfo::gray, false); }
    bool isGrayOut(std::uint64_t id, int copy) const { return hasFlag(id, copy, &TableSelectInfo::gray); }
    void setGrayOutAll(std::uint64_t id);

    void setSelectMark(std::uint64_t id, int copy) { setFlag(id, copy, &TableSelectInfo::selectMark, true); }
    void unsetSelectMark(std::uint64_t id, int copy) {
        setFlag(id, copy, &TableSelectInfo::selectMark, false);
    }
    bool isSelect(std::uint64_t id, int copy) const {
        return hasFlag(id, copy, &TableSelectInfo::selectMark);
    }
    // For each pick, the first cell of its unit that is not marked yet.
    void setSelectMarks(std::span<const UserCardInfo> picks);

    void setTransparency(std::uint64_t id, int copy) {
        setFlag(id, copy, &TableSelectInfo::transparency, true);
    }
    void unsetTransparency(std::uint64_t id, int copy) {
        setFlag(id, copy, &TableSelectInfo::transparency, false);
    }
    bool isTransparency(std::uint64_t id, int copy) const {
        return hasFlag(id, copy, &TableSelectInfo::transparency);
    }

    void setUsing(std::uint64_t id, int copy) { setFlag(id, copy, &TableSelectInfo::inUse, true); }
    void unsetUsing(std::uint64_t id, int copy) { setFlag(id, copy, &TableSelectInfo::inUse, false); }
    bool isUsing(std::uint64_t id, int copy) const { return hasFlag(id, copy, &TableSelectInfo::inUse); }
    void setUsingOnUnit(const UserDeckInfo& deck);
    void setUsingOnUnit(std::span<const UserDeckInfo> decks);

    // For sale and build-up: grays favourites and the members of all decks, and marks the members as in use.
    void grayOutProtectedUnits();

    // ---- Showing. Without units there is neither list nor bar.
    void showUnits(const Margin& margin = {});
    // For a panel over the table: no touch below that height of the world reaches the list.
    void stopTouchesBelow(float y);
    // The count is that of the whole box, whichever units the table has.
    void reloadUnitCountLabel();
    void reloadUnitSortLabel();

    // ---- Sorting. Both clear all flags and take the list away, until `showUnits` is called again.
    void sortList(int type);
    void refreshList();
    void clearCacheListItems();

    // ---- Scrolling
    void setDirection(tamselApp::ui::QXScrollView::DIRECTION direction);
    // Under a popup it neither scrolls nor tells of touches.
    void setCovered(bool covered);
    // An animated move runs; scenes take no taps meanwhile.
    bool isSliding() const;
    float getScrollY() const;
    void setScrollY(float fraction);
    // In points, for a table in another's place: with fewer units the same fraction would be elsewhere.
    float getDistanceFromTop() const;
    void setDistanceFromTop(float distance);

    void update(float seconds) override { m_elapsedTime += seconds; }
    void enter() override;
    void reuquestedShowItem(List* list, unsigned index, engine::Node* container) override;
    void itemTouchSelected(List* list, tamselApp::ui::QXVirtualListViewEventArgs* args) override;
    void itemLongTouched(List* list, tamselApp::ui::QXVirtualListViewEventArgs* args) override;

private:
    friend UnitSortSetupper;
    struct TableSelectInfo {
        bool gray = false, selectMark = false, transparency = false, inUse = false;
    };
    using Flag = bool TableSelectInfo::*;
    struct TableInfo {
        std::size_t unitsIndex = 0;
        int quantityIndex = 0;
        TableSelectInfo flags{};
        engine::Ref<Item> item{};  // from when it is first shown
    };
    // A unit's cells follow each other.
    struct CellRange {
        std::size_t first = 0;
        int count = 0;
    };

    void sort(int type);
    void buildCells();
    void setFlag(std::uint64_t id, int copy, Flag flag, bool on);
    bool hasFlag(std::uint64_t id, int copy, Flag flag) const;
    CellRange cellsOf(std::uint64_t id) const;
    void applyFlags(const TableInfo& cell);
    void callHandler(const ItemHandler& handler, unsigned index);
    void removeList();
    void createUnitTableInfoBar();
    void eventUnitCacheUpdate(const UserCardInfo& before, const UserCardInfo& after) override;

    std::vector<UserCardInfo> units_;
    std::vector<TableInfo> cells_;
    std::map<std::uint64_t, CellRange> cellsByUnit_;
    ItemHandler onTap_, onLongTouch_;
    List* list_ = nullptr;  // this and the next three are its descendants, or null
    ZQLabelTTF *countLabel_ = nullptr, *sortLabel_ = nullptr;
    TouchStopLayer* touchStop_ = nullptr;
    float m_elapsedTime = 0;  // seconds since the cells were built
    bool covered_ = false;
};
