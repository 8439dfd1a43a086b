// From SVG to the bytes of a picture file. Any thread.
#pragma once

#include <cairo.h>

#include <string>

#include "pack/owned.h"
#include "pack/words.h"

namespace pack {

using Surface = Owned<cairo_surface_t, cairo_surface_destroy>;
using Brush = Owned<cairo_t, cairo_destroy>;

// In pixels, of a document whose width and height are points.
Size measureDrawing(const std::string& svg);
// A mistake is reported as ":LINE: reason" where the line is known.
Surface draw(const std::string& svg, Size size);

std::string toPng(cairo_surface_t* picture);
// What is transparent becomes black.
std::string toJpeg(cairo_surface_t* picture);
// Of a PNG or JPEG file.
Surface readPicture(const std::string& bytes);
Size sizeOf(cairo_surface_t* picture);

}  // namespace pack
