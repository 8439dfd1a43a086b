// The server may name an offer or a gift whose picture this phone has not downloaded yet.
#pragma once

#include <string>

#include "framework/core/storage/storage.h"

inline bool isStored(const std::string& picture) {
    return tamselBase::QVStorage::exists(picture.c_str(), tamselBase::STORAGE_USUAL) == 0;
}
