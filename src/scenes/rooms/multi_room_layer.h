// What the waiting room shows: four slots with the members' units and names, their hit points, and the host's
// start button or a guest's notice to wait. The scene fills the slots; a slot is 0 to 3.
#pragma once

#include <string>

#include "app/widgets/buttons.h"
#include "client/data/unit_records.h"
#include "engine/scene/layer.h"

class ZQLabelTTF;

class MultiRoomLayer : public engine::Layer {
public:
    static MultiRoomLayer* create();

    // All that depends on the player's role and on the kind of invitation.
    void show(engine::MenuItem::Handler start);
    // A button that is switched on pulses. Nothing for a guest.
    void setStartable(bool on);

    void mRemoveMenberAll();
    // `owner` counts the members. Gives the unit's icon; null when there is none.
    engine::Node* mCreateRoomMenber(const UserCardInfo& card, int owner, int slot);
    void mCreateNicname(const std::string& text, int slot);
    // "Now open".
    void mCreateAcceptStr(int slot);
    void mCreateIcon(int slot, bool friendMark, bool ownMeshMark);
    void mCreateTotalHp(std::int64_t total);

private:
    void mShowGotoQuestButton(engine::MenuItem::Handler start);
    void mShowWaitingPane();
    void showLineSendButton();
    void showWatchwordPane();
    void sendLineMessage(engine::Object*);
    void mRemoveMenber(int slot);
    ZQLabelTTF* createNameLabel(const std::string& text, int slot);

    ZQButton* startButton = nullptr;  // in a menu, which is a child
};
