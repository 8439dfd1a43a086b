#include <cairo.h>
#include <librsvg/rsvg.h>

#include <cmath>
#include <memory>
#include <stdexcept>

#include "pack/folder.h"

namespace pack {

namespace {

constexpr double kPixelsPerPoint = 2;

template <auto release>
struct Release {
    template <class T>
    void operator()(T* object) const {
        release(object);
    }
};

}  // namespace

void drawPicture(const std::filesystem::path& drawing, const std::filesystem::path& png) {
    GError* error = nullptr;
    const std::unique_ptr<RsvgHandle, Release<g_object_unref>> handle(
        rsvg_handle_new_from_file(drawing.c_str(), &error));
    if (!handle) throw std::runtime_error(drawing.string() + ": " + error->message);
    double width = 0, height = 0;
    if (!rsvg_handle_get_intrinsic_size_in_pixels(handle.get(), &width, &height))
        throw std::runtime_error(drawing.string() + ": the drawing needs a width and a height in points");
    const RsvgRectangle place{0, 0, std::round(width * kPixelsPerPoint),
                              std::round(height * kPixelsPerPoint)};
    const std::unique_ptr<cairo_surface_t, Release<cairo_surface_destroy>> surface(
        cairo_image_surface_create(CAIRO_FORMAT_ARGB32, int(place.width), int(place.height)));
    const std::unique_ptr<cairo_t, Release<cairo_destroy>> pen(cairo_create(surface.get()));
    if (!rsvg_handle_render_document(handle.get(), pen.get(), &place, &error))
        throw std::runtime_error(drawing.string() + ": " + error->message);
    cairo_surface_flush(surface.get());
    if (cairo_surface_write_to_png(surface.get(), png.c_str()) != CAIRO_STATUS_SUCCESS)
        throw std::runtime_error(png.string() + ": can't be written");
}

}  // namespace pack
