#include "engine/text/Typeface.h"

#include <cairo-ft.h>
#include <pango/pangocairo.h>

#include "engine/core/Clock.h"
#include "engine/graphics/DynamicAtlas.h"

namespace Engine {
namespace {

// Unused letters are deleted after 5 minutes, or after 30 seconds if there is no space for new ones.
constexpr int maxUnusedFrames = 18000, maxUnusedFramesIfFull = 1800;
constexpr int framesBetweenChecks = 300;

struct Surface {
    cairo_surface_t* surface;
    cairo_t* context;

    Surface(int width, int height)
        : surface(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height)), context(cairo_create(surface)) {}
    ~Surface() {
        cairo_destroy(context);
        cairo_surface_destroy(surface);
    }
    Surface(const Surface&) = delete;
};

// Blurs a white letter. Uses three box filters, which together are similar to a Gaussian blur. White pixels that are premultiplied
// by their opacity have four equal bytes, so it's enough to read the first one.
void Blur(std::uint8_t* pixels, int width, int height, int stride, int radius) {
    std::vector<std::uint8_t> line(std::max(width, height));
    const auto blurLine = [&](std::uint8_t* first, int count, int step) {
        for (int i = 0; i < count; ++i) line[i] = first[i * step];
        int sum = 0;   // of the pixels around i: from i - radius to i + radius
        for (int i = -radius; i < count; ++i) {
            const int entering = i + radius, leaving = i - radius - 1;
            if (entering < count) sum += line[entering];
            if (leaving >= 0) sum -= line[leaving];
            if (i >= 0) std::fill_n(first + i * step, 4, static_cast<std::uint8_t>(sum / (2 * radius + 1)));
        }
    };
    for (int round = 0; round < 3; ++round) {
        for (int y = 0; y < height; ++y) blurLine(pixels + y * stride, width, 4);
        for (int x = 0; x < width; ++x) blurLine(pixels + x * 4, height, stride);
    }
}

// Returns the font in another size. Its letters aren't adapted to whole pixels (hinting), because texts may be scaled later. The
// font's matrix is kept, because it slants the letters if the font has no italic style.
cairo_scaled_font_t* Resize(cairo_scaled_font_t* font, float size) {
    cairo_matrix_t shape, upright;
    cairo_scaled_font_get_font_matrix(font, &shape);
    const double factor = size / shape.yy;
    cairo_matrix_init(&shape, shape.xx * factor, shape.yx * factor, shape.xy * factor, size, 0, 0);
    cairo_matrix_init_identity(&upright);
    cairo_font_options_t* options = cairo_font_options_create();
    cairo_font_options_set_hint_style(options, CAIRO_HINT_STYLE_NONE);
    cairo_font_options_set_hint_metrics(options, CAIRO_HINT_METRICS_OFF);
    cairo_font_options_set_antialias(options, CAIRO_ANTIALIAS_GRAY);
    cairo_scaled_font_t* resized =
        cairo_scaled_font_create(cairo_scaled_font_get_font_face(font), &shape, &upright, options);
    cairo_font_options_destroy(options);
    return resized;
}

// Draws a single letter in white, so that it can be shown in any colour. `glyph` is the number of the letter in the font.
std::shared_ptr<Typeface::Letter> Make(cairo_scaled_font_t* anySize, std::uint32_t glyph, Typeface::Look look) {
    cairo_scaled_font_t* font = Resize(anySize, look.size);
    cairo_glyph_t drawn = {glyph, 0, 0};
    cairo_text_extents_t extents;
    cairo_scaled_font_glyph_extents(font, &drawn, 1, &extents);
    auto letter = std::make_shared<Typeface::Letter>();
    const bool isSpace = extents.width <= 0 || extents.height <= 0;
    if (!isSpace) {
        const int blurRadius = static_cast<int>(std::lround(look.blur));
        const int margin = static_cast<int>(std::ceil(look.fatness)) + 3 * blurRadius + 1;   // Blur() uses the radius three times
        const int left = static_cast<int>(std::floor(extents.x_bearing)) - margin;
        const int top = static_cast<int>(std::floor(extents.y_bearing)) - margin;
        const int width = static_cast<int>(std::ceil(extents.x_bearing + extents.width)) + margin - left;
        const int height = static_cast<int>(std::ceil(extents.y_bearing + extents.height)) + margin - top;

        const Surface picture(width, height);
        cairo_t* context = picture.context;
        cairo_translate(context, -left, -top);
        cairo_set_source_rgb(context, 1, 1, 1);
        cairo_set_scaled_font(context, font);
        if (look.fatness > 0) {
            cairo_glyph_path(context, &drawn, 1);
            cairo_set_line_width(context, 2 * look.fatness);
            cairo_set_line_join(context, CAIRO_LINE_JOIN_ROUND);
            cairo_stroke_preserve(context);
            cairo_fill(context);
        } else {
            cairo_show_glyphs(context, &drawn, 1);
        }
        cairo_surface_flush(picture.surface);
        std::uint8_t* pixels = cairo_image_surface_get_data(picture.surface);
        const int stride = cairo_image_surface_get_stride(picture.surface);
        if (blurRadius > 0) Blur(pixels, width, height, stride, blurRadius);
        letter->sprite = Sprite::Make(pixels, width, height, stride);
        letter->place = {{left, -top - height}, {width, height}};
    }
    cairo_scaled_font_destroy(font);
    return letter;
}

}  // namespace

