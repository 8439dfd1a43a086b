// Small helpers around OpenSSL for code that speaks TLS on a socket of its own. The web requests don't need
// them: libcurl does its TLS itself.
// Offered by the library; this game does not call it.
#pragma once

#include <openssl/ssl.h>

#include <cstdint>

enum QV_SSL_KIND : int {
    QV_SSL_KIND_SSL2 = 0,  // as the next no longer offered by the library: no context
    QV_SSL_KIND_SSL3 = 1,
    QV_SSL_KIND_TLS1 = 2,
    QV_SSL_KIND_NEGOTIATE = 3,  // the best that both sides speak
};

void QV_ssl_init();
void QV_ssl_free();

// Option bits as SSL_CTX_set_options takes them; ciphers may be null. Null for a failure.
SSL_CTX* QV_ssl_create_ssl_ctx(int kind, std::uint64_t options, const char* ciphers);
void QV_ssl_delete_ssl_ctx(SSL_CTX* context);
// 1 or 0. The file's certificate becomes the context's own and a trusted one.
int QV_ssl_load_ca(SSL_CTX* context, const char* path, int depth);
// 1 or 0, also when the key does not belong to the context's certificate. The pass phrase may be null.
int QV_ssl_load_private_key(SSL_CTX* context, const char* path, const char* pass);

// The number of characters; the text is closed with a zero when it is shorter than the buffer.
int QV_ssl_asn1time_to_string(const ASN1_TIME* time, char* buffer, int length);
// Of a connection, or the thread's oldest error when it is null.
unsigned long QV_ssl_get_last_error(SSL* connection, int result);
// The text lives until the thread's next call.
void QV_ssl_error_to_string(unsigned long code, char** text);
