#include <thread>

#include "phone/audio/rendered_output.h"

namespace phone::audio {

namespace {

using namespace std::chrono_literals;

// The output for a computer without a sound card. It is silent, but sounds still run and end as usual.
class SilentOutput final : public Output {
public:
    explicit SilentOutput(std::unique_ptr<RenderedOutput> rendered)
        : rendered_(std::move(rendered)), thread_([this](const std::stop_token& stop) {
              const auto start = std::chrono::steady_clock::now();
              while (!stop.stop_requested()) {
                  std::this_thread::sleep_for(10ms);
                  const auto passed = std::chrono::duration_cast<std::chrono::milliseconds>(
                      std::chrono::steady_clock::now() - start);
                  rendered_->render(passed - rendered_->now());
              }
          }) {}

    std::unique_ptr<Player> create(const Source& source, Events events) override {
        return rendered_->create(source, std::move(events));
    }

private:
    const std::unique_ptr<RenderedOutput> rendered_;
    const std::jthread thread_;
};

}  // namespace

std::unique_ptr<Output> openSilentOutput() {
    auto rendered = openRenderedOutput(8000);
    return rendered ? std::make_unique<SilentOutput>(std::move(rendered)) : nullptr;
}

}  // namespace phone::audio
