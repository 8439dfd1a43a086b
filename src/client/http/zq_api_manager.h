// The URLs of all API endpoints in the current environment. The comment next to each getter is the HTTP
// method. GL thread only.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

class ZQAPIManager {
public:
    using Id = std::uint64_t;

    static constexpr std::string_view apiVersion = "/api/v1";

    // Tags for requests that any scene may send. The maintenance and version checks are sent with the plain
    // JSON content type.
    static constexpr std::uint32_t kHttpSpecialTagMaintenance = 0xBEEFBAAD;
    static constexpr std::uint32_t kHttpSpecialTagNeedUpdate = 0xBEEFDEAD;
    static constexpr std::uint32_t kHttpSpecialTagCheckin = 0xBEEF2929;
    static constexpr std::uint32_t kHttpSpecialTagAssetsJSON = 0xBEEFBEEF;

    ZQAPIManager() = delete;

    static std::string getBaseAPIURL();
    static std::string getBaseAPIURLWithAPIVersion();
    // Prepends the API version to the path, unless it is already there.
    static std::string getFullAPIURL(std::string_view path);
    static std::string getFullAPIURLWithNoVersion(std::string_view path);
    static std::string finalizeAPIURL(std::string_view first, std::string_view second = {});

    // ---- The publisher's account platform
    static std::string getPLMStatusURL();            // GET
    static std::string getplmLoginAPIURL();          // POST
    static std::string getplmRegisterAPIURL();       // POST
    static std::string getguestLoginAPIURL();        // POST
    static std::string getplmFacebookLoginAPIURL();  // POST
    static std::string getplmreqTieAccountAPIURL();  // POST

    // ---- The game's server, outside the versioned API
    static std::string getRegisterAPIURL();                             // POST
    static std::string getRegister2APIURL();                            // GET; returns the server's time
    static std::string getCheckMaintenanceAPIURL();                     // GET
    static std::string getCheckClientVersionAPIURL();                   // GET
    static std::string getResetRequestAPIURL();                         // POST
    static std::string getTutorialFinishAPIURL();                       // POST
    static std::string getTutorialLogAPIURL();                          // POST
    static std::string getTutorialInstallAPIURL();                      // POST
    static std::string getSmashPracticeAPIURL(std::string_view token);  // GET
    static std::string getVipListURL();                                 // GET
    static std::string getplmbuyVipAPIURL(std::int64_t packageId);      // POST
    static std::string getGoodsListURL();                               // GET
    static std::string getPurchaseStartAPIURL(int pointId);
    static std::string getPurchaseUpdateAPIURL(int pointId, Id transactionId, std::string_view state);
    static std::string getPurchaseCompleteAPIURL(int pointId, Id transactionId);
    static std::string getPurchaseUnknownAPIURL(int pointId);
    static std::string getFriendInviteURL(std::string_view token);
    static std::string getOfficialSiteURL(std::string_view token);

    // ---- Account, session and home
    static std::string getSessionAPIURL();                              // POST
    static std::string getUserAccountAPIURL();                          // POST
    static std::string getTakeoverAPIURL();                             // POST
    static std::string getCheckRegulationAPIURL();                      // GET
    static std::string getApproveRegulationAPIURL();                    // PUT
    static std::string getCheckinAPIURL();                              // POST
    static std::string getProfileAPIURL();                              // GET, PUT
    static std::string getDashBoardURL();                               // GET
    static std::string getPushAPIURL();                                 // POST, DELETE
    static std::string getAgeConfirmationAPIURL();                      // GET, PUT
    static std::string getGameRecordAPIURL();                           // GET
    static std::string getAttensionStartupAPIURL();                     // GET
    static std::string getUserGiftsAPIURL();                            // GET
    static std::string getReceiveUserGiftsAPIURL(std::int64_t giftId);  // PUT
    static std::string getReceiveUserGifts2APIURL(std::int64_t giftId, std::string_view checkType);
    static std::string getMissionListAPIURL(int missionId);    // GET for the list (missionId 0), else PUT
    static std::string getReviewMissionAPIURL(int missionId);  // PUT
    static std::string getSnsRewardAPIURL(int campaignId);     // PUT
    static std::string getRequestTokenAPIURL();
    static std::string getKattapoBenchmarkLogsAPIURL();

    // ---- Units, skills, decks and items
    static std::string getUnitsAPIURL();                                        // GET
    static std::string getBuildupExecuteAPIURL(Id userCardId);                  // POST
    static std::string getEvolutionExecuteAPIURL(Id userCardId);                // POST
    static std::string getSkillEquipAPIURL(Id userCardId);                      // PUT
    static std::string getUnitSellExecuteAPIURL();                              // POST
    static std::string getFavoriteAPIURL(bool favorite, Id userCardId);         // PUT
    static std::string getActiveSkillListAPIURL();                              // GET
    static std::string getActiveSkillDeleteAPIURL(std::int64_t activeSkillId);  // DELETE
    static std::string getDeckListAPIURL();                                     // GET
    static std::string getSaveDeckAPIURL(Id deckId);                            // PUT
    static std::string getEvolutionItemAPIURL();                                // GET
    static std::string getEvolutionItemCompositionAPIURL(Id itemRecordId);      // POST

