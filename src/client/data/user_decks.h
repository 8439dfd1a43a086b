// The player's decks as the server last told them, and a deck's way to its units in the unit cache. GL thread
// only.
#pragma once

#include <cstdint>
#include <set>
#include <vector>

#include "client/data/unit_records.h"

class UserDeckData {
public:
    static UserDeckData* getInstance();

    // Takes the reply's array, without the decks that have no id. An empty array changes nothing.
    void setDecksData(JSON::Value decks);
    // For the screen that edits them.
    void replaceDecks(std::vector<UserDeckInfo> decks) { decks_ = std::move(decks); }
    void clearDeckData() { decks_.clear(); }

    // In the server's order.
    std::vector<UserDeckInfo> copyDeckDataAll() const { return decks_; }
    // Leaves `deck` as it is when there is none of this id.
    void copyDeckData(UserDeckInfo& deck, int deckId) const;

    bool getUpdateNeeded() const { return updateNeeded_; }
    void setUpdateNeeded(bool needed) { updateNeeded_ = needed; }

private:
    std::vector<UserDeckInfo> decks_;
    bool updateNeeded_ = true;
};

class UserDeck {
public:
    enum kDeckPosition : int { kLeader = 1, kSecond = 2, kThird = 3 };

    explicit UserDeck(const UserDeckInfo& deck) : deck_(deck) {}

    // The cache's first unit stands in for one that is not cached; an empty record when there is none at all.
    const UserCardInfo& mGetDeckUnit(kDeckPosition position) const;
    std::vector<UserCardInfo> mGetDeckUnits() const;
    std::set<std::uint64_t> mGetDeckUnitIds() const;

private:
    UserDeckInfo deck_;
};
