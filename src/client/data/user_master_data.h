// The master data of the player's ranks: experience, stamina and maximum number of friends. Read after the
// resource download. Until then, and after setInitializeFlag(false), all ranks are unknown. GL thread only.
#pragma once

class UserMasterData {
public:
    // Reads the master data if it hasn't been read yet. To force a reload, call setInitializeFlag(false)
    // first.
    static void initialize();
    static void setInitializeFlag(bool isRead);

    static int getMaxUserRank();
    // `getNextUserRankExp` returns the total experience at which the next rank starts, and
    // `getNextUserRankExpRelative` the experience to be gained within this rank. Both return -1 if the rank
    // is unknown.
    static int getNextUserRankExp(int rank);
    static int getNextUserRankExpRelative(int rank);
    // `getMaxStamina` and `getMaxFellows` return 0 if the rank is unknown.
    static int getMaxStamina(int rank);
    static int getMaxFellows(int rank);
};
