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

// Blurs the picture of a white letter, for its shadow. Replaces each pixel with the average of its neighbours, up to a distance of
// `radius`: first in each row, and then in each column. After three rounds, this looks nearly like a Gaussian blur, but is faster.
void Blur(std::uint8_t* pixels, int width, int height, int bytesPerRow, int radius) {
    constexpr int bytesPerPixel = 4;   // all of them are the same, because the letter is white, and multiplied by its opacity
    std::vector<std::uint8_t> original(std::max(width, height));
    const auto blurLine = [&](std::uint8_t* first, int count, int bytesToNext) {
        for (int i = 0; i < count; ++i) original[i] = first[i * bytesToNext];
        int sum = 0;   // of the pixels from i - radius to i + radius
        for (int i = -radius; i < count; ++i) {
            const int entering = i + radius, leaving = i - radius - 1;
            if (entering < count) sum += original[entering];
            if (leaving >= 0) sum -= original[leaving];
            if (i < 0) continue;   // only adds up the neighbours of the first pixel
            const auto average = static_cast<std::uint8_t>(sum / (2 * radius + 1));
            std::fill_n(first + i * bytesToNext, bytesPerPixel, average);
        }
    };
    for (int round = 0; round < 3; ++round) {
        for (int y = 0; y < height; ++y) blurLine(pixels + y * bytesPerRow, width, bytesPerPixel);
        for (int x = 0; x < width; ++x) blurLine(pixels + x * bytesPerPixel, height, bytesPerRow);
    }
}

// Returns a copy of a font in another size, for drawing the pictures of its letters.
cairo_scaled_font_t* Resize(cairo_scaled_font_t* font, float size) {
    // The font's matrix has its size. It also slants the letters if the font has no italic style, so keep its proportions.
    cairo_matrix_t fontMatrix;
    cairo_scaled_font_get_font_matrix(font, &fontMatrix);
    const double factor = size / fontMatrix.yy;
    cairo_matrix_init(&fontMatrix, fontMatrix.xx * factor, fontMatrix.yx * factor, fontMatrix.xy * factor, size, 0, 0);
    cairo_matrix_t noTransformation;   // of the picture
    cairo_matrix_init_identity(&noTransformation);

    cairo_font_options_t* options = cairo_font_options_create();
    // Don't change the letters to fit whole pixels (hinting), because the pictures may be scaled later.
    cairo_font_options_set_hint_style(options, CAIRO_HINT_STYLE_NONE);
    cairo_font_options_set_hint_metrics(options, CAIRO_HINT_METRICS_OFF);
    cairo_font_options_set_antialias(options, CAIRO_ANTIALIAS_GRAY);   // smooth edges without colours
    cairo_scaled_font_t* resized =
        cairo_scaled_font_create(cairo_scaled_font_get_font_face(font), &fontMatrix, &noTransformation, options);
    cairo_font_options_destroy(options);
    return resized;
}

// Draws the picture of a letter. It is white, so that it can be shown in any colour. The picture can also be an outline, which is
// a fat letter, or a blurred shadow: see `look`. `glyph` is the number of the letter in the font.
std::shared_ptr<Typeface::Letter> Make(cairo_scaled_font_t* anySize, std::uint32_t glyph, Typeface::Look look) {
    const std::unique_ptr<cairo_scaled_font_t, decltype(&cairo_scaled_font_destroy)> font(Resize(anySize, look.size),
                                                                                          &cairo_scaled_font_destroy);
    const cairo_glyph_t drawn = {glyph, 0, 0};
    cairo_text_extents_t extents;
    cairo_scaled_font_glyph_extents(font.get(), &drawn, 1, &extents);
    auto letter = std::make_shared<Typeface::Letter>();
    const bool isSpace = extents.width <= 0 || extents.height <= 0;
    if (isSpace) return letter;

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
    cairo_set_scaled_font(context, font.get());
    if (look.fatness > 0) {   // draws a thick line around the letter, and fills the letter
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
    const int bytesPerRow = cairo_image_surface_get_stride(picture.surface);
    if (blurRadius > 0) Blur(pixels, width, height, bytesPerRow, blurRadius);
    letter->sprite = Sprite::Make(pixels, width, height, bytesPerRow);
    letter->place = {{left, -top - height}, {width, height}};
    return letter;
}

}  // namespace

// A typeface is a font with the pictures of its letters. Returns all typefaces that texts have used, by their names.
std::map<std::string, Typeface, std::less<>>& Typeface::GetAll() {
    static std::map<std::string, Typeface, std::less<>>* typefaces = nullptr;
    if (!typefaces) {
        typefaces = new std::map<std::string, Typeface, std::less<>>;   // never deleted, so that it exists until the program ends
        // The pictures of all letters are in the same few textures. When these are full, delete letters that aren't used any more.
        DynamicAtlas::Get().makeRoom = [] { ForgetUnusedOfAllTypefaces(maxUnusedFramesIfFull); };
    }
    return *typefaces;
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

// Returns the picture of a letter, in a certain size and look. Draws it when a text needs it for the first time, and keeps it for
// other texts. `glyph` is the number of the letter in the font.
std::shared_ptr<const Typeface::Letter> Typeface::Draw(std::uint32_t glyph, Look look) {
    // From time to time, delete pictures that no text has used for minutes.
    static int lastCheck = 0;   // the frame of the last check, for all typefaces
    if (Clock::GetFrame() - lastCheck >= framesBetweenChecks) {
        lastCheck = Clock::GetFrame();
        ForgetUnusedOfAllTypefaces(maxUnusedFrames);
    }
    std::shared_ptr<Letter>& letter = letters[{glyph, look}];
    if (!letter) letter = Make(font, glyph, look);
    letter->usedAt = Clock::GetFrame();
    return letter;
}

// The game keeps a picture of each letter that a text has used. This deletes the pictures that no text has used for this many
// frames. Called from time to time, and if there is no space for a new picture.
void Typeface::ForgetUnusedOfAllTypefaces(int frames) {
    const int now = Clock::GetFrame();
    for (auto& [name, typeface] : GetAll()) {
        std::erase_if(typeface.letters, [&](const auto& entry) {
            const std::shared_ptr<Letter>& letter = entry.second;
            if (!letter) return false;   // its picture is just being created, and needs the space
            const bool isInText = letter.use_count() > 1;   // texts share the ownership of their letters with this list
            return !isInText && now - letter->usedAt > frames;
        });
    }
}

}  // namespace Engine
