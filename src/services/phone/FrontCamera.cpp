#include "services/phone/FrontCamera.h"

#include <cmath>
#include <numbers>

#include <cairo.h>

#include "engine/core/Clock.h"

namespace Services {
namespace {

constexpr int size = 400;
constexpr double pi = std::numbers::pi;

// `color` has the format 0xRRGGBB.
void SetColor(cairo_t* paint, int color) {
    cairo_set_source_rgb(paint, (color >> 16 & 255) / 255.0, (color >> 8 & 255) / 255.0, (color & 255) / 255.0);
}

// Fills the current path, and draws an outline around it.
void Fill(cairo_t* paint, int color, int outline) {
    SetColor(paint, color);
    cairo_fill_preserve(paint);
    SetColor(paint, outline);
    cairo_stroke(paint);
}

// Adds an oval to the current path. `x` and `y` are its centre.
void AddOval(cairo_t* paint, double x, double y, double width, double height) {
    cairo_save(paint);
    cairo_translate(paint, x, y);
    cairo_scale(paint, width, height);
    cairo_new_sub_path(paint);
    cairo_arc(paint, 0, 0, 0.5, 0, 2 * pi);
    cairo_restore(paint);
}

// Draws the background of the selfie.
void DrawEvening(cairo_t* paint, double time) {
    SetColor(paint, 0x6a5590);
    cairo_paint(paint);
    for (int i = 0; i < 7; ++i) {   // blurred lanterns in the background
        const double x = size * (0.08 + 0.15 * i), y = 70 + 34 * std::sin(i * 2.4) + 8 * std::sin(time + i);
        AddOval(paint, x, y, 54, 54);
        cairo_set_source_rgba(paint, 1, 0.75, 0.4, 0.45);
        cairo_fill(paint);
    }
}

constexpr int skin = 0xf2b98a, hair = 0x6b3a20, line = 0x4a2614;   // colors of the person in the selfie

// Draws eyes, cheeks and a smiling mouth. Positions are relative to the middle of the head.
void DrawFace(cairo_t* paint, bool isBlinking) {
    constexpr int left = -1, right = 1;
    SetColor(paint, line);
    for (const int side : {left, right}) AddOval(paint, side * 38, 6, 20, /*height=*/isBlinking ? 4 : 28);   // eyes
    cairo_fill(paint);
    for (const int side : {left, right}) AddOval(paint, side * 60, 44, 34, 20);   // cheeks
    cairo_set_source_rgba(paint, 0.95, 0.4, 0.35, 0.45);
    cairo_fill(paint);
    cairo_arc(paint, 0, 44, 36, 0.08 * pi, 0.92 * pi);   // mouth
    cairo_close_path(paint);
    Fill(paint, 0xffffff, line);
}

// In the game, players can take a selfie. There is no real camera, so this draws a smiling person. They sway a little and blink,
// depending on `time`, in seconds. The order matters: each part covers the parts that were drawn before.
void DrawPerson(cairo_t* paint, double time) {
    constexpr int shirt = 0x2a8de0, shirtLine = 0x123f7c;
    cairo_set_line_width(paint, 6);
    // From here on, all positions are relative to the middle of the head, which moves.
    cairo_translate(paint, size / 2.0 + 7 * std::sin(time * 1.3), 215 + 4 * std::sin(time * 2.1));
    cairo_rotate(paint, 0.05 * std::sin(time * 1.3));
    AddOval(paint, 0, -8, 236, 252);   // hair behind the head
    Fill(paint, hair, line);
    AddOval(paint, 0, 190, 310, 200);   // shoulders
    Fill(paint, shirt, shirtLine);
    AddOval(paint, 0, 96, 74, 70);   // neck
    Fill(paint, skin, line);
    AddOval(paint, 0, 10, 188, 206);   // head
    Fill(paint, skin, line);
    cairo_arc(paint, 0, -22, 98, 1.08 * pi, 1.92 * pi);   // hair above the forehead
    cairo_curve_to(paint, 50, -40, 10, -84, -93, -46);
    cairo_close_path(paint);
    Fill(paint, hair, line);
    DrawFace(paint, /*isBlinking=*/std::fmod(time, 3.2) < 0.14);   // every 3.2 seconds
}

// Draws the picture that the simulated camera sees at a certain time, in seconds.
Engine::SpriteRef Draw(double time) {
    cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, size, size);
    cairo_t* paint = cairo_create(surface);
    DrawEvening(paint, time);
    DrawPerson(paint, time);
    cairo_destroy(paint);
    cairo_surface_flush(surface);
    auto picture = Engine::Sprite::Make(cairo_image_surface_get_data(surface), size, size, cairo_image_surface_get_stride(surface));
    cairo_surface_destroy(surface);
    return picture;
}

}  // namespace

// Returns the camera's current picture, which changes 15 times per second.
Engine::SpriteRef FrontCamera::GetPicture() {
    constexpr double secondsPerPicture = 1 / 15.0;
    const double now = Engine::Clock::GetUnscaledTime();
    if (!picture || now - takenAt >= secondsPerPicture) {
        picture = Draw(now);
        takenAt = now;
    }
    return picture;
}

}  // namespace Services
