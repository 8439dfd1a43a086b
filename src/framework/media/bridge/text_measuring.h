// The function that measures text as the phone draws it. Layout code should use QXFontUtil (text_draw_size.h)
// or QVFontUtil instead. Use this on the GL thread only.
#pragma once

// Measures a single line of text in pixels. `length` is the number of characters (not bytes) that fit into
// `widthLimit`. `fontName` is the key of a registered font or the name of any other font. If the text can't
// be measured, returns false and leaves the outputs unchanged.
bool getDrawSize(float* width, float* height, unsigned* length, const char* text, const char* fontName,
                 float size, float widthLimit);
