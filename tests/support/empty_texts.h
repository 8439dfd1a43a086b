// The UI texts that the game asks for although they have no words.
#pragma once

// The guide's speeches are joined from several ids, of which only the first has words; a few ends are empty,
// too.
inline bool mayBeEmpty(int id) {
    return (id >= 407 && id <= 542) || (id >= 806 && id <= 962) || id == 41 || id == 774 || id == 792;
}
