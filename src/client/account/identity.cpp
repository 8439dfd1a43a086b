#include "client/account/identity.h"

#include "client/storage/database_connector.h"
#include "client/storage/personal_database.h"
#include "client/storage/zq_common_data.h"
#include "phone/device/sdkbox/plugin_facebook.h"

void forgetIdentity() {
    sdkbox::PluginFacebook::logout();

    // All or nothing: half an identity would lead home without a session.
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
