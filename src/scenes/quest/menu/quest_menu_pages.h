// The three pages of the quest menu: how to play, whom to invite, which kind of quest. They show buttons,
// slide in and out, and tell their owner what was pressed. `done` follows the first thing that moves.
#pragma once

#include <vector>

#include "app/widgets/exclusive_taps.h"
#include "engine/scene/layer.h"
#include "engine/ui/menu.h"

class QuestPlayTypeSelectCallback {
public:
    virtual ~QuestPlayTypeSelectCallback() = default;
    virtual void pressedSinglePlay() = 0;
    virtual void pressedMultiHostPlay() = 0;
    virtual void pressedMultiGuestPlay() = 0;
};

class QuestInvitationSelectCallback {
public:
    virtual ~QuestInvitationSelectCallback() = default;
    virtual void pressedGPSInvite() = 0;
    virtual void pressedLINEInvite() = 0;
};

class QuestTypeSelectLayerCallback {
public:
    virtual ~QuestTypeSelectLayerCallback() = default;
    virtual void pressedNormalQuest() = 0;
    virtual void pressedSpecialQuest() = 0;
    virtual void pressedTicketQuest() = 0;
};

class QuestMenuPage : public engine::Layer {
public:
    virtual void playInAnimation(float delay, engine::FiniteAction* done) = 0;
    virtual void playOutAnimation(engine::FiniteAction* done) = 0;
};

// Single play on the left, hosting and joining on the right.
class QuestPlayTypeSelectLayer : public QuestMenuPage {
public:
    static QuestPlayTypeSelectLayer* create(QuestPlayTypeSelectCallback& owner);

    void playInAnimation(float delay, engine::FiniteAction* done) override;
    void playOutAnimation(engine::FiniteAction* done) override;
    // The guest's button wears a badge while the launch link holds an invitation.
    void updateInviteNotice();
    // At rest.
    engine::Rect getSingleButtonRect() const;

private:
    void build();
    void selectSinglePlay(engine::Object*);
    void selectMultiHostPlay(engine::Object*);
    void selectMultiGuestPlay(engine::Object*);

    QuestPlayTypeSelectCallback* owner_ = nullptr;
    MenuItemExclusiveController taps_;
    // Its descendants.
    engine::Menu *singleMenu_ = nullptr, *multiMenu_ = nullptr;
    ZQButton *singleButton_ = nullptr, *guestButton_ = nullptr;
};

// A title that comes from the left, and a column of buttons that come from the right, one after the other.
class QuestColumnPage : public QuestMenuPage {
public:
    void playInAnimation(float delay, engine::FiniteAction* done) override;
    void playOutAnimation(engine::FiniteAction* done) override;

protected:
    // The column's middle is at height `y`.
    void build(const char* title, const std::vector<engine::MenuItem*>& buttons, float y, float gap);
    // In the page, at rest.
    engine::Rect rectOfFirstButton() const;

private:
    struct Part {
        engine::Node* node = nullptr;  // a descendant
        engine::Point home;
        // Out of sight to the left (-1) or the right (1).
        engine::Point away(float side) const;
    };

    Part title_;
    std::vector<Part> buttons_;
};

class QuestInvitationSelectLayer : public QuestColumnPage {
public:
    static QuestInvitationSelectLayer* create(QuestInvitationSelectCallback& owner);

private:
    void selectGPS(engine::Object*);
    void selectLINE(engine::Object*);

    QuestInvitationSelectCallback* owner_ = nullptr;
};

class QuestTypeSelectLayer : public QuestColumnPage {
public:
    // The ticket's button is grey unless a ticket for an open stage is held.
    static QuestTypeSelectLayer* create(QuestTypeSelectLayerCallback& owner);
    engine::Rect getNormalButtonRect() const { return rectOfFirstButton(); }

private:
    void selectNormalQuest(engine::Object*);
    void selectSpecialQuest(engine::Object*);
    void selectTicketQuest(engine::Object*);

    QuestTypeSelectLayerCallback* owner_ = nullptr;
};
