#include "framework/core/net/qv_ssl.h"

#include <openssl/bio.h>
#include <openssl/err.h>

#include <cstring>
#include <memory>
#include <string_view>

namespace {

// The OpenSSL callback that provides the pass phrase. Returns 0 if the pass phrase doesn't fit into the
// buffer.
int copyPassPhrase(char* buffer, int size, int, void* pass) {
    const std::string_view text = static_cast<const char*>(pass);
    if (size < 0 || text.size() > static_cast<std::size_t>(size)) return 0;
    std::memcpy(buffer, text.data(), text.size());
    return static_cast<int>(text.size());
}

}  // namespace

void QV_ssl_init() {
    OPENSSL_init_ssl(OPENSSL_INIT_LOAD_SSL_STRINGS | OPENSSL_INIT_LOAD_CRYPTO_STRINGS, nullptr);
}

// OpenSSL cleans up after itself. Only the calling thread's error queue has to be cleared.
void QV_ssl_free() {
    ERR_clear_error();
}

SSL_CTX* QV_ssl_create_ssl_ctx(int kind, std::uint64_t options, const char* ciphers) {
    if (kind != QV_SSL_KIND_TLS1 && kind != QV_SSL_KIND_NEGOTIATE) return nullptr;
    std::unique_ptr<SSL_CTX, decltype(&SSL_CTX_free)> context(SSL_CTX_new(TLS_method()), SSL_CTX_free);
    if (!context) return nullptr;
    if (kind == QV_SSL_KIND_TLS1 && (SSL_CTX_set_min_proto_version(context.get(), TLS1_VERSION) != 1 ||
                                     SSL_CTX_set_max_proto_version(context.get(), TLS1_VERSION) != 1))
        return nullptr;
    SSL_CTX_set_options(context.get(), options);
    if (ciphers && SSL_CTX_set_cipher_list(context.get(), ciphers) != 1) return nullptr;
    return context.release();
}

void QV_ssl_delete_ssl_ctx(SSL_CTX* context) {
    SSL_CTX_free(context);
}

int QV_ssl_load_ca(SSL_CTX* context, const char* path, int depth) {
    if (!context || !path) return 0;
    if (SSL_CTX_use_certificate_file(context, path, SSL_FILETYPE_PEM) != 1) return 0;
    if (SSL_CTX_load_verify_locations(context, path, nullptr) != 1) return 0;
    SSL_CTX_set_verify_depth(context, depth);
    return 1;
}

int QV_ssl_load_private_key(SSL_CTX* context, const char* path, const char* pass) {
    if (!context || !path) return 0;
    if (pass) {
        SSL_CTX_set_default_passwd_cb(context, copyPassPhrase);
        SSL_CTX_set_default_passwd_cb_userdata(context, const_cast<char*>(pass));
    }
    const bool loaded = SSL_CTX_use_PrivateKey_file(context, path, SSL_FILETYPE_PEM) == 1;
    // Don't keep a pointer to the caller's pass phrase.
    SSL_CTX_set_default_passwd_cb(context, nullptr);
    SSL_CTX_set_default_passwd_cb_userdata(context, nullptr);
    return loaded && SSL_CTX_check_private_key(context) == 1 ? 1 : 0;
}

int QV_ssl_asn1time_to_string(const ASN1_TIME* time, char* buffer, int length) {
    std::memset(buffer, 0, length);
    const std::unique_ptr<BIO, decltype(&BIO_free)> text(BIO_new(BIO_s_mem()), BIO_free);
    if (!text || ASN1_TIME_print(text.get(), time) != 1) return 0;
    const int count = BIO_read(text.get(), buffer, length);
    return count > 0 ? count : 0;
}

unsigned long QV_ssl_get_last_error(SSL* connection, int result) {
    return connection ? static_cast<unsigned long>(SSL_get_error(connection, result)) : ERR_get_error();
}

void QV_ssl_error_to_string(unsigned long code, char** text) {
    static thread_local char buffer[256];
    if (!text) return;
    ERR_error_string_n(code, buffer, sizeof buffer);
    *text = buffer;
}