// Returns all typefaces by their names. They share the textures of an atlas, which calls `makeRoom` when it is full. The list is
// never deleted, so that it can be used until the program has ended.
std::map<std::string, Typeface, std::less<>>& Typeface::GetAll() {
    static auto& typefaces = *[] {
        DynamicAtlas::Get().makeRoom = [] { ForgetUnusedOfAllTypefaces(maxUnusedFramesIfFull); };
        return new std::map<std::string, Typeface, std::less<>>;
    }();
    return typefaces;
}

Typeface::Typeface(std::string family, cairo_scaled_font_t* font)
    : family(std::move(family)), font(cairo_scaled_font_reference(font)) {
    if (const FT_Face face = cairo_ft_scaled_font_lock_face(font)) {
        isColored = FT_HAS_COLOR(face);
        cairo_ft_scaled_font_unlock_face(font);
    }
}

// Returns the typeface of a font. All sizes of a font share one, which is created when the font is used for the first time.
Typeface& Typeface::Get(PangoFont* font) {
    PangoFontDescription* description = pango_font_describe(font);
    pango_font_description_unset_fields(description, PANGO_FONT_MASK_SIZE);
    char* name = pango_font_description_to_string(description);
    auto found = GetAll().find(std::string_view(name));
    if (found == GetAll().end()) {
        cairo_scaled_font_t* scaled = pango_cairo_font_get_scaled_font(PANGO_CAIRO_FONT(font));
        found = GetAll().try_emplace(name, pango_font_description_get_family(description), scaled).first;
    }
    g_free(name);
    pango_font_description_free(description);
    return found->second;
}

// Returns the picture of a letter. Draws it when it is used for the first time, and keeps it for other texts. From time to time,
// deletes letters that no text has used for minutes.
std::shared_ptr<const Typeface::Letter> Typeface::Draw(std::uint32_t glyph, Look look) {
    static int lastCheck = 0;   // the frame of the last check, for all typefaces
    if (Clock::GetFrame() - lastCheck >= framesBetweenChecks) {
        lastCheck = Clock::GetFrame();
        ForgetUnusedOfAllTypefaces(maxUnusedFrames);
    }
    auto& letter = letters[{glyph, look}];
    if (!letter) letter = Make(font, glyph, look);
    letter->usedAt = Clock::GetFrame();
    return letter;
}

// Deletes letters that aren't part of any text, and weren't drawn for this many frames. Called from time to time, and if there is
// no space for the picture of a new letter.
void Typeface::ForgetUnusedOfAllTypefaces(int frames) {
    const int now = Clock::GetFrame();
    for (auto& [name, typeface] : GetAll()) {
        std::erase_if(typeface.letters, [&](const auto& each) {
            const std::shared_ptr<Letter>& letter = each.second;
            // The count is 0 for a new letter, which is null until there is space for its picture.
            const bool isUnused = letter.use_count() == 1;
            return isUnused && now - letter->usedAt > frames;
        });
    }
}

}  // namespace Engine
