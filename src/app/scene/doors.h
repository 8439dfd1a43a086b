// A scene is opened through its door, and the door needs only the scene's name: who opens one neither
// includes nor links it. The scene's own source ends with SCENE_DOOR(ItsClass) (qv_scene.h), and its room is
// listed with EXPORTS, so that the linker keeps it.
#pragma once

namespace tamselBase {
class QVSceneBaseLayer;
}

// Builds a scene's layer for the frame; null when that fails.
using SceneDoor = tamselBase::QVSceneBaseLayer* (*)();

// Set while the program loads. Null in a program without that scene, such as the test of a lower room.
template <class Scene>
inline constinit SceneDoor doorOf = nullptr;

// ---- Boot
class AccountBanScene;
class AccountCreateScene;
class AccountSigninScene;
class ChangeGameRegulationScene;
class GameRegulationScene;
class GpsStandbyScene;
class MaintenanceScene;
class PlmChangeLanguageScene;
class RedirectScene;
class ResourceDownloadScene;
class StartScene;
class TieAccountScene;
class TitleScene;
class UpgradeScene;

// ---- Home
class FriendScene;
class InformationScene;
class MessageBoxScene;
class MissionScene;
class MyPageScene;
class MyPageViewScene;
class ProfileScene;

// ---- Quests
class QuestDeckSelectScene;
class QuestListScene;
class QuestSelectScene;
class QuestStageScene;
class QuestStartScene;
class SingleSupporterSelectScene;

// ---- Battle
class BattleDeckScene;
class BattleResumeScene;
class BattleScene;

// ---- Multiplayer
class MultiRoomListScene;
class MultiRoomScene;
class MultiRoomStartScene;

// ---- Units
class DeckEditScene;
class ItemBoxScene;
class SkillListScene;
class UnitBuildupScene;
class UnitEvolutionScene;
class UnitListScene;
class UnitMenuScene;
class UnitSellScene;

// ---- Tutorial
class BattleSmashPracticeScene;
class BattleTutorialScene;
class ZQTutorialOpeningScene;
class ZQTutorialScene;
class ZQTutorialUserNameScene;

// ---- Shop
class GachaScene;
class GachaTopicScene;
class ShopScene;
class XRedeemScene;
class XVipScene;

// ---- Area
class AreaMapScene;
class AreaMapTutorialScene;
class RankingCurrentMeshScene;
class RankingMyMeshScene;

// ---- Menu
class CheatScene;
class DebugMenuScene;
class DebugScene;
class DebugTipsScene;
class EnvironmentSelectScene;
class ExtraMenuScene;
class GameRecordScene;
class KattapoScene;
class MenuScene;
class OptionScene;
