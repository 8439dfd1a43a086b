// One record between the devices of a battle: a header, whom it is about, and the body that makes its kind.
// A plain value: copy it, move it, hand it to another thread.
//
//     BattleCommunicationData record{bcd::QUEST_RESULT{.cleared = true}};
//     if (record.type() == bcd::DataType::quest_result) use(record.as<bcd::QUEST_RESULT>());
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <variant>

#include "multiplayer/records/record_bodies.h"

namespace bcd {

struct DataType {
    enum TYPE : std::uint16_t {
        NilPaunterException = 1,
        action,
        request_action,
        sync_data,
        quest_result,
        continued,
        request_sync_data,
        request_continued,
        request_quest_result,
        lost_connection_member,
        request_lost_connection_member,
        joined,
        joined_ACK,
        emergency_bailout,
        WEEAH_MESSAGE,
        KEEP_ALIVE,
        TOPIC_CHANGED,
        DISCARD,
        GUEST_RESIGNED,
        LEAVE_SESSION,
        ACK,
        FIN,
        UNDEFINED,  // an empty record
    };

    // The first kind whose name begins so; UNDEFINED when there is none.
    static TYPE translate(std::string_view name);
    static const char* findJaxonKey(TYPE type);
};

// A body's index is the number of its kind.
using Body = std::variant<std::monostate, NIL_PAUNTER_EXCEPTION, ACTION_DATA, REQUEST_ACTION, SYNC_DATA,
                          QUEST_RESULT, CONTINUED, REQUEST_SYNC_DATA, REQUEST_CONTINUED, REQUEST_QUEST_RESULT,
                          LOST_CONNECTION_MEMBER, REQUEST_LOST_CONNECTION_MEMBER, JOINED, JOINED_ACK,
                          EMERGENCY_BAILOUT, WEEAH_MESSAGE, KEEP_ALIVE, TOPIC_CHANGED, DISCARD,
                          GUEST_RESIGNED, LEAVE_SESSION, ACK, FIN>;

enum class SYNC_DESTINATION { All, Host, Guest, Member, Unknown };
inline constexpr std::array kDestinations{SYNC_DESTINATION::All, SYNC_DESTINATION::Host,
                                          SYNC_DESTINATION::Guest, SYNC_DESTINATION::Member};
// One T for each of them.
template <class T>
struct ByDestination : std::array<T, kDestinations.size()> {
    T& operator[](SYNC_DESTINATION destination) { return this->at(static_cast<std::size_t>(destination)); }
    const T& operator[](SYNC_DESTINATION destination) const {
        return this->at(static_cast<std::size_t>(destination));
    }
};

// How a record is published. They travel with it.
enum PublishFlags : std::uint32_t {
    kOrdinary = 1,
    kAtOnce = 2,          // ends the batch before it, and leaves without waiting for more
    kRetained = 4,        // the same, and the broker keeps it for who subscribes later
    kDroppable = 0x4000,  // thinned out when repeated, and dropped by a receiver who is behind
    kAwaitAck = 0x8000,   // a copy is kept until its number comes back
    kResend = 0x10000,    // and sent again when that takes too long
};

struct COMMON_DATA {
    std::string sender_code;
    std::string subject_code;  // the member whom the record is about
    std::uint64_t reserved_id = 0;
    std::uint64_t subject_id = 0;
};

// What travels. Publishing fills the header and, where they are empty, the sender's id and code.
struct KONTENTS {
    static constexpr std::uint16_t kSignatureA = 8;
    static constexpr std::uint8_t kSignatureB = 16;

    std::uint16_t signature_a = kSignatureA;
    std::uint8_t signature_b = kSignatureB;
    std::uint64_t sender_id = 0;
    std::uint8_t ack_requested = 0;
    std::uint32_t publish_flags = kOrdinary;
    std::uint32_t message_id = 0;
    std::uint16_t resend_count = 0;
    std::int64_t sent_at = 0;  // ms since the epoch
    std::uint32_t reserved = 0;
    COMMON_DATA common;
    Body body;
};

}  // namespace bcd

// A member's user id: his code, read as a decimal number.
std::uint64_t CALC_USER_HASH(const std::string& userCode);

class BattleCommunicationData : public bcd::KONTENTS {
public:
    using DataType = bcd::DataType;
    using SYNC_DESTINATION = bcd::SYNC_DESTINATION;

    BattleCommunicationData() = default;
    explicit BattleCommunicationData(bcd::Body content, std::string subjectCode = {});

    DataType::TYPE type() const;
    bool empty() const { return body.index() == 0; }
    // The body of a record whose kind is known.
    template <class Content>
    const Content& as() const {
        return std::get<Content>(body);
    }
    template <class Content>
    Content& as() {
        return std::get<Content>(body);
    }

    // Empty again.
    void initVariables();
    // Takes what travels, without the way that it came or was to go.
    void setContents(const KONTENTS& source);

    SYNC_DESTINATION destination = SYNC_DESTINATION::All;  // where it goes, or on which topic it came
    std::uint64_t targetId = 0;                            // the member of the destination Member
    std::string targetCode;                                // his code, which publishing looks up
};
