// The wire format of all records, defined once for both reading and writing. `wire` is a reader or a writer.
//
// `array(fields...)` reads or writes one msgpack array. In an array, `counted(list)` is the length of a list,
// and `text(string, maxLength)` is a string that may be truncated. The elements of a list come after the
// array. `each(list, count)` reads or writes them.
#pragma once

#include <concepts>
#include <type_traits>

#include "multiplayer/records/record_codec.h"

namespace bcd {

// True if `Given` is one of the types T. `Given` is const when writing, and mutable when reading.
template <class Given, class... T>
concept Is = (std::same_as<std::remove_const_t<Given>, T> || ...);

void layOutHeader(auto& wire, Is<KONTENTS> auto& h, auto& type) {
    wire.array(h.signature_a, h.signature_b, type, h.sender_id, h.ack_requested, h.publish_flags,
               h.message_id, h.resend_count, h.sent_at, h.reserved);
}

void layOut(auto& wire, Is<COMMON_DATA> auto& c) {
    wire.array(wire.text(c.sender_code, kMaxCodeLength), wire.text(c.subject_code, kMaxCodeLength),
               c.reserved_id, c.subject_id);
}

void layOut(auto& wire, Is<ACTION_DATA> auto& a) {
    wire.array(a.round, a.action_serial, a.tick, a.smash_frame, a.skill_id, a.active_skill_id, a.x, a.y,
               a.arrow_angle, a.position_only, a.start_move, a.sequence);
}

// ---- The board

void layOut(auto& wire, Is<ENCHANT_CONDITION_DESCRIPTOR> auto& c) {
    wire.array(c.value, c.count_up, c.element, c.wall_trap_kind, c.weapon, c.classification, c.type);
}

void layOut(auto& wire, Is<ENCHANT_DESCRIPTOR> auto& e) {
    auto conditions = wire.counted(e.conditions);
    wire.array(e.effect_type, e.enable_type, e.disable_type, e.target_effect_type, e.value1, e.value2,
               e.value3, e.icon_invisible, e.count, e.skill_id, e.skill_level, e.owner_number,
               e.caster_number, conditions, e.caster_unit_number, e.caster_side);
    wire.each(e.conditions, conditions);
}

void layOut(auto& wire, Is<SyncSkillDescriptor> auto& s) {
    wire.array(s.activated, s.gauge_points, s.appeal1, s.appeal2, s.appeal3, s.appeal2_effect, s.skill_id,
               s.active_skill_id, s.level, s.extension_id);
}

void layOut(auto& wire, Is<SyncUnitDescriptor> auto& u) {
    auto skills = wire.counted(u.skills);
    auto enchants = wire.counted(u.enchants);
    wire.array(u.unique_number, u.pos_x, u.pos_y, u.vel_x, u.vel_y, u.hp, u.last_contact_tick,
               u.position_index, u.wall_trap_kind, u.trap_shape, u.wall_edge, u.wall_slot, u.kind,
               u.is_fallen, u.seed_growth, skills, u.pending_damage, u.action_count, u.weak_point_open,
               enchants);
    wire.each(u.skills, skills);
    wire.each(u.enchants, enchants);
}

void layOut(auto& wire, Is<SYNC_DATA> auto& s) {
    auto units = wire.counted(s.units);
    wire.array(s.round, s.action_serial, s.after_action, s.player_next_order, s.party_hp, s.random_seed,
               units, s.force_clear, s.sync_counter);
    wire.each(s.units, units);
}

// ---- Small bodies

void layOut(auto& wire, Is<QUEST_RESULT> auto& b) {
    wire.array(b.cleared, b.given_up);
}
void layOut(auto& wire, Is<CONTINUED> auto& b) {
    wire.array(b.round, b.action_serial, b.continued);
}
void layOut(auto& wire, Is<LOST_CONNECTION_MEMBER> auto& b) {
    wire.array(b.user_id, b.flag);
}
void layOut(auto& wire, Is<REQUEST_ACTION, REQUEST_CONTINUED> auto& b) {
    wire.array(b.round, b.action_serial);
}
void layOut(auto& wire, Is<REQUEST_SYNC_DATA> auto& b) {
    wire.array(b.round, b.action_serial, b.smash_received, b.last_sync_id);
}
void layOut(auto& wire, Is<REQUEST_LOST_CONNECTION_MEMBER, KEEP_ALIVE> auto& b) {
    wire.array(b.user_id);
}
void layOut(auto& wire,
            Is<NIL_PAUNTER_EXCEPTION, REQUEST_QUEST_RESULT, JOINED, EMERGENCY_BAILOUT, DISCARD> auto& b) {
    wire.array(b.unused);
}
void layOut(auto& wire, Is<JOINED_ACK> auto& b) {
    wire.array(wire.text(b.startJson, kMaxMessageSize));
}
void layOut(auto& wire, Is<WEEAH_MESSAGE> auto& b) {
    wire.array(b.cheer_id);
}
void layOut(auto& wire, Is<ACK> auto& b) {
    wire.array(b.type, b.message_id, b.value);
}
void layOut(auto& wire, Is<LEAVE_SESSION> auto& b) {
    wire.array(b.user_id, b.reason, b.unused);
}
void layOut(auto& wire, Is<GUEST_RESIGNED> auto& b) {
    wire.array(b.user_id, b.unused);
}
void layOut(auto& wire, Is<TOPIC_CHANGED> auto& b) {
    wire.array(wire.text(b.topic, kMaxTopicLength));
}
void layOut(auto& wire, Is<FIN> auto& b) {
    wire.array(b.value);
}
// Never called, but std::visit needs it.
void layOut(auto&, Is<std::monostate> auto&) {}

}  // namespace bcd
