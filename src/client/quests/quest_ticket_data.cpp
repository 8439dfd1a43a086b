#include "client/quests/quest_ticket_data.h"

#include <cinttypes>

#include "client/base/format_text.h"

bool QuestTicketDataObject::setTicketData(JSON::Value reply) {
    if (!JSON::getObject(reply)) return false;
    tickets_.clear();
    for (const JSON::Value held : JSON::elements(reply, "stage_tickets")) {
        const std::uint64_t id = JSON::getId(held, "stage_ticket_id");
        if (const JSON::Document file = JSON::parseFile(formatText("stage_ticket_%04" PRIu64 ".json", id)))
            tickets_.emplace(id, Ticket{JSON::getId(file, "stage_id"), JSON::getInteger32(held, "quantity")});
    }
    return true;
}

int QuestTicketDataObject::getTicketQuantityByTicketID(std::uint64_t ticketId) const {
    const auto found = tickets_.find(ticketId);
    return found == tickets_.end() ? 0 : found->second.quantity;
}

int QuestTicketDataObject::getTicketQuantityByStageID(std::uint64_t stageId) const {
    const std::uint64_t id = getTicketIDByStageID(stageId);
    return id == 0 ? 0 : getTicketQuantityByTicketID(id);
}

std::uint64_t QuestTicketDataObject::getTicketIDByStageID(std::uint64_t stageId) const {
    for (const auto& [id, ticket] : tickets_)
        if (ticket.stageId == stageId) return id;
    return 0;
}

void QuestTicketDataObject::ticketSubtractByStageID(std::uint64_t stageId) {
    if (const std::uint64_t id = getTicketIDByStageID(stageId)) --tickets_.at(id).quantity;
}
