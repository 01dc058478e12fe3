#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace Levels {

// Tiles that lie on each other. Places are in half tiles, so that rows may stand half a tile aside.
struct Column {
    int x = 0;
    int y = 0;
    int height = 1;
    bool isAccent = false;   // an eye, a flame, a jewel: what is special in a level stands here first
};

// What a layout shows, seen from above.
struct Picture {
    static constexpr int MaxWidth = 18;   // that fits the screen beside the interface
    static constexpr int MaxHeight = 22;

    std::vector<Column> columns;

    int GetWidth() const;
    int GetHeight() const;
    Picture Mirror() const;
    void Trim();
    void Add(const Picture& other, int x, int y);
};

// The drawings of a folder. In their texts a name stands above each, and an empty line below:
//
//     crown
//     aa......aa......aa
//     11......11......11
//     1111..111111..1111
//     222222222222222222
//
// A line is a row of tiles, two characters a tile: how many lie on each other, or as a letter (a: 1, b: 2) an accent.
class Gallery {
public:
    explicit Gallery(const std::filesystem::path& folder);

    // "fish": as drawn; "<fish": turned round; "sun / fish": one above the other; "bell + bell": side by side.
    Picture Compose(std::string_view description) const;

private:
    void Read(const std::filesystem::path& file);

    std::map<std::string, Picture, std::less<>> pictures;
};

}  // namespace Levels
