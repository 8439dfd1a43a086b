// One start of a known player on a new phone, from the first frame to the home screen, at the real pace.
// Prints its time line, and each frame that takes more than three times the median with what it did. "plain":
// the worst frame that neither builds nor writes, beside its scene's median. "building": the frames that
// bring a scene or pictures, beside as many median frames and the decoding of those pictures.
#include <SDL.h>

#include <fstream>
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
#include "pictures_read.h"
#include "scenes/boot/start_scene.h"
#include "support/local_server.h"
#include "support/temporary_folder.h"

namespace {

using Clock = std::chrono::steady_clock;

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

// By this thread, to files.
long bytesWritten() {
    std::ifstream counts("/proc/thread-self/io");
    std::string name;
    long count = 0;
    while (counts >> name >> count && name != "write_bytes:") {
    }
    return count;
}

struct Frame {
    std::string scene;
    double cost;  // milliseconds
    bool bringsScene;
    std::set<std::string> pictures;
    long written;  // bytes

    bool builds() const { return bringsScene || !pictures.empty(); }
};

double medianOf(const std::vector<Frame>& frames, const std::string& scene) {
    std::vector<double> costs;
    for (const Frame& frame : frames)
        if (frame.scene == scene && !frame.builds()) costs.push_back(frame.cost);
    if (costs.empty()) return 0;
    std::ranges::sort(costs);
    return costs[costs.size() / 2];
}

void judge(benchmark::State& state, const std::vector<Frame>& frames) {
    double worstPlain = 0, building = 0, bound = 0;
    for (const Frame& frame : frames) {
        const double median = medianOf(frames, frame.scene);
        const Clock::time_point begin = Clock::now();
        bench::decode(frame.pictures);
        const double decoding = millisecondsSince(begin);
        if (frame.builds()) {
            building += frame.cost;
            bound += median + decoding;
        } else if (frame.written == 0) {
            worstPlain = std::max(worstPlain, frame.cost / median);
        }
        if (frame.cost > 3 * median)
            std::printf("%-24s frame of %4.1f ms: %2zu pictures that decode in %4.1f ms, %5ld KB written\n",
                        frame.scene.c_str(), frame.cost, frame.pictures.size(), decoding,
                        frame.written / 1024);
    }
    state.counters["plain"] = worstPlain;
    state.counters["building"] = building / bound;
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

    // The driver compiles the shaders in the first frame; bench/start.cpp measures that one.
    engine::Director::shared().setSeen(true);
    const Clock::time_point begin = Clock::now();
    phone.frame();
    glFinish();

    std::vector<Frame> frames;
    bench::PicturesRead read;
    for (auto _ : state) {
        for (std::string scene = sceneOnTop(), step; !scene.starts_with("MyPage");) {
            phone.awaitNextFrame();
            engine::Director::shared().setSeen(true);
            const long written = bytesWritten();
            const Clock::time_point frameBegin = Clock::now();
            phone.frame();
            glFinish();
            const double cost = millisecondsSince(frameBegin);

            const std::string before = std::exchange(scene, sceneOnTop());
            frames.push_back({before, cost, before != scene, read.takeNames(), bytesWritten() - written});
            if (const std::string now = scene + " " + requestUnderWay(); std::exchange(step, now) != now)
                std::printf("%6.0f ms  %s\n", millisecondsSince(begin), now.c_str());
            bench::require(millisecondsSince(begin) < 60'000, "the way home");
        }
    }
    judge(state, frames);
}
BENCHMARK(boot)->Iterations(1)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace

int main(int count, char** arguments) {
    SDL_setenv("SDL_VIDEODRIVER", "offscreen", 0);
    benchmark::Initialize(&count, arguments);
    benchmark::RunSpecifiedBenchmarks();
    return 0;
}
