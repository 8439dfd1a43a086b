#include "framework/core/data/envelope_texts.h"

#include "framework/core/data/qef_envelope.h"

namespace tamselBase::Data {

namespace {

std::optional<std::string> convert(decltype(QEF_int_encode)& step, const tagQV_MD159_CTX_T* key,
                                   std::string_view bytes) {
    QEF_STREAM_T* envelope = nullptr;
    if (!key || bytes.size() > INT32_MAX || QEF_new(&envelope, key) != QEF_RESULT_OK) return std::nullopt;
    std::optional<std::string> result;
    if (step(envelope, bytes.data(), static_cast<std::uint32_t>(bytes.size())) == QEF_RESULT_OK)
        result = envelope->output.text();
    QEF_delete(&envelope);
    return result;
}

}  // namespace

std::optional<std::string> sealEnvelope(const tagQV_MD159_CTX_T* key, std::string_view payload) {
    return convert(QEF_int_encode, key, payload);
}

std::optional<std::string> openEnvelope(const tagQV_MD159_CTX_T* key, std::string_view envelope) {
    return convert(QEF_int_decode, key, envelope);
}

}  // namespace tamselBase::Data
