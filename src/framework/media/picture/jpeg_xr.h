// JPEG XR pictures as 8-bit RGBA. The engine's picture loader gets its files ending ".jxr" and ".wdp" read
// here. Any thread.
#pragma once

#include <cstdint>

#include "framework/core/io/stream.h"

struct QV_jxr_image {
    std::uint32_t width, height;
    std::uint32_t size;    // bytes
    std::uint8_t* pixels;  // RGBA, rows from the top without padding
};

enum QV_JXR_RESULT : int {
    JXR_DECODED = 0,   // the file has alpha
    JXR_EXPANDED = 1,  // colour or grey without alpha: every pixel is opaque
    JXR_NO_STREAM = int(0x80000000),
    JXR_NO_MEMORY = int(0x80000001),
    JXR_NOT_FOUND = int(0x80000002),
    JXR_BLACK_AND_WHITE = int(0x80000004),  // one bit a pixel: not supported
    JXR_UNKNOWN_FORMAT = int(0x80000008),
    JXR_BROKEN = int(0x80000010),
};

// Each gives one of the results above, and a new image or null; it ends with QV_jxr_free.
int QV_jxr_loadFromMemory(const void* data, int size, QV_jxr_image** out);
// From where the stream stands to its end; the stream stays the caller's.
int QV_jxr_load_fromStream(tamselBase::IO::Stream* stream, QV_jxr_image** out);
// By its name in the storage.
int QV_jxr_load(const char* name, QV_jxr_image** out);
// Clears the pointer; null is fine.
void QV_jxr_free(QV_jxr_image** image);

// From then on the engine's picture loader reads ".jxr" and ".wdp". Part of the framework's start.
void QV_jxr_registerWithEngine();
