// Who the player is on this device: the account at the publisher, the keys of the game, the first run's
// progress. GL thread.
#pragma once

#include <string>

// Each stores all of it or nothing. `uuid` is the publisher's user id, under which the game's server knows
// the player; an empty one leaves the stored one.
void storeLogin(const std::string& username, const std::string& password, const std::string& uuid = {});
void storeFacebookLogin(const std::string& uuid);
// Another name and password for the same player.
void updateStoredLogin(const std::string& username, const std::string& password);

// Out of Facebook and the publisher's platform, and all of it emptied but the kind of login, which the next
// title asks for. Language and settings stay.
void deleteIdentity();
// That too, and all that was fetched for the player: the next title greets a new one.
void resetUserData();
