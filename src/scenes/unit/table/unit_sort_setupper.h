// The sort button of a table on the scene's bottom bar, and the popup that it opens. Table and control may
// die in any order.
#pragma once

#include "app/dialogs/common_popup_layer.h"
#include "scenes/unit/table/unit_table_layer.h"

class BottomNavibarLayer;

class UnitSortSetupper : public engine::Node, public CommonPopupContentLayerDelegate {
public:
    // Null when one of the three is. The margin is the one with which the table is shown. The control that
    // the bar had before is removed.
    static UnitSortSetupper* createAndAddChild(engine::Node* parent, BottomNavibarLayer* bar,
                                               UnitTableLayer* table,
                                               const UnitTableLayer::Margin& margin = {});
    ~UnitSortSetupper() override;

    // After each sort, before the table shows again: the place to set its flags anew.
    engine::Callback<void(UnitTableLayer*)> m_sortedSelector;

    // From the tap on the button until the popup has gone.
    bool isRunning() const;
    // The button leaves the bar, the control its parent.
    void remove();

    void callBackSortButton(engine::Object* sender);
    void popupButtonPressed(int tag) override;

private:
    friend UnitTableLayer;
    void clearTable();

    UnitTableLayer* table_ = nullptr;      // clears this when it dies
    BottomNavibarLayer* bar_ = nullptr;    // lives as long as the parent
    engine::Ref<CommonPopupLayer> popup_;  // while it is open
    UnitTableLayer::Margin margin_;
};
