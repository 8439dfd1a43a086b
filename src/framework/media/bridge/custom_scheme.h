// The link with which the app was opened. The Java part keeps it until it is cleared.
#pragma once

#include <string>

class CustomScheme {
public:
    CustomScheme() = delete;

    // Empty when there is none.
    static std::string getReceivedScheme();
    static void clearReceivedScheme();
};
