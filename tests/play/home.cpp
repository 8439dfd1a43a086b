#include "play/home.h"

#include "client/base/plm_data.h"
#include "client/storage/personal_database.h"
#include "scenes/boot/start_scene.h"
#include "scenes/home/my_page/my_page_view_scene.h"
#include "server/frame/files.h"

namespace play {

namespace {

constexpr float kWholeWay = 120;  // seconds of patience

LocalServer::Player prepared(LocalServer& server, const AtHome::Options& options) {
    const LocalServer::Player account = server.makePlayer();
    if (options.prepare) options.prepare(server, account);
    return account;
}

}  // namespace

Setup phoneFor(const LocalServer& server, const std::string& language) {
    return {.settings = server.settingsFile(), .options = {"--language", language}};
}

void signIn(Player& player, const LocalServer::Player& account) {
    player.inside(
        [](const std::string& username, const std::string& password, const std::string& uuid) {
            PersonalDatabase* const stored = PersonalDatabase::getInstance();
            stored->setUsername(username);
            stored->setPassword(password);
            stored->setInstall("loginnm");
            stored->setUUID(uuid);
        },
        account.username, account.password, account.uuid);
}

void passTitle(Player& player) {
    player.inside([] { StartScene::sSkipFlag = MyPageViewScene::sUserLogin = true; });
}

void goHome(Player& player, Line line) {
    passTitle(player);
    player.waitForScene(kHomeScene, kWholeWay, line);
}

std::string translated(Player& player, const std::string& english) {
    if (!player.inside([] { return plmData::getInstance()->isThai(); })) return english;
    const auto file = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "server_data/thai.json";
    return server::Json::parse(server::readFile(file)).value()[english].text();
}

AtHome::AtHome(const Options& options)
    : server(kWithGameContent),
      account(prepared(server, options)),
      player(phoneFor(server, options.language)) {
    signIn(player, account);
    goHome(player);
    account.session = player.inside([] { return PersonalDatabase::getInstance()->getSession(); });
}

}  // namespace play
