#include "Picture.h"

#include <algorithm>
#include <fstream>
#include <stdexcept>

#include <fmt/format.h>
#include <fmt/std.h>

#include "engine/core/Strings.h"

namespace Levels {
namespace {

using Engine::Split;

constexpr int gapBeside = 2;
constexpr int gapBelow = 1;

// Adds a line of a drawing to the picture. Gallery describes the format.
void ReadRow(std::string_view row, int y, Picture& picture) {
    for (std::size_t x = 0; x < row.size(); ++x) {
        const char symbol = row[x];
        if (symbol == '.') continue;
        const bool isAccent = symbol >= 'a' && symbol <= 'f';
        const bool isWhole = x + 1 < row.size() && row[x + 1] == symbol;
        if (!isWhole || (!isAccent && (symbol < '1' || symbol > '6'))) {
            throw std::runtime_error(
                fmt::format("column {}: a tile needs two equal characters, 1 to 6 or a to f: \"{}\"", x + 1, row));
        }
        const int height = isAccent ? symbol - 'a' + 1 : symbol - '0';
        picture.columns.push_back({static_cast<int>(x), y, height, isAccent});
        ++x;   // skips the second half of the tile
    }
}

}  // namespace

int Picture::GetWidth() const {
    int width = 0;
    for (const Column& column : columns) width = std::max(width, column.x + 2);
    return width;
}

int Picture::GetHeight() const {
    int height = 0;
    for (const Column& column : columns) height = std::max(height, column.y + 2);
    return height;
}

Picture Picture::Mirror() const {
    Picture mirrored = *this;
    for (Column& column : mirrored.columns) column.x = GetWidth() - 2 - column.x;
    return mirrored;
}

// Removes the empty margin on the left.
void Picture::Trim() {
    const auto leftmost = std::ranges::min_element(columns, {}, &Column::x);
    const int margin = leftmost == columns.end() ? 0 : leftmost->x;
    for (Column& column : columns) column.x -= margin;
}

void Picture::Add(const Picture& other, int x, int y) {
    for (Column column : other.columns) {
        column.x += x;
        column.y += y;
        columns.push_back(column);
    }
}

Gallery::Gallery(const std::filesystem::path& folder) {
    for (const auto& file : std::filesystem::directory_iterator(folder)) Read(file.path());
    for (auto& [name, picture] : pictures) picture.Trim();
}

// Reads all pictures of a text file. Errors name the file and the line.
void Gallery::Read(const std::filesystem::path& path) {
    std::ifstream file(path);
    Picture* picture = nullptr;   // null between two pictures
    int y = 0, number = 0;
    for (std::string line; std::getline(file, line);) {
        ++number;
        if (line.empty()) {
            picture = nullptr;
        } else if (!picture) {
            picture = &pictures[line];
            if (!picture->columns.empty()) throw std::runtime_error(fmt::format("{}: two pictures are named {}", path, line));
            y = 0;
        } else {
            try {
                ReadRow(line, y, *picture);
            } catch (const std::exception& error) {
                throw std::runtime_error(fmt::format("{}, line {}, {}", path, number, error.what()));
            }
            y += 2;   // coordinates are in half tiles
        }
    }
}

// Combines pictures. For example, "sun / bell + bell" has a sun, and two bells side by side below it. "<fish" is a mirrored fish.
Picture Gallery::Compose(std::string_view description) const {
    std::vector<Picture> rows;
    int width = 0;
    for (const std::string_view row : Split(description, '/')) {
        Picture& whole = rows.emplace_back();
        for (std::string_view name : Split(row, '+')) {
            const bool isMirrored = name.starts_with('<');
            name.remove_prefix(isMirrored);
            const auto found = pictures.find(name);
            if (found == pictures.end()) throw std::runtime_error(fmt::format("unknown picture \"{}\"", name));
            const Picture part = isMirrored ? found->second.Mirror() : found->second;
            whole.Add(part, whole.columns.empty() ? 0 : whole.GetWidth() + gapBeside, 0);
        }
        width = std::max(width, whole.GetWidth());
    }

    Picture composed;
    for (const Picture& row : rows) {
        const int y = composed.columns.empty() ? 0 : composed.GetHeight() + gapBelow;
        composed.Add(row, (width - row.GetWidth()) / 2, y);
    }
    if (composed.GetWidth() > Picture::MaxWidth || composed.GetHeight() > Picture::MaxHeight) {
        throw std::runtime_error(fmt::format("\"{}\" is too large", description));
    }
    return composed;
}

}  // namespace Levels
