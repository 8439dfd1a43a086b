// One start of a known player on a new phone, from the first frame to the home screen, at the real pace.
// Prints its time line, and for each scene how the worst frame that builds no other stands to the median.
#include <SDL.h>

#include <map>
#include <string>
#include <typeinfo>

#include "app/scene/qv_scene.h"
#include "client/http/http_connector.h"
#include "client/http/http_connector_table.h"
#include "client/storage/personal_database.h"
#include "compare.h"
#include "engine/draw/gl_state.h"
#include "engine/scene/director.h"
#include "phone/device/profile.h"
#include "phone/window/running_phone.h"
#include "scenes/boot/start_scene.h"
#include "support/local_server.h"
#include "support/temporary_folder.h"

namespace {

using Clock = std::chrono::steady_clock;

constexpr double kFrame = 1000.0 / 60;  // milliseconds

double millisecondsSince(Clock::time_point begin) {
    return std::chrono::duration<double, std::milli>(Clock::now() - begin).count();
}

std::string sceneOnTop() {
    const std::string mangled = typeid(*tamselBase::QVSceneBaseLayer::top()).name();
    return mangled.substr(mangled.find_first_not_of("0123456789"));
}

// The last word of its address.
std::string requestUnderWay() {
    const auto lock = HttpConnectorTable::lock();
    if (HttpConnectorTable::getConnectorList().empty()) return "";
    const std::string& url = HttpConnectorTable::getConnectorList().front()->url;
    const std::string path = url.substr(0, url.find('?'));
    return path.substr(path.rfind('/'));
}

void boot(benchmark::State& state) {
    LocalServer server({.content = LocalServer::Content::game});
    const LocalServer::Player account = server.makePlayer();
    tamselBase::settings::setServiceSettings(server.settings());
    const TemporaryFolder profile;
    phone::window::RunningPhone phone(phone::device::loadProfile(profile.path()), {.visible = false});
    bench::require(phone.start(), "the start");
    PersonalDatabase::getInstance()->setUsername(account.username);
    PersonalDatabase::getInstance()->setPassword(account.password);
    PersonalDatabase::getInstance()->setUUID(account.uuid);
    StartScene::sSkipFlag = true;

    std::map<std::string, std::vector<double>> frames;  // by scene
    const Clock::time_point begin = Clock::now();
    for (auto _ : state) {
        for (std::string scene = sceneOnTop(), step; !scene.starts_with("MyPage");) {
            engine::Director::shared().setSeen(true);
            const Clock::time_point frameBegin = Clock::now();
            phone.frame();
            glFinish();
            const double cost = millisecondsSince(frameBegin);

            if (sceneOnTop() == scene) frames[scene].push_back(cost);
            scene = sceneOnTop();
            if (const std::string now = scene + " " + requestUnderWay();
                std::exchange(step, now) != now || cost > kFrame)
                std::printf("%6.0f ms  %-32s frame of %.1f ms\n", millisecondsSince(begin), now.c_str(),
                            cost);
            bench::require(millisecondsSince(begin) < 60'000, "the way home");
            phone.awaitNextFrame();
        }
    }
    for (auto& [scene, costs] : frames) {
        std::ranges::sort(costs);
        state.counters[scene] = costs.back() / costs[costs.size() / 2];
    }
    state.counters["limit"] = 3;
}
BENCHMARK(boot)->Iterations(1)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace

int main(int count, char** arguments) {
    SDL_setenv("SDL_VIDEODRIVER", "offscreen", 0);
    benchmark::Initialize(&count, arguments);
    benchmark::RunSpecifiedBenchmarks();
    return 0;
}
