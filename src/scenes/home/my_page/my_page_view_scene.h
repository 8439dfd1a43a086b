// Home: the deck on its stage under the sky of the hour, the ticker, and the buttons to everything else, with
// badges where something waits. It asks the server nothing; MyPageScene has done that.
#pragma once

#include "app/chrome/date_change_listener.h"
#include "app/dialogs/common_popup_layer.h"
#include "app/dialogs/common_ssba_popup_layer.h"
#include "app/scene/zq_base_scene.h"
#include "app/widgets/scene_builder.h"
#include "app/widgets/touch_layers.h"
#include "client/data/player_records.h"
#include "scenes/home/my_page/mypage_circle_view_layer.h"
#include "scenes/home/my_page/mypage_ticker.h"

class SceneFooter;

class MyPageViewScene : public ZQBaseScene<MyPageViewScene>,
                        public DateChangeListener<MyPageViewScene>,
                        public TouchCollisionEventListener,
                        public CommonPopupContentLayerDelegate,
                        public CommonSsbaPopupLayerCloseListener,
                        public SceneBuilderCustomEventListener,
                        public MypageCircleViewEventListener {
public:
    // Until it is set, an entry opens the notices.
    static inline bool sUserLogin = false;

    MyPageViewScene();
    ~MyPageViewScene() override;

private:
    enum class Step { Building, Idle, LeavingForDeck };
    enum class Popup { None, ReturnToTitle, LevelUp, AreaBonus, AreaNews };

    // ---- What it shows (my_page_view_scene_screen.cpp)
    void initScene() override;
    void showGuide();
    void addHeaderAndFooter();
    void initCharaCollision();
    void addLayout();
    void initMypageContent();
    void showTwitterButton();
    // In the first frame.
    void checkDateChangeScheduleCallback(float);
    void showScene();
    void showDeck();
    void showBadges();
    void showBadge(int tag, bool shown, const std::string& text = "!", float size = 20);
    void showQuestButtonAnimation();
    // The notices have been seen.
    void hideNoticeBadge();

    // ---- What each touch does
    void callbackButtonPressdSceneBuilder(int tag) override;
    void pushMissionButton();
    void pushMessageButton();
    void pushInformationButton();
    void pushFriendButton();
    void pushVipButton();
    void pushQuestButton();
    void pushTwitterButton();
    void TouchCollisionEventSelected(int index) override;
    void unitSelected() override { gotoDeckScene(); }
    void gotoDeckScene();
    void keyBackClicked() override;

    // ---- The news that follow the notices, each when the one before is closed or has nothing to tell
    void callbackCloseInfoScene(engine::Object*);
    void showMeshContributionLevelupPopup();
    void showAreaMapBonusPopup();
    void showAreaMapNewsPopup();
    void onCloseLayerEvent() override;
    void popupButtonPressed(int button) override;

    Step step_ = Step::Building;
    Popup popup_ = Popup::None;
    DashboardInfo dashboard_;  // as the header had it
    MypageTicker ticker_;
    // Its children.
    SceneFooter* footer_ = nullptr;
    SceneBuilderCustomLayer* layout_ = nullptr;  // null when the file can't be read
};
