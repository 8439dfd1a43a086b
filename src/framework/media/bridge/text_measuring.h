// Measures texts as the phone draws them. Layouts ask QXFontUtil (text_draw_size.h) or QVFontUtil.
// GL thread.
#pragma once

// One line. Sizes in pixels; length is the number of characters (not bytes) that fit into widthLimit. A font
// is a registered key or a name. False when it can't be measured; the outputs then stay.
bool getDrawSize(float* width, float* height, unsigned* length, const char* text, const char* fontName,
                 float size, float widthLimit);
