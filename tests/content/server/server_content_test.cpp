#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "support/server_line.h"

namespace {

using server::Json;
using testing::HasSubstr;

TEST(GameContent, CarriesNewPlayersSupportersAndEveryPageThatIsNamed) {
    LocalServer server({.content = LocalServer::Content::game});
    const LocalServer::Player alda = server.makePlayer();
    ServerLine line(server);
    Json named = line.openSession(alda.uuid, alda.platformSession).json;
    named.merge(line.get("/client_requirements/need_update").json)
        .merge({{"recovery_url", server.platformUrl("/account/recovery")},
                {"contact_url", server.platformUrl("/contact")},
                {"invitation_url", server.gameUrl("/invite")}});
    for (const auto& [key, url] : named.members()) {
        if (!key.ends_with("_url")) continue;
        EXPECT_THAT(line.send("GET", url.text()).bytes, HasSubstr("<p>")) << key;
    }

    const Json strangers = line.get("/api/v1/supporters").json["supporters"]["adventurers"];
    EXPECT_GT(strangers.items().size(), 10u);
    for (const Json& stranger : strangers.items()) EXPECT_GT(stranger["card"]["attack"].integer(), 0);
    for (const int element : {2, 3}) {
        line.post("/reset_requests");
        line.openSession(alda.uuid, alda.platformSession);
        line.post("/registers",
                  {{"uuid", alda.uuid}, {"session", alda.platformSession}, {"leader_element", element}});
        line.openSession(alda.uuid, alda.platformSession);
        EXPECT_EQ(line.get("/api/v1/user_active_skills").json["user_active_skills"][0]["element"], element);
    }
}

}  // namespace
