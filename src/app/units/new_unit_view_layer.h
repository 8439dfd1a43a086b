// Presents a unit that the player has for the first time: its picture, its stars, its name and its skill, and
// then its detail. Battle results and summons put it in the middle of the screen, start it, pass a tap on as
// `viewDetail` once it has ended, and remove it when they are told.
#pragma once

#include <cstdint>

#include "app/widgets/zqss_player.h"
#include "client/data/unit_records.h"
#include "engine/scene/layer.h"

class NewUnitViewLayer : public engine::Layer, public ZQSSPlayerDelegate {
public:
    class UnitViewFinishHandler {
    public:
        virtual ~UnitViewFinishHandler() = default;
        // Once: the detail has been tapped away, and the screen is black.
        virtual void gachaUnitViewFinish() = 0;
    };

    enum Tag { kUnitTag, kNameTag, kStarsTag, kDetailTag, kFadeTag, kSkillTag, kSkillNameTag };

    // Null for a unit that is not cached. The handler is not owned and may be null.
    static NewUnitViewLayer* create(std::uint64_t userCardId, UnitViewFinishHandler* handler);
    using Layer::init;
    bool init(std::uint64_t userCardId, UnitViewFinishHandler* handler);

    void start();
    bool isStart() const;
    // The last star has landed.
    bool isEnd() const { return ended_; }
    // Nothing while it is open.
    virtual void viewDetail();

    void onUserData(SSPlayer* player, SSUserDataEventArgs* args) override;

protected:
    void closeUnitDetail();

    UserCardInfo unit_;

private:
    void addAnimation(const std::string& file, int tag, const SSPlayer::Replacements& replacements = {});
    void initSkillEffect(const UserCardInfo& unit);
    // False when it is missing.
    bool playAnimation(int tag);
    void startStars();
    // Shows the hint "Tap to go on", because a tap opens the detail from now on.
    void end();
    void fadeEnd();

    UnitViewFinishHandler* handler_ = nullptr;
    bool ended_ = false;
};
