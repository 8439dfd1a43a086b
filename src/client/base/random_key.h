// A key that opens something by itself, or tells one thing from all others for good: 32 hexadecimal digits
// that nobody can guess.
#pragma once

#include <string>

std::string randomKey();
