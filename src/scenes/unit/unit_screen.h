// What the screens with a table of units do alike: ask for the units, show them with the sort button, sum up
// the picks, and open a unit's detail over it all.
#pragma once

#include "app/units/unit_detail_layer.h"
#include "app/widgets/screen.h"
#include "client/http/http_connector.h"
#include "scenes/unit/table/unit_table_layer.h"

class BottomNavibarLayer;
class HttpJsonloader;

// Asks for what has changed; the reply is for UnitCache::updateCache.
void requestUnits(HttpJsonloader* scene, HttpTag tag);

// ---- The table

struct TableSetup {
    engine::Callback<void(UnitTableLayer*)> setFlags;  // before it shows, and again after each sort
    UnitTableLayer::ItemHandler tapped, held;
    UnitSelectManager* selectManager = nullptr;  // for a screen that numbers its picks
    UnitTableLayer::Margin margin{};
};
// Of all cached units, in the place of the child with its tag. Its sort button goes onto the bar.
UnitTableLayer* addUnitTable(engine::Node* scene, BottomNavibarLayer* bar, const TableSetup& setup,
                             int zOrder, int tag);

// The panel over the table's count, on which sale and build-up sum up the picks. The table under it is shown
// with this margin, and its touches are stopped below the panel's top.
inline constexpr UnitTableLayer::Margin kPickPanelMargin{.bottom = 72};
engine::Sprite* addPickPanel(engine::Node* scene, int zOrder, int tag);

// ---- The detail

struct DetailSetup {
    UnitDetailLayer::Action onClose;
    UnitDetailLayer::Handler* handler = nullptr;
    bool showDecide = false, showFavorite = false;
    bool readOnly = false;  // its skills cannot be changed
};
// It is opening then. Null for a unit that is not cached.
UnitDetailLayer* addUnitDetail(engine::Node* scene, std::uint64_t userCardId, const DetailSetup& setup,
                               int zOrder, int tag);

// Under a popup neither answers a touch. The table may be null.
void setCoveredByPopup(BottomNavibarLayer* bar, UnitTableLayer* table, bool covered);
