// A program of play-throughs has two lives: started by ctest it runs its tests, started by one of those it is
// the game.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>

#include "game/program.h"
#include "play/inside.h"

// As in every test program; said here because it also has to hold for the games. See also GameProcess.
extern "C" const char* __lsan_default_options() {
    return "suppressions=leaks_of_libraries.txt:print_suppressions=0";
}
extern "C" const char* __tsan_default_options() {
    return "suppressions=races_of_libraries.txt";
}

int main(int count, char** arguments) {
    testing::InitGoogleMock(&count, arguments);
    const std::vector<std::string> words(arguments + 1, arguments + count);
    if (std::ranges::count(words, "--driven") > 0) return game::run(words, play::insideOrders());
    return RUN_ALL_TESTS();
}
