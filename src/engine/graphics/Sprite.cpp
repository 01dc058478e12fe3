#include "engine/graphics/Sprite.h"

#include <cairo.h>

#include <set>

#include "engine/graphics/DynamicAtlas.h"
#include "engine/graphics/HasPicture.h"
#include "engine/graphics/LateSprites.h"
#include "engine/graphics/Texture.h"
#include "engine/platform/ResourcePack.h"
#include "engine/platform/Resources.h"

namespace Engine {
namespace {

constexpr char index[] = "pictures/index.txt";

using Pictures = std::map<std::string, SpriteRef, std::less<>>;

constexpr std::string_view latePrefix = "PU_";
constexpr int largestPage = 8192;   // pixels per side

using Surface = std::unique_ptr<cairo_surface_t, decltype(&cairo_surface_destroy)>;

// To draw many pictures at once, the build has combined them into large textures, the "pages". Reads the file name and the size of
// a page from the list of pictures. Its pixels are read later, when it is drawn. If the file belongs to a downloaded resource pack,
// `filesInUse` prevents it from being deleted before. Returns null if the name or the size is invalid.
std::shared_ptr<Texture> ReadPage(std::istream& lines, const std::string& folder, const std::shared_ptr<const void>& filesInUse) {
    std::string file;
    int width = 0, height = 0;
    lines >> file >> width >> height;
    const bool isInFolder = file.find('/') == file.npos;   // downloaded packs mustn't refer to other files
    const bool hasValidSize = std::min(width, height) >= 1 && std::max(width, height) <= largestPage;
    if (!isInFolder || !hasValidSize) return nullptr;
    return std::make_shared<Texture>(folder + "pictures/" + file, width, height, filesInUse);
}

// Reads an opaque area of a picture from the list of pictures. The game needn't draw what is behind this area. `pageSize` is the
// size of the texture that contains the picture, in pixels.
void ReadOpaqueArea(std::istream& lines, Vector2 pageSize, Sprite& picture) {
    Rect area;
    lines >> area.min.x >> area.min.y >> area.size.x >> area.size.y;
    const Vector2 pictureSizeInPixels = picture.area.size * pageSize;   // `picture.area` is relative to the page
    picture.opaqueAreas.push_back({area.min / pictureSizeInPixels, area.size / pictureSizeInPixels});
}

// Reads a picture from the list of pictures: first its place on the page (a texture with many pictures), in pixels, and then its
// size on the screen, its pivot and its border.
std::shared_ptr<Sprite> ReadPicture(std::istream& lines, const std::string& name, const std::shared_ptr<Texture>& page) {
    Sprite sprite{.name = name, .texture = page};
    lines >> sprite.area.min.x >> sprite.area.min.y >> sprite.area.size.x >> sprite.area.size.y;
    lines >> sprite.size.x >> sprite.size.y >> sprite.pivot.x >> sprite.pivot.y;
    for (int side = 0; side < 4; ++side) lines >> sprite.border[side];
    sprite.area = {sprite.area.min / page->GetSize(), sprite.area.size / page->GetSize()};   // from pixels to shares of the page
    return std::make_shared<Sprite>(std::move(sprite));
}

// Reads the list of all pictures in a folder, which the build has made from assets/art. To draw many pictures at once, the build
// has combined them into large textures, the "pages". The list has three kinds of lines:
//
//     page FILE WIDTH HEIGHT       a page, which contains the following pictures
//     NAME X Y WIDTH HEIGHT …      a picture on this page, in pixels from the lower left; then its size on the screen (in
//                                  canvas units), its pivot and its border
//     solid X Y WIDTH HEIGHT       an opaque area of this picture, in pixels
//
// The pages themselves are read later. As long as they exist, `filesInUse` prevents the files of a resource pack from being
// deleted. If a line is invalid, the rest is ignored.
Pictures ReadPictures(const std::string& folder, const std::shared_ptr<const void>& filesInUse) {
    Pictures pictures;
    std::istringstream lines(Resources::ReadText(folder + index).value_or(""));
    std::shared_ptr<Texture> page;
    std::shared_ptr<Sprite> picture;
    for (std::string word; lines >> word;) {
        if (word == "page") {
            page = ReadPage(lines, folder, filesInUse);
            if (!page) break;
        } else if (word == "solid") {
            if (!picture) break;
            ReadOpaqueArea(lines, page->GetSize(), *picture);
        } else {
            if (!page) break;
            picture = ReadPicture(lines, /*name=*/word, page);
            pictures[word] = picture;
        }
    }
    return pictures;
}

struct PicturesOfPack {
    explicit PicturesOfPack(const ResourcePack& pack)
        : pictures(ReadPictures(pack.GetFolder().string() + '/', pack.GetFilesInUse())) {}

