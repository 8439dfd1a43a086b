// Doors are functions that create the layer of a scene. To open a scene through its door, code needs only the
// name of the scene's class. It doesn't have to include or link the scene.
//
// To give a scene a door, end the scene's source file with SCENE_DOOR(ItsClass) (see qv_scene.h).
// CMakeLists.txt must list the folder of that source file with EXPORTS, or the linker drops the scene.
#pragma once

namespace tamselBase {
class QVSceneBaseLayer;
}

// A function that creates the layer of a scene. The layer is autoreleased, or null if it can't be created.
using SceneDoor = tamselBase::QVSceneBaseLayer* (*)();

// The door of a scene, set during static initialization. Null in programs that don't link the scene, such as
// some tests.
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