    // ---- Quests and single-player battles. If `normal` is false, the stage is a special one.
    static std::string getStagesURLFragments(bool normal);
    static std::string getQuestStagesAPIURL(bool normal);                                 // GET
    static std::string getStageTicketsAPIURL();                                           // GET
    static std::string getQuestSpecialStageConditionAPIURL();                             // GET
    static std::string getSupporterAPIURL();                                              // GET
    static std::string getTutorialQuestAPIURL();                                          // POST
    static std::string getSingleQuestPrepareAPIURL(Id stageId, Id questId, bool normal);  // POST
    // PUT
    static std::string getSingleQuestExecuteAPIURL(Id stageId, Id questId, Id challengeId, bool normal);
    static std::string getBattleSuccessAPIURL(Id stageId, Id questId, Id challengeId);   // POST
    static std::string getBattleFailureAPIURL(Id stageId, Id questId, Id challengeId);   // POST
    static std::string getBattleContinueAPIURL(Id stageId, Id questId, Id challengeId);  // POST
    // PUT
    static std::string getBattleContinueExecuteAPIURL(Id stageId, Id questId, Id challengeId, Id continueId,
                                                      Id platformTransactionId);

    // ---- Rooms and multiplayer battles
    static std::string getMultiURL();
    static std::string getRoomsURL();
    static std::string getRoomCreateAPIURL();  // POST
    // GET
    static std::string getRoomListAPIURL(double latitude, double longitude, std::string_view watchword);
    static std::string getRoomInfoAPIURL(std::string_view roomId);     // GET
    static std::string getRoomShowAPIURL(std::string_view roomId);     // GET
    static std::string getRoomJoinAPIURL(std::string_view roomId);     // POST
    static std::string getRoomStatusAPIURL(std::string_view roomId);   // GET
    static std::string getRoomDropOutAPIURL(std::string_view roomId);  // POST
    static std::string getRoomResetAPIURL(std::string_view roomId);    // POST
    // POST
    static std::string getMultiQuestPrepareAPIURL(bool normal, std::string_view roomId, Id stageId,
                                                  Id questId);
    // PUT
    static std::string getMultiQuestExecuteAPIURL(bool normal, std::string_view roomId, Id stageId,
                                                  Id questId, Id challengeId);
    static std::string getMultiAbortAPIURL(Id stageId, Id questId, Id challengeId, bool normal);  // POST
    static std::string getBattleMultiFinishAPIURL(Id stageId, Id questId, Id challengeId);        // POST
    static std::string getBattleMultiSuccessAPIURL(Id stageId, Id questId, Id challengeId);       // POST
    static std::string getBattleMultiFailureAPIURL(Id stageId, Id questId, Id challengeId);       // POST
    static std::string getBattleMultiContinueAPIURL(Id stageId, Id questId, Id challengeId);      // POST
    // PUT
    static std::string getBattleMultiContinueExecuteAPIURL(Id stageId, Id questId, Id challengeId,
                                                           Id continueId, Id platformTransactionId);

    // ---- Area map, location and rankings
    static std::string getMeshURLFragment(Id meshId);
    static std::string getRequestAreaManifestAPIURL(double latitude, double longitude);          // GET
    static std::string getRequestLocationAreaManifestAPIURL(double latitude, double longitude);  // GET
    static std::string getRequestActivityAPIURL(Id meshId);                                      // GET
    static std::string getRequestMypageActivityAPIURL();                                         // GET
    static std::string getChangeBaseAPIURL();                                                    // PUT
    static std::string getAreaRenameAPIURL(Id meshId);                                           // PUT
    static std::string getLocationAPIURL();                                                      // PUT
    static std::string getMeshContributionsLevelAPIURL();                                        // PUT
    static std::string getMemberRankingAPIURL(Id meshId);                                        // GET
    static std::string getListRankingAPIURL(Id meshId);                                          // GET
    static std::string getGroupMemberRankingAPIURL(Id meshId, int rankFrom, int rankTo);         // GET
    static std::string getOverallRankingAPIURL(Id meshId);
    static std::string getOverallRankingPageAPIURL(Id meshId, int rankFrom, int rankTo);
    static std::string getGroupRankingAPIURL(Id meshId);
    static std::string getGroupRankingPageAPIURL(Id meshId, int rankFrom, int rankTo);
    static std::string getSelfRankingAPIURL(Id meshId);

    // ---- Friends
    static std::string getFriendListAPIURL();                                          // GET
    static std::string getFriendRejectAPIURL(std::string_view fellowshipId);           // DELETE
    static std::string getFriendIDSearchURL(std::string_view userCode);                // GET
    static std::string getFriendIDSearchSkipValidationURL(std::string_view userCode);  // GET
    static std::string getFriendRequestAPIURL(std::string_view userCode);              // POST
    static std::string getFriendRequestListAPIURL();                                   // GET
    static std::string getFriendRequestAcceptAPIURL(std::string_view requestId);       // PUT
    static std::string getFriendRequestRejectAPIURL(std::string_view requestId);       // PUT

    // ---- Gacha and shop
    static std::string getGachaItemsURL();                                                   // GET
    static std::string getGachaTransactionURL(std::int64_t gachaId, std::string_view kind);  // POST
    // PUT
    static std::string getGachaExecuteURL(std::int64_t gachaId, std::string_view kind,
                                          std::int64_t transactionId, std::int64_t gameTransactionId);
    static std::string getStaminaRecoveryPrepareAPIURL();               // POST
    static std::string getStaminaRecoveryExecuteAPIURL(Id recoveryId);  // PUT
    static std::string getExpandCardBoxPrepareAPI();                    // POST
    static std::string getExpandCardBoxExecuteAPI(Id expansionId);      // PUT
    static std::string getExpandSkillBoxPrepareAPI();                   // POST
    static std::string getExpandSkillBoxExecuteAPI(Id expansionId);     // PUT
};
