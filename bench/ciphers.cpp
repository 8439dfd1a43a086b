// The framework's ciphers and checksum beside the same work in OpenSSL and zlib: every resource that the game
// reads passes through one of them.
#include <benchmark/benchmark.h>
#include <openssl/evp.h>
#include <openssl/provider.h>
#include <zlib.h>

#include <vector>

#include "framework/core/data/checksum.h"
#include "framework/core/data/md159.h"

namespace {

constexpr std::uint32_t length = 1 << 20;
constexpr unsigned char keyBytes[32] = {1, 2, 3};

using Framework = int (*)(const tagQV_MD159_CTX_T*, const void*, void*, std::uint32_t);

void framework(benchmark::State& state, Framework decipher) {
    const tamselBase::Data::QV159::TamselKey key(keyBytes, 16);
    std::vector<unsigned char> bytes(length);
    for (auto _ : state) decipher(key.context, bytes.data(), bytes.data(), length);
    state.SetBytesProcessed(state.iterations() * std::int64_t{length});
}

void openssl(benchmark::State& state, const char* name) {
    OSSL_PROVIDER_load(nullptr, "default");
    OSSL_PROVIDER_load(nullptr, "legacy");
    EVP_CIPHER* const cipher = EVP_CIPHER_fetch(nullptr, name, nullptr);
    if (!cipher) return state.SkipWithError("not in this OpenSSL");
    EVP_CIPHER_CTX* const context = EVP_CIPHER_CTX_new();
    EVP_DecryptInit_ex(context, cipher, nullptr, keyBytes, nullptr);
    EVP_CIPHER_CTX_set_padding(context, 0);
    std::vector<unsigned char> bytes(length + 32);
    int written = 0;
    for (auto _ : state) EVP_DecryptUpdate(context, bytes.data(), &written, bytes.data(), length);
    state.SetBytesProcessed(state.iterations() * std::int64_t{length});
    EVP_CIPHER_CTX_free(context);
    EVP_CIPHER_free(cipher);
}

void checksum(benchmark::State& state, bool own) {
    std::vector<unsigned char> bytes(length, 77);
    for (auto _ : state)
        benchmark::DoNotOptimize(own ? QV_adler32(0, bytes.data(), length)
                                     : adler32(0, bytes.data(), length));
    state.SetBytesProcessed(state.iterations() * std::int64_t{length});
}

}  // namespace

BENCHMARK_CAPTURE(framework, block16, QV_MD159_decrypt_ex);
BENCHMARK_CAPTURE(openssl, block16, "AES-128-ECB");
BENCHMARK_CAPTURE(framework, block8, QV_MD144_decrypt_ex);
BENCHMARK_CAPTURE(openssl, block8, "BF-ECB");
BENCHMARK_CAPTURE(framework, stream,
                  [](const tagQV_MD159_CTX_T* key, const void* in, void* out, std::uint32_t count) {
                      return QV_MD40_round_bytes(const_cast<tagQV_MD159_CTX_T*>(key), in, out, count);
                  });
BENCHMARK_CAPTURE(openssl, stream, "RC4");
BENCHMARK_CAPTURE(checksum, framework, true);
BENCHMARK_CAPTURE(checksum, zlib, false);
