// The initialisation of the resource controller, and the names of its resource types.
#include "client/resources/resource_controller.h"

#include <algorithm>
#include <array>

#include "client/base/tamsel_key_vanto.h"
#include "client/second_http/zj_http_connector.h"
#include "framework/core/archive/nty_cache_manager.h"

using namespace tamselBase;

namespace {

constexpr int kFirstNamedType = ResourceController::kApplicationInformation;
constexpr std::array kTypeNames{
    "application_information",
    "background_image",
    "bgm",
    "character",
    "gacha_banner",
    "gacha_button",
    "skill",
    "skill_extend",
    "skill_data",
    "master_card_data",
    "master_card_level",
    "master_composition_event",
    "master_evolution_item",
    "master_item_card",
    "master_special_stage",
    "master_special_stage_event",
    "master_special_stage_condition",
    "master_stage",
    "master_stage_event",
    "master_user_level",
    "master_mission",
    "master_special_week_day_stage_condition",
    "master_footer_tips",
    "mesh",
    "client_battle",
    "client_ui",
    "quest_banner",
    "master_game_tips",
    "master_stage_ticket",
    "stage_ticket",
    "twitter_image",
};
static_assert(kFirstNamedType + kTypeNames.size() == ResourceController::kEveryType);

constexpr const char* kTutorialName = "tutorial";

}  // namespace

ResourceController::ResourceController() = default;
ResourceController::~ResourceController() = default;

ResourceController* ResourceController::getInstance() {
    static auto* const instance = new ResourceController;
    return instance->initialised_ || instance->initialize() ? instance : nullptr;
}

bool ResourceController::initialize() {
    using util::GlobalNtyPool;
    const TamselKeyVanto::TamselKey* const key = TamselKeyVanto::getResourceKey();
    initialised_ = key->context && succeeded(GlobalNtyPool::initalize(key));
    if (initialised_)
        GlobalNtyPool::purgeLocalCacheAll(nullptr, util::GNP::PURGE_FILES | util::GNP::PURGE_REGISTRATION);
    return initialised_;
}

const char* ResourceController::type2TypeName(RESOURCE_TYPE type) {
    return type >= kFirstNamedType && type < kEveryType ? kTypeNames[type - kFirstNamedType] : nullptr;
}

ResourceController::RESOURCE_TYPE ResourceController::typeName2Type(std::string_view name) {
    const auto found = std::ranges::find(kTypeNames, name);
    if (found == kTypeNames.end()) return kUnknownType;
    return static_cast<RESOURCE_TYPE>(kFirstNamedType + (found - kTypeNames.begin()));
}

const char* ResourceController::subType2SubTypeName(RESOURCE_SUB_TYPE subType) {
    return subType == kTutorial ? kTutorialName : nullptr;
}

ResourceController::RESOURCE_SUB_TYPE ResourceController::subTypeName2SubType(std::string_view name) {
    return name == kTutorialName ? kTutorial : kUnknownSubType;
}
