// The UI texts that may be empty.
#pragma once

// Returns true if the text may be empty. The guide's speeches are assembled from several ids each, and only
// the first of them has any text. A few suffixes are empty too.
inline bool mayBeEmpty(int id) {
    return (id >= 407 && id <= 542) || (id >= 806 && id <= 962) || id == 41 || id == 774 || id == 792;
}
