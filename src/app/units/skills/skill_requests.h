// The three requests that a skill editor asks of the screen under it, with their replies and refusals. The
// screen holds one, passes on what the editor or the detail popup asks, and shows it every reply.
//
//     SkillRequests skills_{this, {.save = kSave, .remove = kRemove, .seal = kSeal,
//                                  .wait = [this](HttpTag) { showLoadingLayer(kWaitingZ); },
//                                  .afterRefusal = [this] { topScene<StartScene>(); }}};
//     void requestSkillEquipCloseFromDetail() override { skills_.save(detail()); }
//     void requestSkillSealed(const SkillListItem* row) override { skills_.seal(row); }
//     void requestSkillRemove(SkillListItem* row) override { skills_.remove(row); }
//
//     skills_.accept(reply);          // in httpSuccessCallback
//     return skills_.explain(reply);  // in httpErrorCallback
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <string>

#include "app/requests/http_jsonloader_delegate.h"
#include "app/units/skills/skill_equip_layer.h"

class UnitDetailLayer;

class SkillRequests {
public:
    // What differs from screen to screen.
    struct Settings {
        HttpTag save, remove, seal;
        // After each request, with its tag. The screen closes its waiting layer itself.
        std::function<void(HttpTag)> wait;
        // When the dialog of a refusal has closed; may be empty. The caches are wrong by then.
        std::function<void()> afterRefusal{};
    };

    template <class Scene>
    SkillRequests(Scene* scene, Settings settings)
        : loader_(scene), scene_(scene), settings_(std::move(settings)) {}

    // ---- Nothing is sent for null.
    void save(const SkillEquipLayer* editor);
    void save(const UnitDetailLayer* detail);
    void remove(SkillListItem* row);
    void seal(const SkillListItem* row);
    void seal(std::uint64_t userSkillId);

    // A success: the caches and the row follow. Does nothing for the screen's other requests.
    void accept(const HttpConnector* reply);
    // A failure. True for a refusal that has a text: that shows.
    bool showRefusal(const HttpConnector* reply);
    // For a screen that does not wait for a seal, when no answer will reach it any more: what was to be
    // sealed counts as gone, and home asks whether it is.
    void clearPendingSeals();

private:
    bool sendSlots(const SkillEquipLayer::SkillEquipHttpParam& slots, HttpTag tag);

    HttpJsonloader* const loader_;
    engine::Node* const scene_;
    const Settings settings_;
    engine::Ref<SkillListItem> pendingRemoval_;
    std::map<std::string, std::uint64_t>
        pendingSeals_;  // by the address of its request: several may be under way
};
