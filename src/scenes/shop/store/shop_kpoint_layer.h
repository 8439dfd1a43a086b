// The store of premium points inside the shop: lists the packages, buys the one that is tapped, and tells how
// that went. One layer serves one purchase; then the shop makes a new one.
#pragma once

#include <memory>
#include <vector>

#include "app/views/list_view.h"
#include "app/views/scroll_bar.h"
#include "client/payments/payment_process.h"
#include "client/payments/zj_payment_server.h"
#include "engine/ui/menu_items.h"
#include "scenes/shop/store/goods_info.h"

class QuibDialog;
class ShopScene;

class ShopKpointLayer : public engine::Layer,
                        QVListViewEventListener,
                        dal::payment::PaymentUI,
                        ZQScrollEventDelegate {
public:
    // Over a battle the list ends with a way back.
    static ShopKpointLayer* create(ShopScene* shop, bool isOverBattle);

    // Keeps those that the player may still buy this month.
    void setGoods(const std::vector<GoodsInfo>& goods, int purchasedThisMonth, AgeRange ageRange);
    void showListView();
    // Null until it is shown.
    QVListView* getListView() const { return getChildByTag<QVListView>(kListTag); }

    // From the tap on a package on.
    bool isPaymentProcess() const { return purchaseStarted_; }
    // The header's premium points with those just bought.
    int expectedTotal() const;
    // Tells of the purchase; `total` is what the player owns now.
    void setMagicStone(int total);

private:
    static constexpr int kListTag = 7;

    // ---- The list
    engine::Node* createButtonRow(const std::string& picture, engine::MenuItem::Handler handler, float y);
    static engine::Node* createKpointRow(const GoodsInfo& goods);
    void menuCallback(engine::Object*);
    void cancelCallback(engine::Object*);
    void itemTouchBegan(const QVListView*, QVListViewEventArgs* args) override;
    void itemTouchCancelled(const QVListView*, QVListViewEventArgs* args) override;
    void itemTouchEnded(const QVListView*, QVListViewEventArgs* args) override;
    void itemTouchSelected(const QVListView*, QVListViewEventArgs* args) override;

    // ---- The purchase
    void proceedPaymentProcess(float);
    void notifyPaymentState(dal::payment::PaymentState previousState) override;
    void requestShowPaymentResultPopUp(dal::payment::PaymentResult kind,
                                       dal::payment::FailReason reason) override;
    void addDialogPurchaseInfo(QuibDialog* dialog) const;
    void showResult(QuibDialog* dialog);
    void callbackPaymentResultPopUp();

    ShopScene* shop_ = nullptr;                // its parent
    std::unique_ptr<ZJPaymentServer> server_;  // outlives the process
    std::unique_ptr<dal::payment::PaymentProcess> process_;
    std::vector<GoodsInfo> goods_;
    int purchasedAmount_ = 0;
    bool isOverBattle_ = false, purchaseStarted_ = false;
};
