// Records as bytes. One record is a run of msgpack arrays without an outer one: header, common part, body; a
// board's body goes on with its pieces. Records follow each other in one buffer.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "framework/core/platform/result.h"
#include "framework/core/util/variable_buffer.h"
#include "multiplayer/records/battle_communication_data.h"

namespace bcd {

inline constexpr int kOwnRecord = 1;
inline constexpr int kUnknownKind = tamselBase::resultCode(0x80000001);
inline constexpr int kValueMissing = tamselBase::resultCode(0x80000002);
inline constexpr int kWrongSignature = tamselBase::resultCode(0x80000004);
inline constexpr int kMalformed = tamselBase::resultCode(0x80000008);  // a wrong type, or beyond a limit

inline constexpr std::size_t kMaxMessageSize = 1 << 20;  // bytes; bounds the start document, too
inline constexpr std::size_t kMaxListLength = 1024;      // pieces of a board; skills or enchantments of one
// Longer texts are cut.
inline constexpr std::size_t kMaxCodeLength = 63;
inline constexpr std::size_t kMaxTopicLength = 1022;

}  // namespace bcd

class BCDSerializer_MP {
public:
    // Appends the record. 0, or kUnknownKind for an empty one, of which nothing is written.
    static int serialize(const BattleCommunicationData& record, tamselBase::util::VariableBuffer& out);
};

// Reads the records of one message, whose bytes must outlast it.
class BCDDeserializer_MP {
public:
    explicit BCDDeserializer_MP(std::span<const std::uint8_t> message) : message_(message) {}

    // The next record: 0 or a failure. kOwnRecord, with no more than its header read, when it was sent by
    // ownUserId and that is not 0. After anything but 0 the message is at its end.
    int deserialize(BattleCommunicationData& record, std::uint64_t ownUserId = 0);
    bool hasNext() const { return hasNext_; }

private:
    std::span<const std::uint8_t> message_;  // what is left of it
    bool hasNext_ = false;
};
