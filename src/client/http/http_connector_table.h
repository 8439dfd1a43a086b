// Every queued request from its sending until its result was dealt with. Only a connector in here gets its
// result, so emptying the table drops all that is under way. Any thread.
#pragma once

#include <cstdint>
#include <list>
#include <memory>
#include <mutex>

class HttpConnector;

class HttpConnectorTable {
public:
    using List = std::list<std::shared_ptr<HttpConnector>>;

    HttpConnectorTable() = delete;

    // Gives it the smallest free id, from 1.
    static std::uint32_t insertConnector(HttpConnector* connector, bool atHead = false);
    static std::uint32_t interruptConnector(HttpConnector* connector) {
        return insertConnector(connector, true);
    }

    static std::shared_ptr<HttpConnector> findConnector(std::uint32_t id);
    // The first whose transfer runs.
    static std::shared_ptr<HttpConnector> findConnected();

    // A removed connector gets no further callback, and dies when the last one lets go of it. One whose
    // transfer runs is marked and keeps its place until the transfer's next event. False when it isn't here.
    static bool removeConnector(HttpConnector* connector);
    // At once.
    static bool clearConnector(std::uint32_t id);
    // Removes all, and cancels every job that waits, downloads and payment calls too. A paused queue stays
    // paused.
    static void clearConnectorAll();

    // Guards the list and what connectors share between threads. Its holder may use all of the table.
    [[nodiscard]] static std::unique_lock<std::recursive_mutex> lock();
    // Under the lock.
    static const List& getConnectorList();
};
