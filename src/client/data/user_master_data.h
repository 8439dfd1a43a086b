// The master data of the player's ranks: experience, stamina and friends of each. Read after the resource
// download; while it counts as unread it knows no rank. GL thread only.
#pragma once

class UserMasterData {
public:
    // Reads the master unless it is read. setInitializeFlag(false) makes it read it again.
    static void initialize();
    static void setInitializeFlag(bool isRead);

    static int getMaxUserRank();
    // The total experience at which the next rank starts, and how much of it belongs to this rank; -1 for an
    // unknown rank.
    static int getNextUserRankExp(int rank);
    static int getNextUserRankExpRelative(int rank);
    // 0 for an unknown rank.
    static int getMaxStamina(int rank);
    static int getMaxFellows(int rank);
};
