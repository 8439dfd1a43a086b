// What the operator says about the app as a whole, in the downloaded "application_information.json".
// GL thread.
#pragma once

#include <string>

class ZQApplicationInfo {
public:
    static ZQApplicationInfo* getInstance();

    // Reads the file. False, and everything empty, when it is missing or no JSON.
    bool updateApplicationInfo();

    // The shop expands the boxes no further than this.
    int unitBoxCapacityLimit = 0;
    int skillBoxCapacityLimit = 0;
    std::string redirectUrl;
};
