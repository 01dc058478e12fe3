// Renders the SVGs in assets/art at twice their size, and packs them into texture pages:
//
//     pictures ART_FOLDER OUTPUT_FOLDER [NAMES [LEVEL]]
//
// NAMES is a file with the names of the pictures that are needed, one per line. Without it, all pictures are packed. LEVEL
// is the compression level.
//
// Pictures in the same folder share pages. These are small, because the game loads a whole page to show one of its
// pictures. Large pictures have their own pages. The tiles of a set are on one large page, so that they can be drawn
// together. Rendered pictures are kept in the user's cache, and unchanged pages aren't written again.
//
// The root element of an SVG can have these attributes:
//     data-border="left top right bottom"   parts that a 9-slice doesn't stretch
//     data-pivot="x y"                      the pivot
//     data-scale="1"                        pixels per unit, for blurred pictures that don't need two
#include <librsvg/rsvg.h>
#include <zstd.h>
#include <pugixml.hpp>
#include <unistd.h>

#include <atomic>
#include <filesystem>
#include <fstream>
#include <map>
#include <set>
#include <thread>

namespace {

namespace fs = std::filesystem;

constexpr int smallPage = 512, tilesPage = 2048;
constexpr int margin = 4;   // the colours at the edge are repeated here, so that neighbours never show through, not even in mipmaps
constexpr int alone = 4;    // pictures that cover 1/4 of a page or more get their own page
constexpr char version[] = "1", pageVersion[] = "4";
constexpr int pageStep = 8;   // page sizes are multiples of this, so that mipmaps have exactly half the size
constexpr int maxSolids = 5, minSolidSize = 24;   // opaque rectangles per picture, and their minimum size in pixels
constexpr int overlap = 40;   // rectangles may overlap by this many pixels, so that there are no gaps when they are made smaller

using Pixels = std::vector<std::uint8_t>;

struct Picture {
    std::string name;   // for example "tiles/face_01"
    fs::path file, cached;
    bool isReady = false;
    std::uint64_t hash = 0;
    double size[2] = {0, 0};   // in canvas units
    std::string pivot = "0.5 0.5", border = "0 0 0 0";
    double scale = 2;            // pixels per canvas unit
    int width = 0, height = 0;   // in pixels
    int x = 0, y = 0;            // position on the page, from the lower left corner
    std::string solids;          // opaque rectangles, in the format of the index
};

struct Page {
    std::string name;
    int width = 0, height = 0;
    std::vector<Picture*> pictures;
};

std::string ReadFile(const fs::path& path) {
    std::ifstream file(path, std::ios::binary);
    return std::string(std::istreambuf_iterator<char>(file), {});
}

// Writes a temporary file and renames it, because several checkouts may use the cache at the same time.
void WriteFile(const fs::path& path, const std::string& content) {
    static std::atomic<int> count = 0;
    const fs::path temporary = fmt::format("{}.{}-{}", path.string(), getpid(), ++count);
    std::ofstream(temporary, std::ios::binary) << content;
    fs::rename(temporary, path);
}

std::uint64_t Hash(std::string_view text, std::uint64_t hash = 14695981039346656037u) {
    for (const char letter : text) hash = (hash ^ static_cast<unsigned char>(letter)) * 1099511628211u;
    return hash;
}

int level = 3;   // compression level. Downloads use a higher one, which takes longer, but saves a sixth of the size.

// Uses a window of 256 KiB, which fits into the processor's cache. So the game decompresses pages faster.
std::string Compress(const Pixels& pixels) {
    constexpr int windowBits = 18;
    const std::unique_ptr<ZSTD_CCtx, decltype(&ZSTD_freeCCtx)> packer(ZSTD_createCCtx(), ZSTD_freeCCtx);
    ZSTD_CCtx_setParameter(packer.get(), ZSTD_c_compressionLevel, level);
    ZSTD_CCtx_setParameter(packer.get(), ZSTD_c_windowLog, windowBits);
    std::string packed(ZSTD_compressBound(pixels.size()), '\0');
    packed.resize(ZSTD_compress2(packer.get(), packed.data(), packed.size(), pixels.data(), pixels.size()));
    return packed;
}

// Calls `work` for each item, and returns when all calls have ended. Several threads each take the next item, until none is left.
template <class T, class F>
void InParallel(std::vector<T>& items, const F& work) {
    std::atomic<std::size_t> next = 0;
    std::vector<std::jthread> threads;   // their destructors wait
    for (unsigned i = 0; i < std::max(std::thread::hardware_concurrency() / 2, 1u); ++i) {
        threads.emplace_back([&] {
            for (std::size_t index = next++; index < items.size(); index = next++) work(items[index]);
        });
    }
}

void Check(bool isGood, const std::string& problem) {
    if (!isGood) throw std::runtime_error(problem);
}

// Converts the picture to RGBA, beginning with the lowest row.
Pixels ToTextureOrder(cairo_surface_t* surface, int width, int height) {
    cairo_surface_flush(surface);
    Pixels pixels(std::size_t(4) * width * height);
    std::uint8_t* to = pixels.data();
    for (int y = height; y-- > 0;) {
        const std::uint8_t* from =
            cairo_image_surface_get_data(surface) + std::size_t(y) * cairo_image_surface_get_stride(surface);
        for (int x = 0; x < width; ++x, from += 4, to += 4) {
            to[0] = from[2], to[1] = from[1], to[2] = from[0], to[3] = from[3];
        }
    }
    return pixels;
}

// Reads the rendered picture from the cache.
Pixels ReadPixels(const Picture& picture) {
    const std::string packed = ReadFile(picture.cached);
    Pixels pixels(std::size_t(4) * picture.width * picture.height);
    Check(ZSTD_decompress(pixels.data(), pixels.size(), packed.data(), packed.size()) == pixels.size(),
          picture.cached.string() + " is damaged");
    return pixels;
}

struct Rectangle {
    int x = 0, y = 0, right = 0, top = 0;
    int gain = 0;   // number of opaque pixels in it that no earlier rectangle covers
};

// Returns the rectangle with the highest gain among those that only contain usable pixels.
//
// The loop goes through the rows. For each column, `heights` has the number of successive usable pixels that end in the current
// row. `steps` has the rectangles that may still become wider.
template <class Test, class Count>
Rectangle FindBestRectangle(int width, int height, const Test& isUsable, const Count& countGain) {
    struct Step {
        int from, height;
    };
    Rectangle best;
    std::vector<Step> steps;
    std::vector<int> heights(width + 1, 0);   // the last column is always empty, so that all rectangles end there
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x <= width; ++x) {
            heights[x] = x < width && isUsable(x, y) ? heights[x] + 1 : 0;
            int from = x;
            while (!steps.empty() && steps.back().height >= heights[x]) {
                from = steps.back().from;
                const int low = y + 1 - steps.back().height;
                const int gain = countGain(from, low, x, y + 1);
                if (gain > best.gain) best = {from, low, x, y + 1, gain};
                steps.pop_back();
            }
            if (heights[x] > 0) steps.push_back({from, heights[x]});
        }
        steps.clear();
    }
    return best;
}