    Pictures pictures;
};

// All late pictures that are used, by their folders. See LateSprites.h.
std::map<std::string, Pictures>& GetLatePictures() {
    static auto& pictures = *new std::map<std::string, Pictures>;
    return pictures;
}

// Returns a small square in one colour. Its red, green, blue and opacity all have the same value: 0 is transparent, and 255 is
// white.
SpriteRef MakeSquare(std::uint8_t value) {
    constexpr int size = 4, bytesPerRow = 4 * size;
    const std::vector<std::uint8_t> pixels(size * bytesPerRow, value);
    return Sprite::Make(pixels.data(), size, size, bytesPerRow);
}

const SpriteRef& GetTransparentPicture() {
    static const SpriteRef& transparent = *new SpriteRef(MakeSquare(0));
    return transparent;
}

// "Late" pictures are downloaded later. Lets such a picture show the pixels of `source`: the downloaded picture, or the transparent
// one as long as it is missing. All users of the late picture share its Sprite, so the Sprite itself is changed.
void SetPixels(const SpriteRef& late, const SpriteRef& source) {
    auto& sprite = const_cast<Sprite&>(*late);
    sprite.texture = source->texture;
    sprite.opaqueAreas = source->opaqueAreas;
    // Only the centre of the transparent picture is used, because its edges may be mixed with neighbouring pictures.
    sprite.area = source == GetTransparentPicture() ? Rect{source->area.GetCenter(), {0, 0}} : source->area;
}

// "Late" pictures are downloaded later, one folder at a time. The game already knows everything else about them, such as their size
// (`listed`). Returns a Sprite that all users of the picture share. It is invisible until LateSprites::Bind() adds the pixels.
SpriteRef GetLate(const SpriteRef& listed) {
    const std::string folder = listed->name.substr(0, listed->name.find('/'));
    SpriteRef& late = GetLatePictures()[folder][listed->name];
    if (!late) {
        late = std::make_shared<Sprite>(*listed);
        SetPixels(late, GetTransparentPicture());
    }
    return late;
}

// Finds a picture by its path in assets/art. Returns null if there is none, but logs no error, because some pictures are optional.
SpriteRef FindQuietly(std::string_view name) {
    static const auto& own = *new auto(ReadPictures(/*folder=*/{}, /*filesInUse=*/nullptr));   // never destroyed
    const auto find = [name](const Pictures& pictures) {
        const auto found = pictures.find(name);
        return found == pictures.end() ? nullptr : found->second;
    };
    // The current resource pack has priority over the game's own pictures.
    if (auto* pack = ResourcePack::GetCurrent()) {
        if (auto found = find(pack->GetTable<PicturesOfPack>().pictures)) return found;
    }
    const SpriteRef found = find(own);
    // "Late" pictures are downloaded later. Until then, the game only knows their size, and they are invisible.
    const bool isLate = found && name.starts_with(latePrefix);
    return isLate ? GetLate(found) : found;
}

// Converts Cairo's pixels for a texture. Cairo begins with the top row, and stores blue before red. Adds `margin` transparent
// pixels on each side, which separate the picture from its neighbours in the texture.
std::vector<std::uint8_t> Convert(const std::uint8_t* pixels, int width, int height, int stride, int margin) {
    const int fullWidth = width + 2 * margin;
    std::vector<std::uint8_t> converted(4 * fullWidth * (height + 2 * margin));
    for (int y = 0; y < height; ++y) {
        const std::uint8_t* from = pixels + (height - 1 - y) * stride;
        std::uint8_t* to = &converted[4 * ((y + margin) * fullWidth + margin)];
        for (int x = 0; x < width; ++x, from += 4, to += 4) {
            to[0] = from[2];
            to[1] = from[1];
            to[2] = from[0];
            to[3] = from[3];
        }
    }
    return converted;
}

// Reduces a photo to 500 pixels at most, because the game never shows it larger. Its size in canvas units stays the same.
SpriteRef MakePhoto(cairo_surface_t* photo) {
    constexpr float maxSize = 500;
    const Vector2 size = {cairo_image_surface_get_width(photo), cairo_image_surface_get_height(photo)};
    const float scale = std::min(1.0f, maxSize / std::max(size.x, size.y));
    const Vector2 shown = glm::max(glm::round(size * scale), Vector2(1));
    const Surface small(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, int(shown.x), int(shown.y)), cairo_surface_destroy);
    cairo_t* paint = cairo_create(small.get());
    cairo_scale(paint, shown.x / size.x, shown.y / size.y);
    cairo_set_source_surface(paint, photo, 0, 0);
    cairo_pattern_set_extend(cairo_get_source(paint), CAIRO_EXTEND_PAD);   // otherwise, the edges would be partly transparent
    cairo_paint(paint);
    cairo_destroy(paint);
    return Sprite::Make(cairo_image_surface_get_data(small.get()), int(shown.x), int(shown.y),
                        cairo_image_surface_get_stride(small.get()), scale);
}

// Returns false for huge pictures, because reading them would take seconds. Only looks at the beginning of the PNG file, which has
// the size of the picture.
bool HasReadableSize(std::string_view png) {
    constexpr std::size_t widthAt = 16, heightAt = 20;   // positions in the file, with 4 bytes each
    constexpr int largest = 4096;
    if (png.size() < heightAt + 4) return false;
    for (const std::size_t at : {widthAt, heightAt}) {
        int length = 0;
        for (std::size_t i = 0; i < 4; ++i) length = length << 8 | static_cast<std::uint8_t>(png[at + i]);
        if (length <= 0 || length > largest) return false;
    }
    return true;
}

// Returns a plain picture, which only shows the centre of a white square. At the edges of the square, the graphics card may add
// colours of neighbouring pictures.
SpriteRef MakePlain(const Sprite& square) {
    auto sprite = std::make_shared<Sprite>(square);
    sprite->area = {square.area.GetCenter(), {0, 0}};
    constexpr Rect wholePicture = {{0, 0}, {1, 1}};
    sprite->opaqueAreas = {wholePicture};
    return sprite;
}

}  // namespace

