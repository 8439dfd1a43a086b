// Result codes of the battle's sync, including the reasons for a failed session.
#pragma once

#include "framework/core/platform/result.h"

struct SyncResults {
    static constexpr int kStopping = tamselBase::resultCode(0x80000001);
    static constexpr int kNoSuchGuest = tamselBase::resultCode(0x80000001);
    static constexpr int kNoSuchThing = tamselBase::resultCode(0x80000002);

    // Values of BattleSyncData::lastError.
    static constexpr int kConnectionError = tamselBase::resultCode(0x80000004);
    static constexpr int kNoEnvelope = tamselBase::resultCode(0x80000020);
    static constexpr int kNoKey = tamselBase::resultCode(0x80000040);
    static constexpr int kEnvelopeError = tamselBase::resultCode(0x80000080);  // see lastEnvelopeResult
    static constexpr int kRecordError = tamselBase::resultCode(0x80000100);    // see lastDecodeResult
};