// Finds opaque rectangles, and returns them as lines of the index. The engine doesn't draw what is behind them. The first rectangle
// is the largest one. Each of the next ones covers as many of the remaining opaque pixels as possible, and stays near them.
std::string FindSolids(const Picture& picture) {
    const int width = picture.width, height = picture.height;
    const Pixels pixels = ReadPixels(picture);
    const auto isSolid = [&](int x, int y) { return pixels[4 * (std::size_t(y) * width + x) + 3] == 255; };
    std::vector<std::uint8_t> isUncovered(std::size_t(width) * height);
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) isUncovered[std::size_t(y) * width + x] = isSolid(x, y);
    }

    std::string lines;
    for (int round = 0; round < maxSolids; ++round) {
        // For each pixel, the number of uncovered pixels in the rectangle between the picture's corner and this pixel.
        std::vector<int> sums(std::size_t(width + 1) * (height + 1));
        const auto sum = [&](int x, int y) -> int& { return sums[std::size_t(y) * (width + 1) + x]; };
        for (int y = 0; y < height; ++y) {
            for (int x = 0; x < width; ++x) {
                sum(x + 1, y + 1) = isUncovered[std::size_t(y) * width + x] + sum(x, y + 1) + sum(x + 1, y) - sum(x, y);
            }
        }
        const auto countUncovered = [&](int x, int y, int right, int top) {
            return sum(right, top) - sum(x, top) - sum(right, y) + sum(x, y);
        };
        const auto isUsable = [&](int x, int y) {
            if (!isSolid(x, y)) return false;
            const int uncoveredNearby = countUncovered(std::max(x - overlap, 0), std::max(y - overlap, 0),
                                                       std::min(x + overlap, width), std::min(y + overlap, height));
            return uncoveredNearby > 0;
        };
        Rectangle best = FindBestRectangle(width, height, isUsable, countUncovered);
        if (best.gain < minSolidSize * minSolidSize) break;
        for (int y = best.y; y < best.top; ++y) {
            std::fill_n(&isUncovered[std::size_t(y) * width + best.x], best.right - best.x, 0);
        }
        // Texture filtering mixes pixels with their neighbours, which may be transparent. So rectangles become smaller,
        // except at the picture's edge, where its colours are repeated.
        constexpr int reach = 2;
        if (best.x > 0) best.x += reach;
        if (best.y > 0) best.y += reach;
        if (best.right < width) best.right -= reach;
        if (best.top < height) best.top -= reach;
        const int size[2] = {best.right - best.x, best.top - best.y};
        if (std::min(size[0], size[1]) < minSolidSize) continue;
        lines += fmt::format("solid {} {} {} {}\n", best.x, best.y, size[0], size[1]);
    }
    return lines;
}

