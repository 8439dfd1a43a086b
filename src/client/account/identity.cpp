#include "client/account/identity.h"

#include "client/account/platform_login.h"
#include "client/base/plm_data.h"
#include "client/data/cache_update_manager.h"
#include "client/storage/database_connector.h"
#include "client/storage/personal_database.h"
#include "client/storage/zq_common_data.h"
#include "phone/device/sdkbox/plugin_facebook.h"

void storeLogin(const std::string& username, const std::string& password, const std::string& uuid) {
    DatabaseConnector database;
    database.begin();
    updateStoredLogin(username, password);
    PersonalDatabase* const player = PersonalDatabase::getInstance();
    player->setInstall(plm::kByPassword);
    if (!uuid.empty()) player->setUUID(uuid);
}

void storeFacebookLogin(const std::string& uuid) {
    DatabaseConnector database;
    database.begin();
    PersonalDatabase* const player = PersonalDatabase::getInstance();
    player->setUUID(uuid);
    player->setFacebook(plm::kByFacebook);
    player->setInstall(plm::kByFacebook);
}

void updateStoredLogin(const std::string& username, const std::string& password) {
    DatabaseConnector database;
    database.begin();
    PersonalDatabase::getInstance()->setUsername(username);
    PersonalDatabase::getInstance()->setPassword(password);
}

void deleteIdentity() {
    sdkbox::PluginFacebook::logout();
    plmData::getInstance()->clearData();

    // Delete everything in one transaction. With a partly deleted identity, the game would open the home
    // screen without a session.
    DatabaseConnector database;
    database.begin();
    PersonalDatabase* const player = PersonalDatabase::getInstance();
    player->setSession("");
    player->setUUID("");
    player->setUsercode("");
    player->setFacebook("");
    player->setUsername("");
    player->setPassword("");
    player->setTutorialUUID("");
    player->setParentUUID("");
    ZQCommonData::getInstance()->resetTutorialDatabase();
}

void resetUserData() {
    DatabaseConnector database;
    database.begin();
    PersonalDatabase::getInstance()->setInstall("");
    deleteIdentity();  // also commits the change above
    CacheUpdateManager::getInstance()->resetCache();
}
