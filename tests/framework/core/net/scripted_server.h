// An HTTP server that does exactly what a test wants: it reads one request of each connection and hands it
// to the test's script, which answers, stalls or cuts. Listens on this machine, on a free port.
#pragma once

#include <arpa/inet.h>
#include <netinet/in.h>
#include <openssl/ssl.h>
#include <signal.h>
#include <strings.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <cstdlib>
#include <functional>
#include <string>
#include <string_view>
#include <thread>

class ScriptedServer {
public:
    class Exchange {
    public:
        std::string request;  // head and body as they came

        void send(std::string_view text) {
            if (m_tls) {
                SSL_write(m_tls, text.data(), static_cast<int>(text.size()));
            } else {
                while (!text.empty()) {
                    const auto sent = ::send(m_socket, text.data(), text.size(), MSG_NOSIGNAL);
                    if (sent <= 0) return;
                    text.remove_prefix(sent);
                }
            }
        }
        // Until the client hangs up.
        void stall() {
            char byte;
            while (::recv(m_socket, &byte, 1, 0) > 0) {
            }
        }

    private:
        friend class ScriptedServer;

        void receive() {
            char buffer[4096];
            std::size_t needed = std::string::npos;
            while (request.size() < needed) {
                const auto got = m_tls ? SSL_read(m_tls, buffer, sizeof buffer)
                                       : static_cast<int>(::recv(m_socket, buffer, sizeof buffer, 0));
                if (got <= 0) return;
                request.append(buffer, got);
                const auto end = request.find("\r\n\r\n");
                if (needed != std::string::npos || end == std::string::npos) continue;
                const auto length = request.find("Content-Length: ");
                needed =
                    end + 4 + (length < end ? std::strtoul(request.c_str() + length + 16, nullptr, 10) : 0);
            }
        }

        int m_socket = -1;
        SSL* m_tls = nullptr;
    };
    using Script = std::function<void(Exchange&)>;

    explicit ScriptedServer(Script script, SSL_CTX* tls = nullptr) : m_script(std::move(script)), m_tls(tls) {
        m_listener = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        if (::bind(m_listener, reinterpret_cast<sockaddr*>(&address), size) != 0 ||
            ::listen(m_listener, 64) != 0)
            std::abort();
        ::getsockname(m_listener, reinterpret_cast<sockaddr*>(&address), &size);
        m_port = ntohs(address.sin_port);
        m_thread = std::thread([this] { run(); });
    }
    ~ScriptedServer() {
        m_stop = true;
        ::shutdown(m_listener, SHUT_RDWR);
        m_thread.join();
        ::close(m_listener);
    }

    std::string url(const std::string& path = "/", const std::string& host = "127.0.0.1") const {
        return (m_tls ? "https://" : "http://") + host + ":" + std::to_string(m_port) + path;
    }

private:
    void run() {
        // A client that hangs up is no news; for the rest of the process the signal stays what it is.
        sigset_t pipe;
        sigemptyset(&pipe);
        sigaddset(&pipe, SIGPIPE);
        pthread_sigmask(SIG_BLOCK, &pipe, nullptr);
        while (!m_stop) {
            const int socket = ::accept4(m_listener, nullptr, nullptr, SOCK_CLOEXEC);
            if (socket < 0) continue;
            Exchange exchange;
            exchange.m_socket = socket;
            if (m_tls) {
                exchange.m_tls = SSL_new(m_tls);
                SSL_set_fd(exchange.m_tls, socket);
            }
            if (!m_tls || SSL_accept(exchange.m_tls) == 1) {
                exchange.receive();
                m_script(exchange);
                if (m_tls) SSL_shutdown(exchange.m_tls);
            }
            SSL_free(exchange.m_tls);
            ::close(socket);
        }
    }

    Script m_script;
    SSL_CTX* m_tls;
    int m_listener = -1;
    int m_port = 0;
    std::atomic<bool> m_stop = false;
    std::thread m_thread;
};