// Reads the attributes of the SVG, and renders it if it isn't in the cache.
void Render(Picture& picture, const fs::path& cache) {
    const std::string svg = ReadFile(picture.file);
    pugi::xml_document document;
    const auto parsed = document.load_buffer(svg.data(), svg.size());
    Check(parsed, "line " + std::to_string(1 + std::count(svg.begin(), svg.begin() + parsed.offset, '\n')) + ": " +
                      parsed.description());
    Check(svg.find("feDropShadow") == std::string::npos,
          "feDropShadow isn't supported: use feGaussianBlur, feOffset and feFlood for a shadow");
    const auto root = document.document_element();
    picture.pivot = root.attribute("data-pivot").as_string(picture.pivot.c_str());
    picture.border = root.attribute("data-border").as_string(picture.border.c_str());
    picture.scale = root.attribute("data-scale").as_double(picture.scale);

    GError* error = nullptr;
    RsvgHandle* handle = rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(svg.data()), svg.size(), &error);
    Check(handle, error ? error->message : "unreadable");
    Check(rsvg_handle_get_intrinsic_size_in_pixels(handle, &picture.size[0], &picture.size[1]),
          "width and height are missing");
    picture.width = static_cast<int>(std::ceil(picture.size[0] * picture.scale));
    picture.height = static_cast<int>(std::ceil(picture.size[1] * picture.scale));
    picture.hash = Hash(svg, Hash(version));
    picture.cached = cache / fmt::format("{:016x}", picture.hash);
    if (!fs::exists(picture.cached)) {
        cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, picture.width, picture.height);
        cairo_t* context = cairo_create(surface);
        const RsvgRectangle viewport = {0, 0, picture.size[0] * picture.scale, picture.size[1] * picture.scale};
        Check(rsvg_handle_render_document(handle, context, &viewport, &error),
              error ? error->message : "can't be drawn");
        WriteFile(picture.cached, Compress(ToTextureOrder(surface, picture.width, picture.height)));
        cairo_destroy(context);
        cairo_surface_destroy(surface);
    }
    g_object_unref(handle);
    const fs::path solids = picture.cached.string() + ".solid-parts";
    if (!fs::exists(solids)) WriteFile(solids, FindSolids(picture));
    picture.solids = ReadFile(solids);
}

