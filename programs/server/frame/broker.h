// The message broker of battles with others: a mosquitto that runs beside the server and ends with it. Nobody
// gets in without a login, and logins come and go while it runs. What a member misses while his line is down
// waits for him. Failures are thrown as std::runtime_error.
#pragma once

#include <filesystem>
#include <optional>
#include <string>

#include "server/frame/child_process.h"
#include "server/frame/json.h"

namespace server {

class Broker {
public:
    // Its files lie in the folder; logins outlast a restart there.
    Broker(const std::filesystem::path& folder, std::string address, int port);

    // From a thread that lasts as long as the broker shall. Takes connections when it returns.
    void start();
    void stop() { process_.reset(); }

    // A login that reaches the topics below `baseTopic` and no others.
    void addLogin(const std::string& user, const std::string& password, const std::string& baseTopic);
    // Cuts the login's connections. What is retained on the topic is cleared by an empty message, which all
    // who listen there get.
    void removeLogin(const std::string& user, const std::string& topicToClear = {});

private:
    bool isRunning() { return process_ && process_->isRunning(); }
    void writeFiles() const;
    // The answers, or nothing when the broker does not take us.
    std::optional<Json> command(const Json::Array& commands, const std::string& topicToClear = {});

    const std::filesystem::path settings_, logins_, log_;
    const std::string address_;
    const int port_;
    const std::string password_;  // the server's own; new with each run
    std::optional<ChildProcess> process_;
};

}  // namespace server