std::vector<std::string> LateSprites::GetTags() {
    std::vector<std::string> tags;
    for (const auto& [tag, pictures] : GetLatePictures()) tags.push_back(tag);
    return tags;
}

// Some pictures are downloaded later, and are invisible until then. Shows those in the folder `tag`, with the pixels of a resource
// pack. If `pack` is null, they become invisible again.
void LateSprites::Bind(const std::string& tag, ResourcePack* pack) {
    const auto late = GetLatePictures().find(tag);
    if (late == GetLatePictures().end()) return;
    const Pictures nothing;
    const Pictures& downloaded = pack ? pack->GetTable<PicturesOfPack>().pictures : nothing;
    for (const auto& [name, sprite] : late->second) {
        const auto found = downloaded.find(name);
        const bool isDownloaded = found != downloaded.end();
        SetPixels(sprite, isDownloaded ? found->second : GetTransparentPicture());
    }
}

bool HasPicture(std::string_view name) { return FindQuietly(name) != nullptr; }

// Returns a picture by its path in assets/art. If it is missing, returns null, and logs an error for the first call with this name.
SpriteRef Sprite::Find(std::string_view name) {
    static auto& missing = *new std::set<std::string, std::less<>>;
    if (auto found = FindQuietly(name)) return found;
    const bool isFirstCall = missing.emplace(name).second;
    if (isFirstCall) Log::Error("there is no picture {}", name);
    return nullptr;
}

// Creates a picture from pixels that were drawn with Cairo, for example a letter. Small pictures share a texture. Each has a
// transparent margin there, which separates it from its neighbours.
SpriteRef Sprite::Make(const std::uint8_t* pixels, int width, int height, int stride, float pixelsPerCanvasUnit) {
    constexpr int margin = 1;
    const int fullWidth = width + 2 * margin, fullHeight = height + 2 * margin;
    const auto place = DynamicAtlas::Get().Add(fullWidth, fullHeight);
    place->texture->Write(place->x, place->y, fullWidth, fullHeight, Convert(pixels, width, height, stride, margin));
    const Vector2 pageSize = place->texture->GetSize(), size = {width, height};

    struct Kept {   // keeps the place in the texture until the sprite is deleted
        std::shared_ptr<DynamicAtlas::Place> place;
        Sprite sprite;
    };
    auto kept = std::make_shared<Kept>(Kept{place, {}});
    kept->sprite.texture = place->texture;
    kept->sprite.area = {(Vector2(place->x, place->y) + float(margin)) / pageSize, size / pageSize};
    kept->sprite.size = size / pixelsPerCanvasUnit;
    return {kept, &kept->sprite};
}

SpriteRef Sprite::Make(std::shared_ptr<Texture> texture, float pixelsPerCanvasUnit) {
    const Vector2 size = texture->GetSize() / pixelsPerCanvasUnit;
    return std::make_shared<const Sprite>(Sprite{.texture = std::move(texture), .size = size});
}

// Reads a PNG file that may come from anywhere, for example the photo of a friend. Returns null if the file is invalid or too
// large.
SpriteRef Sprite::ReadPng(std::string_view content) {
    if (!HasReadableSize(content)) return nullptr;
    // Cairo, the library that reads the picture, calls this function each time it needs the next bytes.
    const auto read = [](void* source, unsigned char* to, unsigned length) {
        auto& rest = *static_cast<std::string_view*>(source);
        if (length > rest.size()) return CAIRO_STATUS_READ_ERROR;
        std::memcpy(to, rest.data(), length);
        rest.remove_prefix(length);
        return CAIRO_STATUS_SUCCESS;
    };
    const Surface photo(cairo_image_surface_create_from_png_stream(read, &content), cairo_surface_destroy);
    return cairo_surface_status(photo.get()) == CAIRO_STATUS_SUCCESS ? MakePhoto(photo.get()) : nullptr;
}

// Returns a white picture, which is used to draw plain rectangles in any colour.
const SpriteRef& Sprite::GetPlain() {
    static const SpriteRef& square = *new SpriteRef(MakeSquare(255));   // never deleted, because `plain` shows its pixels
    static const SpriteRef& plain = *new SpriteRef(MakePlain(*square));
    return plain;
}

bool FieldText<SpriteRef>::Read(const FieldSource& source, SpriteRef& value) {
    value = source.text.empty() ? nullptr : FindQuietly(source.text);
    return value || source.text.empty();
}

}  // namespace Engine