// Distributes the pictures of a folder among pages. Places them side by side in rows, beginning with the tallest ones. Large
// pictures get their own pages, without a margin.
std::vector<Page> Pack(const std::string& group, std::vector<Picture*> pictures) {
    std::ranges::sort(pictures,
                      [](auto a, auto b) { return std::tie(b->height, a->name) < std::tie(a->height, b->name); });
    const int pageSize = group.starts_with("tiles") ? tilesPage : smallPage;
    std::vector<Page> pages;
    std::vector<Picture*> largePictures;
    int x = 0, rowStart = 0, rowHeight = 0;
    for (Picture* picture : pictures) {
        const int width = picture->width + 2 * margin, height = picture->height + 2 * margin;
        const bool coversMuch = picture->width * picture->height >= pageSize * pageSize / alone;   // at least 1/4 of a page
        if (coversMuch || width > pageSize || height > pageSize) {
            largePictures.push_back(picture);
            continue;
        }
        if (x + width > pageSize) {
            x = 0;
            rowStart += rowHeight;
            rowHeight = 0;
        }
        if (pages.empty() || rowStart + height > pageSize) {
            pages.push_back({group});
            x = rowStart = rowHeight = 0;
        }
        picture->x = x + margin;
        picture->y = rowStart + margin;
        x += width;
        rowHeight = std::max(rowHeight, height);
        Page& page = pages.back();
        page.width = std::max(page.width, x);
        page.height = std::max(page.height, rowStart + height);
        page.pictures.push_back(picture);
    }
    const auto roundUp = [](int length) { return (length + pageStep - 1) / pageStep * pageStep; };
    for (Page& page : pages) {
        page.width = roundUp(page.width);
        page.height = roundUp(page.height);
    }
    for (Picture* picture : largePictures) pages.push_back({group, picture->width, picture->height, {picture}});
    for (Page& page : pages) {
        std::uint64_t hash = Hash(pageVersion);
        for (const Picture* picture : page.pictures) hash = Hash(picture->name + std::to_string(picture->hash), hash);
        page.name = fmt::format("{}-{:016x}", group, hash);
    }
    return pages;
}

// Copies a picture to its place on the page. Repeats the pixels at its edge in the margin around it.
void Paste(const Picture& picture, Page& page, Pixels& pixels) {
    const Pixels source = ReadPixels(picture);
    for (int y = std::max(picture.y - margin, 0); y < std::min(picture.y + picture.height + margin, page.height); ++y) {
        const int row = std::clamp(y - picture.y, 0, picture.height - 1);
        for (int x = std::max(picture.x - margin, 0); x < std::min(picture.x + picture.width + margin, page.width);
             ++x) {
            const int column = std::clamp(x - picture.x, 0, picture.width - 1);
            std::memcpy(&pixels[4 * (std::size_t(y) * page.width + x)],
                        &source[4 * (std::size_t(row) * picture.width + column)], 4);
        }
    }
}

// Writes a page with all its mipmaps.
void Write(Page& page, const fs::path& folder) {
    if (fs::exists(folder / page.name)) return;
    Pixels level(std::size_t(4) * page.width * page.height);
    for (const Picture* picture : page.pictures) Paste(*picture, page, level);
    Pixels all = level;
    for (int width = page.width, height = page.height; width > 1 || height > 1;) {
        // Each pixel is the average of four. If the previous level has only one row or column, that counts twice.
        const int fromWidth = width, stepX = width > 1 ? 1 : 0, stepY = height > 1 ? 1 : 0;
        width = std::max(width / 2, 1);
        height = std::max(height / 2, 1);
        Pixels half(std::size_t(4) * width * height);
        for (int y = 0; y < height; ++y) {
            for (int x = 0; x < width; ++x) {
                const std::uint8_t* from = &level[4 * (std::size_t(y << stepY) * fromWidth + (x << stepX))];
                const std::uint8_t* above = from + std::size_t(4) * stepY * fromWidth;
                std::uint8_t* to = &half[4 * (std::size_t(y) * width + x)];
                for (int i = 0; i < 4; ++i) {
                    to[i] = static_cast<std::uint8_t>(
                        (from[i] + from[i + 4 * stepX] + above[i] + above[i + 4 * stepX] + 2) / 4);
                }
            }
        }
        level = std::move(half);
        all.insert(all.end(), level.begin(), level.end());
    }
    WriteFile(folder / page.name, Compress(all));
}

