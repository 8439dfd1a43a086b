#include "phone/audio/audio.h"

#include <cmath>
#include <mutex>
#include <optional>

#include "phone/audio/openal/openal_output.h"
#include "phone/log/android_log.h"

namespace phone::audio {

namespace {

std::mutex current_mutex;
std::optional<std::unique_ptr<Output>> current;  // nothing = not opened yet; guarded by current_mutex

}  // namespace

std::unique_ptr<Output> open_output() {
    if (auto output = open_openal_output()) return output;
    log::warn("Audio", "this machine has no sound output; the game goes on in silence");
    return open_silent_output();
}

Output* output() {
    const std::lock_guard lock(current_mutex);
    if (!current) current = open_output();
    return current->get();
}

void use_output(std::unique_ptr<Output> output) {
    const std::lock_guard lock(current_mutex);
    current = std::move(output);
}

float amplitude(int millibels) {
    return millibels <= silent_level ? 0.0f : std::pow(10.0f, static_cast<float>(millibels) / 2000);
}

}  // namespace phone::audio
