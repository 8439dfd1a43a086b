// How long a player waits from the start of the program until the stage stands, beside a bare window with a
// GL context and one cleared frame. Each start is a process of its own, the two kinds in turn; both load the
// libraries of the whole game, which a program with nothing but the window would save.
#include <SDL.h>
#include <benchmark/benchmark.h>
#include <spawn.h>
#include <sys/wait.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <vector>

#include "engine/draw/gl_state.h"
#include "framework/core/temporary_folder.h"
#include "phone/device/profile.h"
#include "phone/window/running_phone.h"

extern char** environ;

namespace {

int openBareWindow() {
    SDL_Init(SDL_INIT_VIDEO);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 2);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_Window* const window = SDL_CreateWindow("bare", 0, 0, 640, 1136, SDL_WINDOW_OPENGL);
    if (!window || !SDL_GL_CreateContext(window)) return 1;
    glClear(GL_COLOR_BUFFER_BIT);
    SDL_GL_SwapWindow(window);
    glFinish();
    return 0;
}

int openStage(const char* profile) {
    phone::window::RunningPhone phone(phone::device::loadProfile(profile), {.visible = false});
    if (!phone.start()) return 1;
    phone.frame();
    glFinish();
    std::_Exit(0);
}

double millisecondsOf(const std::string& kind, const std::string& profile) {
    std::string program = "/proc/self/exe", first = kind, second = profile;
    char* const arguments[] = {program.data(), first.data(), second.data(), nullptr};
    const auto begin = std::chrono::steady_clock::now();
    pid_t process = 0;
    int status = 1;
    if (posix_spawn(&process, program.c_str(), nullptr, nullptr, arguments, environ) == 0)
        waitpid(process, &status, 0);
    if (status != 0) std::fprintf(stderr, "%s did not start\n", kind.c_str());
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - begin).count();
}

double median(std::vector<double> values) {
    std::nth_element(values.begin(), values.begin() + std::ptrdiff_t(values.size() / 2), values.end());
    return values[values.size() / 2];
}

void start(benchmark::State& state) {
    const TemporaryFolder profile;
    std::vector<double> stage, bare;
    for (auto _ : state) {
        bare.push_back(millisecondsOf("bare", ""));
        stage.push_back(millisecondsOf("stage", profile.path()));
    }
    state.counters["stage_ms"] = median(stage);
    state.counters["bare_ms"] = median(bare);
    state.counters["ratio"] = median(stage) / median(bare);
}
BENCHMARK(start)->Iterations(31)->Unit(benchmark::kMillisecond);

}  // namespace

int main(int count, char** arguments) {
    SDL_setenv("SDL_VIDEODRIVER", "offscreen", 0);
    const std::string kind = count == 3 ? arguments[1] : "";
    if (kind == "bare") std::_Exit(openBareWindow());
    if (kind == "stage") return openStage(arguments[2]);
    benchmark::Initialize(&count, arguments);
    benchmark::RunSpecifiedBenchmarks();
    return 0;
}
