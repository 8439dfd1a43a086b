// Pictures with a palette of their own: a third of the bytes of those in full colour. Any thread.
#pragma once

#include <cairo.h>

#include <string>

namespace pack {

// A PNG of at most 256 colours; in full colour, as toPng writes it, where the eye would miss one.
std::string toPalettePng(cairo_surface_t* picture);

}  // namespace pack
