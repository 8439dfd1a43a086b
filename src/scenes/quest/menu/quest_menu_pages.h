// The three pages of the quest menu: play mode, invitations, and quest type. The pages slide in and out, and
// notify their owner when a button is pressed. `done` runs when the first element of the page has stopped
// moving. Other elements may still be moving.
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

// The first page: single play on the left, hosting and joining on the right.
class QuestPlayTypeSelectLayer : public QuestMenuPage {
public:
    static QuestPlayTypeSelectLayer* create(QuestPlayTypeSelectCallback& owner);

    void playInAnimation(float delay, engine::FiniteAction* done) override;
    void playOutAnimation(engine::FiniteAction* done) override;
    // Shows a badge on the guest button if the launch link contains an invitation.
    void updateInviteNotice();
    // Returns the area of the button in its final position.
    engine::Rect getSingleButtonRect() const;

private:
    void build();
    void selectSinglePlay(engine::Object*);
    void selectMultiHostPlay(engine::Object*);
    void selectMultiGuestPlay(engine::Object*);

    QuestPlayTypeSelectCallback* owner_ = nullptr;
    MenuItemExclusiveController taps_;
    // Descendant nodes of the page.
    engine::Menu *singleMenu_ = nullptr, *multiMenu_ = nullptr;
    ZQButton *singleButton_ = nullptr, *guestButton_ = nullptr;
};

// A page whose title slides in from the left, and whose buttons slide in from the right, one after the other.
class QuestColumnPage : public QuestMenuPage {
public:
    void playInAnimation(float delay, engine::FiniteAction* done) override;
    void playOutAnimation(engine::FiniteAction* done) override;

protected:
    // Creates the title and the buttons. `y` is the vertical position of the column's centre.
    void build(const char* title, const std::vector<engine::MenuItem*>& buttons, float y, float gap);
    // Returns the area of the first button in its final position, in the page's coordinates.
    engine::Rect rectOfFirstButton() const;

private:
    struct Part {
        engine::Node* node = nullptr;  // a descendant of the page
        engine::Point home;
        // Returns a position outside the window, to the left if `side` is -1 and to the right if it is 1.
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
    // The button for ticket quests is greyed out unless the player has a ticket for an open stage.
    static QuestTypeSelectLayer* create(QuestTypeSelectLayerCallback& owner);
    engine::Rect getNormalButtonRect() const { return rectOfFirstButton(); }

private:
    void selectNormalQuest(engine::Object*);
    void selectSpecialQuest(engine::Object*);
    void selectTicketQuest(engine::Object*);

    QuestTypeSelectLayerCallback* owner_ = nullptr;
};
