// The stage tickets that the player holds. Of several kinds that open one stage only the lowest id counts.
#pragma once

#include <cstdint>
#include <map>

#include "client/base/json.h"

class QuestTicketDataObject {
public:
    // A reply that is no JSON object changes nothing and gives false. A ticket whose file can't be read is
    // left out.
    bool setTicketData(JSON::Value reply);

    // Each is 0 for what is not held.
    int getTicketQuantityByTicketID(std::uint64_t ticketId) const;
    int getTicketQuantityByStageID(std::uint64_t stageId) const;
    std::uint64_t getTicketIDByStageID(std::uint64_t stageId) const;

    void ticketSubtractByStageID(std::uint64_t stageId);

private:
    struct Ticket {
        std::uint64_t stageId;
        int quantity;
    };

    std::map<std::uint64_t, Ticket> tickets_;
};
