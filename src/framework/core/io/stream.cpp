#include "framework/core/io/stream.h"

#include <utility>

#include "framework/core/platform/result.h"

namespace tamselBase::IO {

std::int64_t Stream::read(void*, std::uint32_t, std::uint32_t) {
    return -1;
}
std::int64_t Stream::write(const void*, std::uint32_t, std::uint32_t) {
    return -1;
}
std::int64_t Stream::seek(std::int64_t, tagSEEK_ORIGIN) {
    return -1;
}
std::int64_t Stream::getPosition() {
    return -1;
}
std::int64_t Stream::getLength() {
    return -1;
}
int Stream::queryInterface(const _tagQV_IID&, void**) {
    return kResultFailed;
}

void Stream::dispose() {
    close();
    delete this;
}

}  // namespace tamselBase::IO

void QVCloseStream(tamselBase::IO::Stream** stream) {
    if (!stream || !*stream) return;
    std::exchange(*stream, nullptr)->dispose();
}
