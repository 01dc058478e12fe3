#include "engine/platform/Notice.h"

#include <SDL.h>
#include <pango/pangocairo.h>

namespace Engine {
namespace {

constexpr int width = 520, height = 190, border = 36, buttonWidth = 130, buttonHeight = 46;

struct Writing {   // how a text in the window looks
    const char* font;
    double red, green, blue;
    int middle;   // vertical position of the text's centre
};
constexpr Writing body{"Quicksand Bold 15", 0.42, 0.26, 0.15, 68}, label{"Quicksand Bold 16", 1, 1, 1, 148};

// Draws a text, centred in the window.
void Write(cairo_t* context, const Writing& writing, const std::string& text) {
    PangoLayout* layout = pango_cairo_create_layout(context);
    PangoFontDescription* font = pango_font_description_from_string(writing.font);
    pango_layout_set_font_description(layout, font);
    pango_layout_set_width(layout, (width - 2 * border) * PANGO_SCALE);
    pango_layout_set_alignment(layout, PANGO_ALIGN_CENTER);
    pango_layout_set_text(layout, text.c_str(), -1);
    int textHeight = 0;
    pango_layout_get_pixel_size(layout, nullptr, &textHeight);
    cairo_set_source_rgb(context, writing.red, writing.green, writing.blue);
    cairo_move_to(context, border, writing.middle - textHeight / 2);
    pango_cairo_show_layout(context, layout);
    pango_font_description_free(font);
    g_object_unref(layout);
}

// Draws the window's content: a message, and a green button with "OK".
void Paint(SDL_Surface& picture, const std::string& text) {
    cairo_surface_t* surface = cairo_image_surface_create_for_data(
        static_cast<unsigned char*>(picture.pixels), CAIRO_FORMAT_RGB24, picture.w, picture.h, picture.pitch);
    cairo_t* context = cairo_create(surface);
    cairo_set_source_rgb(context, 1, 0.97, 0.91);
    cairo_paint(context);
    Write(context, body, text);
    cairo_set_source_rgb(context, 0.25, 0.70, 0.21);
    // The button is a thick line with round ends.
    cairo_set_line_width(context, buttonHeight);
    cairo_set_line_cap(context, CAIRO_LINE_CAP_ROUND);
    cairo_move_to(context, (width - buttonWidth + buttonHeight) / 2, label.middle);
    cairo_line_to(context, (width + buttonWidth - buttonHeight) / 2, label.middle);
    cairo_stroke(context);
    Write(context, label, "OK");
    cairo_destroy(context);
    cairo_surface_destroy(surface);
}

}  // namespace

// Shows a message in a small window of its own, before the game can open its window. Waits until the player closes it. Also prints
// the message, in case there is no display.
void ShowNotice(const std::string& title, const std::string& text) {
    fmt::print(stderr, "{}: {}\n", title, text);
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");   // even if another window has the focus, one click is enough
    if (SDL_Init(SDL_INIT_VIDEO) != 0 || SDL_GetCurrentVideoDriver() == std::string_view("offscreen")) return;   // no display
    SDL_Window* window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height, 0);
    SDL_Surface* picture = SDL_CreateRGBSurfaceWithFormat(0, width, height, 32, SDL_PIXELFORMAT_RGB888);
    Paint(*picture, text);
    bool isRead = !window;
    // Show the picture again after each event, because the system may have cleared the window. The first event comes at once.
    for (SDL_Event event; !isRead && SDL_WaitEvent(&event);) {
        SDL_BlitSurface(picture, nullptr, SDL_GetWindowSurface(window), nullptr);
        SDL_UpdateWindowSurface(window);
        isRead = event.type == SDL_QUIT || event.type == SDL_KEYDOWN || event.type == SDL_MOUSEBUTTONUP;
    }
    SDL_FreeSurface(picture);
    SDL_Quit();
}

}  // namespace Engine
