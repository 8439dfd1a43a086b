// Writes pictures with a palette, which are a third of the size of full-colour pictures. Thread-safe.
#pragma once

#include <cairo.h>

#include <string>

namespace pack {

// Returns a PNG with at most 256 colours. Falls back to `toPng` if the difference would be visible.
std::string toPalettePng(cairo_surface_t* picture);

}  // namespace pack
