#include "client/data/user_decks.h"

#include "client/data/unit_cache.h"

UserDeckData* UserDeckData::getInstance() {
    static UserDeckData _singleton;
    return &_singleton;
}

void UserDeckData::setDecksData(JSON::Value decks) {
    if (JSON::elements(decks).empty()) return;
    decks_.clear();
    for (const JSON::Value json : JSON::elements(decks)) {
        UserDeckInfo deck;
        GameStruct::createUserDeckInfo(json, deck);
        if (deck.deck_id != 0) decks_.push_back(deck);
    }
}

void UserDeckData::copyDeckData(UserDeckInfo& deck, int deckId) const {
    for (const UserDeckInfo& held : decks_)
        if (held.deck_id == static_cast<std::uint64_t>(deckId)) deck = held;
}

const UserCardInfo& UserDeck::mGetDeckUnit(kDeckPosition position) const {
    static const UserCardInfo nobody;
    const UnitCache& cache = *UnitCache::getInstance();
    if (position >= kLeader && position <= kThird)
        if (const UserCardInfo* const unit = cache.getCacheByID(deck_.cards[position - kLeader]))
            return *unit;
    return cache.hasCache() ? cache.getCache().begin()->second : nobody;
}

std::vector<UserCardInfo> UserDeck::mGetDeckUnits() const {
    return {mGetDeckUnit(kLeader), mGetDeckUnit(kSecond), mGetDeckUnit(kThird)};
}

std::set<std::uint64_t> UserDeck::mGetDeckUnitIds() const {
    return {mGetDeckUnit(kLeader).id, mGetDeckUnit(kSecond).id, mGetDeckUnit(kThird).id};
}
