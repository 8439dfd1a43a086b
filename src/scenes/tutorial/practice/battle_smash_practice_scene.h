// While the first download runs, a new player practises the Stop Action: flick, and tap to stop in the ring.
// When it is done he sees how he did, and may go on until he has reached the goal. Then comes the
// registration.
#pragma once

#include <memory>

#include "app/guide/zq_tutorial_message_layer.h"
#include "client/resources/vanto_boot_resource_download.h"
#include "scenes/tutorial/practice/battle_smash_practice_layer.h"

class LoadingAnimationLayer;
namespace engine {
class CellLabel;
}

class BattleSmashPracticeScene : public ZQBaseScene<BattleSmashPracticeScene>,
                                 public VantoBootResourceDownloadListener,
                                 public BattleSmashPracticeLayerEventListener,
                                 public HttpJsonloaderDelegate<BattleSmashPracticeScene> {
public:
    void initScene() override;
    void termScene() override;
    void update(float seconds) override;

    void httpSuccessCallback(HttpConnector* connector) override { parseJSON(connector->json()); }

    void requestInTarget() override;
    void requestOutTarget() override { showFailedLayer(); }
    void requestRetryPractice() override;
    void requestShowOhazikiNavi(const BattleUnitData& unit) override;
    void requestHiddenOhazikiNavi() override;

    void downloadProgress(int done, int total) override;
    void startAttach() override;
    void downloadComplete() override;
    void downloadErrorCallback(const ResourceController::ResEntry* entry) override;
    void loadErrorCallback() override;

private:
    enum class STATE {
        StartPage,
        Operate,
        OperateEnd,  // a try is over
        Result,
        ResultWait,  // for a button of its page
        NextScene,
        Finished,
        DownloadingAgain,  // what was downloaded could not be read
    };
    static constexpr int SUCCEED_RESULT_COUNT_DEFAULT = 10, SUCCEED_RESULT_COUNT_MAX = 99;
    static constexpr int kBoardZ = 1, kHandZ = 4, kGaugeZ = 5;

    // ---- Its course (battle_smash_practice_scene.cpp)
    void parseJSON(JSON::Value reply);
    void advance();
    void callbackStartPageOK(Object*);
    void callbackOneMore(Object*);
    void callbackNext(Object*);
    void retrySmashPractice();
    void gotoNextScene();
    void tearDown();

    void startDownload();
    void retryDownload();
    void fourceReturnTitle() { replaceScene<StartScene>(); }

    int remaining() const { return std::max(SUCCEED_RESULT_COUNT - mSuccessCount, 0); }

    // ---- What it shows (practice_pages.cpp)
    void initializeFooter();
    void setFooterRemainCount(int count);
    void showStartPage();
    void showSucceedLayer();
    void showFailedLayer();
    void showWaitingToResultLayer();
    void showResultSucceedLayer();
    void showResultFailedLayer();
    // A dark veil in the place of the page and the message that show.
    engine::ColorLayer* openPage();
    void closePage();
    void createMessageLayer(Speech speech, float height);

    STATE mState = STATE::StartPage;
    int SUCCEED_RESULT_COUNT = SUCCEED_RESULT_COUNT_DEFAULT;  // the goal; the server may set another
    int mSuccessCount = 0;
    bool mIsFirstTry = true;     // always takes place, however quick the download
    bool mIsExtraTries = false;  // he goes on although the download is done

    std::unique_ptr<VantoBootResourceDownload> mDownload;
    bool mIsUpdateFinished = false;    // nothing is left to fetch, or the fetching has failed
    bool mIsDownloadComplete = false;  // and attached

    // At the foot of the screen.
    LoadingAnimationLayer* mGauge = nullptr;
    engine::CellLabel* mRemainLabel = nullptr;
    engine::Node *mRemainPicture = nullptr, *mCongratulations = nullptr;
    // Its children, null while they are not there.
    BattleSmashPracticeLayer* mBattleLayer = nullptr;
    ZQTutorialMessageLayer* mMessageLayer = nullptr;
    engine::ColorLayer* mPage = nullptr;
    engine::Node* mOhazikiNavi = nullptr;
};
