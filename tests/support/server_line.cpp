#include "support/server_line.h"

#include <curl/curl.h>

#include <memory>

#include "framework/core/data/envelope_texts.h"
#include "framework/core/data/md159.h"

using tamselBase::Data::QV159::TamselKey;

ServerLine::ServerLine(const tamselBase::settings::ServiceSettings& settings)
    : settings(settings), key(settings.key("network")) {}

ServerLine::ServerLine(const LocalServer& server, const LocalServer::Player& player)
    : settings(server.settings()), session(player.session), key(player.networkKey) {}

ServerReply ServerLine::game(const std::string& method, const std::string& target, const Json& body) const {
    const TamselKey cipher(key.data(), std::uint32_t(key.size()));
    return send(method, "https://" + settings.gameHosts.front() + target,
                body.isNull() ? std::nullopt : tamselBase::Data::sealEnvelope(cipher.context, body.dump()));
}

ServerReply ServerLine::platform(const std::string& path, const Json& body) const {
    return send("POST", settings.platformUrls.front() + path, body.dump());
}

ServerReply ServerLine::send(const std::string& method, const std::string& url,
                             const std::optional<std::string>& body) const {
    ServerReply reply;
    const std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> owned(curl_easy_init(), curl_easy_cleanup);
    CURL* const easy = owned.get();
    curl_slist* lines = curl_slist_append(nullptr, "Content-Type: kattapq159/x-qv-json");
    if (!session.empty()) lines = curl_slist_append(lines, ("X-SESSION: " + session).c_str());
    for (const std::string& header : headers) lines = curl_slist_append(lines, header.c_str());
    const curl_write_callback append = [](char* bytes, std::size_t, std::size_t count, void* text) {
        static_cast<std::string*>(text)->append(bytes, count);
        return count;
    };
    curl_easy_setopt(easy, CURLOPT_URL, url.c_str());
    curl_easy_setopt(easy, CURLOPT_PROXY, "");
    curl_easy_setopt(easy, CURLOPT_PATH_AS_IS, 1L);
    curl_easy_setopt(easy, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(easy, CURLOPT_CAINFO, settings.certificateAuthority.c_str());
    curl_easy_setopt(easy, CURLOPT_CUSTOMREQUEST, method.c_str());
    curl_easy_setopt(easy, CURLOPT_HTTPHEADER, lines);
    curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, append);
    curl_easy_setopt(easy, CURLOPT_WRITEDATA, &reply.bytes);
    if (body) {
        curl_easy_setopt(easy, CURLOPT_POSTFIELDSIZE, long(body->size()));
        curl_easy_setopt(easy, CURLOPT_POSTFIELDS, body->data());
    }
    reply.arrived = curl_easy_perform(easy) == CURLE_OK;
    long status = 0;
    curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &status);
    curl_slist_free_all(lines);
    reply.status = int(status);

    const TamselKey cipher(key.data(), std::uint32_t(key.size()));
    const std::optional<std::string> opened = tamselBase::Data::openEnvelope(cipher.context, reply.bytes);
    reply.enveloped = opened.has_value();
    reply.json = Json::parse(opened.value_or(reply.bytes)).value_or(Json());
    return reply;
}

ServerReply ServerLine::openSession(const std::string& uuid, const std::string& platformSession) {
    key = settings.key("network");
    ServerReply reply = post("/api/v1/sessions", {{"uuid", uuid}, {"session", platformSession}});
    if (reply.status == 200) session = reply.json["session_id"].text(), key = reply.json["qv159_key"].text();
    return reply;
}
