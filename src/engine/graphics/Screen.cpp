#include "engine/graphics/Screen.h"

#include <cairo.h>

#include "engine/graphics/Canvas.h"
#include "engine/graphics/Gpu.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/Texture.h"

namespace Engine {
namespace {

Vector2 size = Canvas::referenceSize;
Rect safeArea = {};   // empty if the whole screen is safe
float dpi = 326;

}  // namespace

Vector2 Screen::GetSize() { return size; }
void Screen::SetSize(Vector2 newSize) { size = glm::max(newSize, Vector2(1)); }

Rect Screen::GetSafeArea() { return safeArea == Rect{} ? Rect{{0, 0}, size} : safeArea; }
void Screen::SetSafeArea(Rect area) { safeArea = area; }

float Screen::GetDpi() { return dpi; }
void Screen::SetDpi(float newDpi) { dpi = newDpi; }

std::vector<std::uint8_t> Screen::ReadPixels() {
    Texture picture(static_cast<int>(size.x), static_cast<int>(size.y));
    Renderer::Draw(&picture);
    return Gpu::Get().ReadPixels(picture);
}

// Saves a screenshot as a PNG file. Returns false if the file can't be written.
bool Screen::Save(const std::string& pngPath) {
    auto pixels = ReadPixels();
    for (std::size_t i = 0; i < pixels.size(); i += 4) std::swap(pixels[i], pixels[i + 2]);   // Cairo expects blue first
    const int width = static_cast<int>(size.x), height = static_cast<int>(size.y);
    cairo_surface_t* surface =
        cairo_image_surface_create_for_data(pixels.data(), CAIRO_FORMAT_RGB24, width, height, 4 * width);
    const bool isWritten = cairo_surface_write_to_png(surface, pngPath.c_str()) == CAIRO_STATUS_SUCCESS;
    cairo_surface_destroy(surface);
    return isWritten;
}

}  // namespace Engine
