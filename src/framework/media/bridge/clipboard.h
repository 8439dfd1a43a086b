// The phone's clipboard: ids are copied to it, codes pasted from it. GL thread.
#pragma once

#include <string>

void setStringToClipboard(const char* text);
// False when there is no text (`out` is then empty) or no phone to ask (`out` stays).
bool getStringFromClipboard(std::string* out);
