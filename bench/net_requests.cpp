// 1,000 small HTTP requests as jobs of the job thread, beside libcurl alone with the same options.
// "ratio" should stay below 1.1.
#include <arpa/inet.h>
#include <benchmark/benchmark.h>
#include <curl/curl.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <cstdlib>
#include <future>
#include <memory>
#include <string>
#include <string_view>
#include <thread>

#include "framework/core/net/qv_web_request_tb.h"
#include "framework/core/threading/artillery.h"

using namespace tamselBase;
using Net::WebRequest;
using Net::WebRequestEvent;

namespace {

constexpr int kRequestCount = 1000;

// Gives the same small reply to everybody.
class Server {
public:
    Server() : listener_(::socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        if (::bind(listener_, reinterpret_cast<sockaddr*>(&address), size) || ::listen(listener_, 64))
            std::abort();
        ::getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &size);
        url = "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port)) + "/";
        thread_ = std::thread([this] { run(); });
    }
    ~Server() {
        ::shutdown(listener_, SHUT_RDWR);
        thread_.join();
        ::close(listener_);
    }

    std::string url;

private:
    void run() {
        constexpr std::string_view kReply = "HTTP/1.1 200 OK\r\nContent-Length: 16\r\n\r\n{\"answer\": true}";
        for (int socket; (socket = ::accept(listener_, nullptr, nullptr)) >= 0; ::close(socket)) {
            char request[4096];
            if (::recv(socket, request, sizeof request, 0) > 0)
                ::send(socket, kReply.data(), kReply.size(), MSG_NOSIGNAL);
        }
    }

    int listener_;
    std::thread thread_;
};

std::size_t bytesReceived = 0;

std::size_t countBytes(char*, std::size_t size, std::size_t count, void*) {
    bytesReceived += size * count;
    return size * count;
}
std::size_t passHeader(char*, std::size_t size, std::size_t count, void*) {
    return size * count;
}
int passProgress(void*, curl_off_t, curl_off_t, curl_off_t, curl_off_t) {
    return 0;
}

void requestWithLibcurl(const std::string& url) {
    CURL* const easy = curl_easy_init();
    curl_easy_setopt(easy, CURLOPT_SSL_VERIFYPEER, 1L);
    curl_easy_setopt(easy, CURLOPT_HTTP_VERSION, CURL_HTTP_VERSION_1_1);
    curl_easy_setopt(easy, CURLOPT_URL, url.c_str());
    curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, countBytes);
    curl_easy_setopt(easy, CURLOPT_HEADERFUNCTION, passHeader);
    curl_easy_setopt(easy, CURLOPT_XFERINFOFUNCTION, passProgress);
    curl_easy_setopt(easy, CURLOPT_NOPROGRESS, 0L);
    curl_easy_setopt(easy, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(easy, CURLOPT_ACCEPT_ENCODING, "gzip,deflate");
    curl_easy_setopt(easy, CURLOPT_TIMEOUT_MS, 60000L);
    curl_slist* const headers = curl_slist_append(nullptr, "X-SESSION: 1");
    curl_easy_setopt(easy, CURLOPT_HTTPHEADER, headers);
    if (curl_easy_perform(easy) != CURLE_OK) std::abort();
    curl_slist_free_all(headers);
    curl_easy_cleanup(easy);
}

class Job : public Threading::ArtilleryDelegate, public WebRequest::WebRequestListener {
public:
    Job(const std::string& url, std::promise<void>* last)
        : request_(WebRequest::create(url.c_str(), WebRequest::GET)), last_(last) {
        request_->setAsync(true);
        request_->enableHttpDeflate(true);
        request_->setRequestHeader("X-SESSION", "1");
        request_->setListener(this);
    }
    void recieveWebRequestEvent(WebRequestEvent::tagWebRequestEvent event, WebRequest*,
                                WebRequestEvent::HttpEventArg* arg) override {
        if (event == WebRequestEvent::data) bytesReceived += arg->length;
    }
    void awakeFromArtillery() override {
        if (!request_->beginGetResponse()) std::abort();
    }
    int doneFromArtillery() override {
        request_->close();
        request_.reset();
        if (last_) last_->set_value();
        return 1;
    }
    int cancelFromArtillery() override { return 1; }

private:
    std::unique_ptr<WebRequest> request_;
    std::promise<void>* last_;
};

void requestThroughJobThread(const std::string& url) {
    std::promise<void> last;
    for (int i = 1; i <= kRequestCount; ++i)
        Threading::Artillery::init()->schedule(new Job(url, i == kRequestCount ? &last : nullptr),
                                               Threading::Artillery::METHOD_TAIL);
    last.get_future().wait();
}

template <class F>
double secondsOf(F&& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

void smallRequests(benchmark::State& state) {
    Net::Impl::QVWebRequest_TB::initializeTB();
    const Server server;
    double bare = 0;
    double ours = 0;
    for (auto _ : state) {
        // In turn, so that both meet the same machine.
        bare += secondsOf([&] {
            for (int i = 0; i < kRequestCount; ++i) requestWithLibcurl(server.url);
        });
        const double seconds = secondsOf([&] { requestThroughJobThread(server.url); });
        ours += seconds;
        state.SetIterationTime(seconds);
    }
    state.counters["ratio"] = ours / bare;
    benchmark::DoNotOptimize(bytesReceived);
}
BENCHMARK(smallRequests)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(10);

}  // namespace
