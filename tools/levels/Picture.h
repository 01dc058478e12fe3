#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace Levels {

// A stack of tiles. Coordinates are in half tiles, because rows can be shifted by half a tile.
struct Column {
    int x = 0;
    int y = 0;
    int height = 1;
    bool isAccent = false;   // for conspicuous parts of the picture, such as an eye. Special tiles are placed here first.
};

// The shape of a level, as seen from above.
struct Picture {
    static constexpr int MaxWidth = 18;   // leaves room for the UI on the screen
    static constexpr int MaxHeight = 22;

    std::vector<Column> columns;

    int GetWidth() const;
    int GetHeight() const;
    Picture Mirror() const;
    void Trim();
    void Add(const Picture& other, int x, int y);
};

// The pictures in a folder. Each text file has a name, the picture below it, and an empty line:
//
//     crown
//     aa......aa......aa
//     11......11......11
//     1111..111111..1111
//     222222222222222222
//
// Each line is a row of tiles. Each tile has two equal characters: the height of the stack, or a letter for an accent. "a" is an
// accent with the height 1, "b" with the height 2.
class Gallery {
public:
    explicit Gallery(const std::filesystem::path& folder);

    // Combines pictures. "fish" is the picture itself, and "<fish" is mirrored. "sun / fish" has one picture above the other,
    // and "bell + bell" has them side by side.
    Picture Compose(std::string_view description) const;

private:
    void Read(const std::filesystem::path& file);

    std::map<std::string, Picture, std::less<>> pictures;
};

}  // namespace Levels