// Lists the pictures to render: those in the file `names`, or all SVGs if there is no such file.
std::vector<Picture> FindPictures(const fs::path& art, const char* names) {
    std::vector<Picture> pictures;
    if (names) {
        std::ifstream list(names);
        for (std::string name; std::getline(list, name);) {
            pictures.push_back({.name = name, .file = art / (name + ".svg")});
        }
        return pictures;
    }
    for (const auto& entry : fs::recursive_directory_iterator(art)) {
        if (entry.path().extension() != ".svg") continue;
        pictures.push_back(
            {.name = fs::relative(entry.path(), art).replace_extension().generic_string(), .file = entry.path()});
    }
    std::ranges::sort(pictures, {}, &Picture::name);
    return pictures;
}

fs::path GetCache() {
    const char* chosen = std::getenv("XDG_CACHE_HOME");
    const char* home = std::getenv("HOME");
    return (chosen ? fs::path(chosen) : fs::path(home ? home : "/tmp") / ".cache") / "lantern-harbor" / "pictures";
}

}  // namespace

int main(int count, char** arguments) {
    if (count < 3 || count > 5) return fmt::print(stderr, "pictures ART_FOLDER OUTPUT_FOLDER [NAMES [LEVEL]]\n"), 2;
    const fs::path art = arguments[1], output = arguments[2], cache = GetCache();
    fs::create_directories(output);
    fs::create_directories(cache);

    std::vector<Picture> pictures =
        fs::exists(art) ? FindPictures(art, count > 3 ? arguments[3] : nullptr) : std::vector<Picture>();
    const auto printErrors = [](const std::string& what, const auto& work) {   // returns false if there was an error
        try {
            work();
            return true;
        } catch (const std::exception& error) {
            fmt::print(stderr, "{}: {}\n", what, error.what());
            return false;
        }
    };
    InParallel(pictures, [&](Picture& each) {
        // If a picture can't be rendered, the game still gets the other pictures.
        each.isReady = printErrors(each.file.string(), [&] { Render(each, cache); });
    });

    // This level is only for pages. Pictures in the cache are compressed with the default level.
    if (count == 5) level = std::stoi(arguments[4]);
    std::map<std::string, std::vector<Picture*>> groups;
    for (Picture& picture : pictures) {
        if (picture.isReady) groups[picture.name.substr(0, picture.name.find('/'))].push_back(&picture);
    }
    std::vector<Page> pages;
    for (auto& [group, members] : groups) std::ranges::move(Pack(group, members), std::back_inserter(pages));
    std::atomic<bool> areAllWritten = true;
    InParallel(pages, [&](Page& page) {
        const bool isWritten = printErrors(page.name, [&] { Write(page, output); });
        if (!isWritten) areAllWritten = false;
    });

    std::string index;
    std::set<std::string> neededFiles = {"index.txt"};
    for (const Page& page : pages) {
        neededFiles.insert(page.name);
        index += fmt::format("page {} {} {}\n", page.name, page.width, page.height);
        for (const Picture* each : page.pictures) {
            index += fmt::format("{} {} {} {} {} {} {} {} {}\n", each->name, each->x, each->y,
                                 each->size[0] * each->scale, each->size[1] * each->scale, each->size[0], each->size[1],
                                 each->pivot, each->border);
            index += each->solids;
        }
    }
    WriteFile(output / "index.txt", index);
    for (const auto& entry : fs::directory_iterator(output)) {
        if (!neededFiles.contains(entry.path().filename().string())) fs::remove(entry.path());
    }
    return areAllWritten ? 0 : 1;
}
