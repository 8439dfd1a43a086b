// The phone's clipboard. Use this on the GL thread only.
#pragma once

#include <string>

void setStringToClipboard(const char* text);
// Returns false if the clipboard contains no text or isn't available. In that case, ignore `out`.
bool getStringFromClipboard(std::string* out);
