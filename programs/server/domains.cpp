#include "server/domains.h"

#include "server/accounts/accounts.h"
#include "server/area/area.h"
#include "server/home/home.h"
#include "server/pages/pages.h"
#include "server/players/players.h"
#include "server/publisher/publisher.h"
#include "server/quests/quests.h"
#include "server/resources/resources.h"
#include "server/rewards/rewards.h"
#include "server/rooms/rooms.h"
#include "server/shop/shop.h"
#include "server/social/social.h"
#include "server/units/units.h"

namespace server {

std::vector<Domain> allDomains() {
    return {
        publisher::domain(), accounts::domain(), resources::domain(), pages::domain(),  players::domain(),
        units::domain(),     social::domain(),   home::domain(),      quests::domain(), rooms::domain(),
        area::domain(),      shop::domain(),     rewards::domain(),
    };
}

}  // namespace server
