#include "game/board/content/LevelFile.h"

#include <algorithm>
#include <map>
#include <sstream>

#include <fmt/format.h>

#include "engine/core/JsonRecord.h"
#include "engine/core/ParseJson.h"
#include "engine/platform/Resources.h"
#include "game/board/model/TileModels.h"

namespace Corvex::Zuzivaz {
namespace {

using Engine::FromName;
using Engine::Json;
using Engine::JsonError;
using Engine::ToJson;
using Engine::ToName;

using Layer = std::vector<std::string>;

constexpr char noTile = '.';

// Visits the fields that are stored as plain JSON values. The layout and the seeds have their own formats.
template <class Level, class Visit>
void ForEachPlainField(Level& level, Visit&& visit) {
    visit("threeStarScoreMultiplier", level.threeStarScoreMultiplier);
    visit("noIntermatchables", level.noIntermatchables);
    visit("specialDefinition", level.specialDefinition);
    visit("tilesDefinition", level.tilesDefinition);
    visit("curveValue", level.curveValue);
    visit("isHard", level.isHard);
    visit("isMarkedHard", level.isMarkedHard);
    visit("minRetryCount", level.minRetryCount);
    visit("normalLevelDifficultyModifier", level.normalLevelDifficultyModifier);
    visit("hardLevelDifficulty", level.hardLevelDifficulty);
    visit("zeroBucketProbability", level.zeroBucketProbability);
    visit("timeToClear", level.timeToClear);
    visit("targetPercentileName", level.targetPercentileName);
    visit("percentileNames", level.percentileNames);
    visit("percentileThreeStarScoreMultipliers", level.percentileThreeStarScoreMultipliers);
    visit("hashString", level.hashString);
    visit("hashStringNoScore", level.hashStringNoScore);
    visit("levelSeedsAdjustment", level.levelSeedsAdjustment);
    visit("skipSampling", level.seedIntervals.skipSampling);
    visit("tags", level.tags);
}

// Reads a description from the legend, such as "Face Normal" or "Teddy 4x4". Each word sets one field of the tile.
TileData ReadTile(const std::string& description) {
    TileData tile;
    tile.bounds.size = {2, 2, 1};
    const auto readSize = [&](const std::string& word) {
        return std::sscanf(word.c_str(), "%dx%d", &tile.bounds.size.width, &tile.bounds.size.height) == 2;
    };
    const auto readAnchor = [&](const std::string& word) {
        return std::sscanf(word.c_str(), "Anchor%d", &tile.softAnchorIndex) == 1;
    };
    std::istringstream words(description);
    for (std::string word; words >> word;) {
        if (const auto type = FromName<TileType>(word)) {
            tile.type = *type;
        } else if (const auto face = FromName<FaceType>(word)) {
            tile.faceType = *face;
        } else if (const auto special = FromName<SpecialType>(word)) {
            tile.type = TileType::Special;
            tile.specialType = *special;
        } else if (const auto stone = FromName<StoneType>(word)) {
            tile.stoneType = *stone;
        } else if (const auto luggage = FromName<LuggageType>(word)) {
            tile.luggageType = *luggage;
        } else if (!readSize(word) && !readAnchor(word)) {
            throw JsonError("unknown word in \"" + description + '"');
        }
    }
    if (!TileModel::Create(tile)) throw JsonError("invalid tile \"" + description + '"');
    return tile;
}

// Writes the tile's description for the legend, in the format that ReadTile() reads. Leaves out what is usual.
std::string DescribeTile(const TileData& tile) {
    const bool isFixed = tile.type == TileType::Face && tile.faceType != FaceType::Random;
    std::string words = isFixed                          ? ToName(tile.faceType)
                        : tile.type == TileType::Special ? ToName(tile.specialType)
                                                         : ToName(tile.type);
    const TileSize& size = tile.bounds.size;
    if (size != TileSize{2, 2}) words += fmt::format(" {}x{}", size.width, size.height);
    if (tile.stoneType != StoneType::None) words += ' ' + ToName(tile.stoneType);
    if (tile.luggageType != LuggageType::All) words += ' ' + ToName(tile.luggageType);
    if (tile.softAnchorIndex != 0) words += fmt::format(" Anchor{}", tile.softAnchorIndex);
    return words;
}

// Returns the size of the tile on the board. For trunks, `tile.bounds` is smaller than that.
TileSize GetDrawnSize(const TileData& tile) { return TileModel::Create(tile)->GetBounds().size; }

// A level's file contains a drawing for each layer of the board. Each tile is a rectangle there, filled with a symbol that the
// legend explains. Reads the tiles of one layer, and adds them to `tiles`.
void ReadLayer(Layer rows, int z, const std::map<char, TileData>& legend, std::vector<TileData>& tiles) {
    // Tiles are erased from `rows`, which is a copy, as soon as they are read. So the next symbol always belongs to a new tile.
    // Returns false if the symbol isn't there.
    const auto eraseSymbol = [&](std::size_t x, std::size_t y, char symbol) {
        if (y >= rows.size() || x >= rows[y].size() || rows[y][x] != symbol) return false;
        rows[y][x] = noTile;
        return true;
    };
    for (std::size_t y = 0; y < rows.size(); ++y) {
        for (std::size_t x = 0; x < rows[y].size(); ++x) {
            const char symbol = rows[y][x];
            if (symbol == noTile) continue;
            const auto tile = legend.find(symbol);
            if (tile == legend.end()) throw JsonError(fmt::format("the legend lacks '{}'", symbol));

            const TilePosition position = {static_cast<int>(x), static_cast<int>(y), z};
            const TileSize size = GetDrawnSize(tile->second);   // some tiles look larger than their `bounds`
            for (int i = 0; i < size.width * size.height; ++i) {
                if (eraseSymbol(x + i % size.width, y + i / size.width, symbol)) continue;
                throw JsonError(fmt::format("layer {}, row {}, column {}: not a whole tile", z, y, x));
            }
            tiles.push_back(tile->second.MakeCopy({position, tile->second.bounds.size}));
        }
    }
}

// Returns the first letter of the description, or another character if that letter is already used.
char ChooseSymbol(const std::string& description, const std::map<std::string, char>& legend) {
    const char initial = description.front();
    const std::string candidates = {static_cast<char>(std::tolower(initial)), initial};
    for (const char symbol : candidates + "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789") {
        const auto isTaken = [symbol](const auto& entry) { return entry.second == symbol; };
        if (std::ranges::none_of(legend, isTaken)) return symbol;
    }
    throw JsonError("too many different tiles");
}

// Writes the fields of a seed as an array, without the zeros at its end.
Json WriteSeed(const Seed& seed) {
    Json values = Json::array();
    Engine::ForEachField(seed, [&](std::string_view, const auto& field) { values.push_back(ToJson(field)); });
    while (values.size() > 1 && (values.back() == 0 || values.back() == false)) values.erase(values.size() - 1);
    return values;
}

// Reads an array with the fields of a seed. The last fields may be missing.
Seed ReadSeed(const Json& values) {
    Seed seed;
    std::size_t index = 0;
    Engine::ForEachField(seed, [&](std::string_view, auto& field) {
        if (index < values.size()) Engine::ReadJson(values[index++], field);
    });
    return seed;
}

struct Drawing {
    std::map<std::string, std::string> legend;
    std::vector<Layer> layers;
    std::vector<Json> seeds;
};

std::string WriteInterval(const SeedInterval& interval) {
    std::vector<std::string> seeds;
    for (const Seed& seed : interval.seeds) seeds.push_back(WriteSeed(seed).dump());
    return fmt::format("{}", fmt::join(seeds, ", "));
}

// Draws the level's layers with characters, and lists in the legend what each character means. ReadLayer() does the opposite.
Drawing Draw(const LevelData& level) {
    Drawing drawing;
    std::map<std::string, char> symbols;   // by the description of the tile
    TileSize size;
    for (const TileData& tile : level.tileData) {
        const TileBounds covered(tile.bounds.position, GetDrawnSize(tile));   // a trunk covers more than tile.bounds
        size = {std::max(size.width, covered.GetRightX()), std::max(size.height, covered.GetBottomY()),
                std::max(size.depth, covered.position.z + 1)};
    }
    drawing.layers.assign(size.depth, Layer(size.height, std::string(size.width, noTile)));
    for (const TileData& tile : level.tileData) {
        const std::string description = DescribeTile(tile);
        if (!symbols.contains(description)) symbols[description] = ChooseSymbol(description, symbols);
        const char symbol = symbols[description];
        drawing.legend[std::string(1, symbol)] = description;

        const auto [x, y, z] = tile.bounds.position;
        const TileSize covered = GetDrawnSize(tile);
        for (int row = y; row < y + covered.height; ++row)
            drawing.layers[z][row].replace(x, covered.width, covered.width, symbol);
    }
    return drawing;
}

// Returns a JSON array with one item per line. `depth` is how many levels the array is indented.
std::string WriteArray(const std::vector<std::string>& items, int depth) {
    const std::string space(2 * depth, ' ');
    return fmt::format("[\n{0}  {1}\n{0}]", space, fmt::join(items, ",\n  " + space));
}

}  // namespace

// Reads the plain fields first, and then the drawn layers with their legend, and the seeds.
LevelData ReadLevel(std::string_view text) {
    const Json json = Engine::ParseJson(text);
    const auto drawing = Engine::FromJson<Drawing>(json);
    LevelData level;
    ForEachPlainField(level, [&]<class Field>(std::string_view name, Field& field) {
        if (json.contains(name)) Engine::ReadJson(json[name], field);
    });

    std::map<char, TileData> legend;
    for (const auto& [symbol, description] : drawing.legend) {
        if (symbol.size() != 1) throw JsonError("the legend's keys must be single characters, not \"" + symbol + '"');
        legend[symbol[0]] = ReadTile(description);
    }
    int z = 0;
    for (const Layer& layer : drawing.layers) ReadLayer(layer, z++, legend, level.tileData);
    for (const Json& seed : drawing.seeds) level.seedIntervals.Add(ReadSeed(seed));
    return level;
}

// Returns the text of a level's file: JSON that people can read and edit. Each layer of the board looks like a drawing there.
// Fields that have their default values are left out.
std::string WriteLevel(const LevelData& level) {
    std::vector<std::string> members;
    const auto addMember = [&](std::string_view name, const std::string& json) {
        members.push_back(fmt::format("  \"{}\": {}", name, json));
    };
    std::map<std::string_view, Json> defaults;
    const LevelData empty;
    ForEachPlainField(empty, [&](std::string_view name, const auto& field) { defaults[name] = ToJson(field); });
    ForEachPlainField(level, [&](std::string_view name, const auto& field) {
        if (ToJson(field) != defaults[name]) addMember(name, ToJson(field, Engine::JsonFields::WithoutDefaults).dump());
    });

    const Drawing drawing = Draw(level);
    std::vector<std::string> layers;
    for (const Layer& rows : drawing.layers) {
        std::vector<std::string> quotedRows;
        for (const std::string& row : rows) quotedRows.push_back('"' + row + '"');
        layers.push_back(WriteArray(quotedRows, /*depth=*/2));
    }
    std::vector<std::string> seedIntervals;
    for (const SeedInterval& interval : level.seedIntervals.intervals) {
        if (!interval.seeds.empty()) seedIntervals.push_back(WriteInterval(interval));
    }
    addMember("legend", ToJson(drawing.legend).dump());
    addMember("layers", WriteArray(layers, /*depth=*/1));
    if (!seedIntervals.empty()) addMember("seeds", WriteArray(seedIntervals, /*depth=*/1));
    return fmt::format("{{\n{}\n}}\n", fmt::join(members, ",\n"));
}

LevelData LoadLevel(const std::string& name) {
    const auto text = Engine::Resources::ReadText("levels/" + name + ".json");
    if (!text) throw JsonError("missing file of level " + name);
    try {
        LevelData level = ReadLevel(*text);
        level.name = name;
        return level;
    } catch (const JsonError& error) {
        throw JsonError(name + ": " + error.what());
    }
}

}  // namespace Corvex::Zuzivaz
