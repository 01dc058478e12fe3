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

// Levels are JSON files. Calls visit(name, field) for each field that a file simply contains under this name. The tiles and the
// seeds aren't among them: to make the files easy to read and edit, the tiles are drawn with characters, and each seed is a list.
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

// Sets the field of a tile that a word such as "Teddy" or "4x4" describes. Returns false if the word has no meaning.
bool SetField(TileData& tile, const std::string& word) {
    if (const auto type = FromName<TileType>(word)) {
        tile.type = *type;
    } else if (const auto face = FromName<FaceType>(word)) {
        tile.faceType = *face;
    } else if (const auto special = FromName<SpecialType>(word)) {
        tile.type = TileType::Special;
        tile.specialType = *special;
    } else if (const auto envelope = FromName<StoneType>(word)) {
        tile.stoneType = *envelope;
    } else if (const auto luggage = FromName<LuggageType>(word)) {
        tile.luggageType = *luggage;
    } else {
        const bool isSize = std::sscanf(word.c_str(), "%dx%d", &tile.bounds.size.width, &tile.bounds.size.height) == 2;
        // All tiles with the same "anchor" get the same face.
        const bool isAnchor = !isSize && std::sscanf(word.c_str(), "Anchor%d", &tile.softAnchorIndex) == 1;
        return isSize || isAnchor;
    }
    return true;
}

// A level's file describes each kind of tile in words. For example, "Dots1 Normal" is a tile with a single dot in an envelope, and
// "Teddy 4x4" is a large teddy. Returns the tile for such a description.
TileData ReadTile(const std::string& description) {
    TileData tile;
    tile.bounds.size = {2, 2, 1};   // the usual size, which isn't mentioned
    std::istringstream words(description);
    for (std::string word; words >> word;) {
        if (!SetField(tile, word)) throw JsonError("unknown word in \"" + description + '"');
    }
    const bool canExist = TileModel::Create(tile) != nullptr;   // some words, such as "Undo", stand for power-ups that are no tiles
    if (!canExist) throw JsonError("invalid tile \"" + description + '"');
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
TileSize GetSizeOnBoard(const TileData& tile) { return TileModel::Create(tile)->GetBounds().size; }

// Replaces a tile in the drawing of a layer by empty places. Returns false if the tile isn't complete.
bool EraseTile(Layer& rows, std::size_t left, std::size_t top, const TileSize& size) {
    const char symbol = rows[top][left];
    for (int i = 0; i < size.width * size.height; ++i) {
        const std::size_t x = left + i % size.width;
        const std::size_t y = top + i / size.width;
        const bool isPartOfTile = y < rows.size() && x < rows[y].size() && rows[y][x] == symbol;
        if (!isPartOfTile) return false;
        rows[y][x] = noTile;
    }
    return true;
}

// A level's file contains a drawing for each layer of the board, as lines of text. An ordinary tile consists of 2 × 2 equal symbols
// there. `legend` has the tile for each symbol. Reads the drawing of layer `z`, and adds its tiles to `tiles`.
void ReadLayer(Layer rows, int z, const std::map<char, TileData>& legend, std::vector<TileData>& tiles) {
    for (std::size_t y = 0; y < rows.size(); ++y) {
        for (std::size_t x = 0; x < rows[y].size(); ++x) {
            const char symbol = rows[y][x];
            if (symbol == noTile) continue;
            const auto entry = legend.find(symbol);
            if (entry == legend.end()) throw JsonError(fmt::format("the legend lacks '{}'", symbol));
            const TileData& tile = entry->second;

            // Erasing the tile from `rows`, which is a copy, makes sure that its other symbols aren't read as further tiles.
            const bool isComplete = EraseTile(rows, x, y, GetSizeOnBoard(tile));
            if (!isComplete) throw JsonError(fmt::format("layer {}, row {}, column {}: not a whole tile", z, y, x));
            const TilePosition position = {static_cast<int>(x), static_cast<int>(y), z};
            tiles.push_back(tile.MakeCopy({position, tile.bounds.size}));
        }
    }
}

// In a level's file, the board is drawn with a character for each kind of tile. Returns the character for a new kind: the first
// letter of its description, or another one if that is taken. `symbols` has the characters of the other kinds.
char ChooseSymbol(const std::string& description, const std::map<std::string, char>& symbols) {
    const char initial = description.front();
    const std::string candidates = {static_cast<char>(std::tolower(initial)), initial};
    for (const char symbol : candidates + "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789") {
        const auto isTaken = [symbol](const auto& entry) { return entry.second == symbol; };
        if (std::ranges::none_of(symbols, isTaken)) return symbol;
    }
    throw JsonError("too many different tiles");
}

// Writes the fields of a seed as an array. Leaves out the zeros at its end, because ReadSeed() uses 0 for missing fields.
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

// Returns empty drawings of all layers, in which the level's tiles have room.
std::vector<Layer> MakeEmptyLayers(const LevelData& level) {
    TileSize size;
    for (const TileData& tile : level.tileData) {
        const TileBounds drawn(tile.bounds.position, GetSizeOnBoard(tile));
        size.width = std::max(size.width, drawn.GetRightX());
        size.height = std::max(size.height, drawn.GetBottomY());
        size.depth = std::max(size.depth, drawn.position.z + 1);
    }
    const std::string emptyRow(size.width, noTile);
    return std::vector<Layer>(size.depth, Layer(size.height, emptyRow));
}

// Draws the level for its file, so that people can read and edit it there. Each layer of the board is a drawing of characters. An
// ordinary tile consists of 2 × 2 equal characters, and the legend describes the tile for each character.
Drawing Draw(const LevelData& level) {
    Drawing drawing = {.layers = MakeEmptyLayers(level)};
    std::map<std::string, char> symbols;   // the character for each description of a tile
    for (const TileData& tile : level.tileData) {
        const std::string description = DescribeTile(tile);
        if (!symbols.contains(description)) symbols[description] = ChooseSymbol(description, symbols);
        const char symbol = symbols[description];
        drawing.legend[std::string(1, symbol)] = description;

        const auto [x, y, z] = tile.bounds.position;
        const auto [width, height, depth] = GetSizeOnBoard(tile);   // for trunks, `tile.bounds` is smaller than that
        for (int row = y; row < y + height; ++row) drawing.layers[z][row].replace(x, width, width, symbol);
    }
    return drawing;
}

// Returns a JSON array with one item per line. `indentation` is how many levels the array is indented.
std::string WriteArray(const std::vector<std::string>& items, int indentation) {
    const std::string space(2 * indentation, ' ');
    return fmt::format("[\n{0}  {1}\n{0}]", space, fmt::join(items, ",\n  " + space));
}

// Returns the drawings of all layers as JSON. Each row of a drawing gets its own line, so that people see the level in its file.
std::string WriteLayers(const std::vector<Layer>& layers) {
    std::vector<std::string> arrays;
    for (const Layer& rows : layers) {
        std::vector<std::string> quotedRows;
        for (const std::string& row : rows) quotedRows.push_back('"' + row + '"');
        arrays.push_back(WriteArray(quotedRows, /*indentation=*/2));
    }
    return WriteArray(arrays, /*indentation=*/1);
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
std::string WriteLevel(const LevelData& level) {
    std::vector<std::string> members;
    const auto addMember = [&](std::string_view name, const std::string& json) {
        members.push_back(fmt::format("  \"{}\": {}", name, json));
    };
    std::map<std::string_view, Json> defaults;
    const LevelData newLevel;
    ForEachPlainField(newLevel, [&](std::string_view name, const auto& field) { defaults[name] = ToJson(field); });
    ForEachPlainField(level, [&](std::string_view name, const auto& field) {
        const bool hasDefaultValue = ToJson(field) == defaults[name];   // the file leaves out such fields, to be short
        if (!hasDefaultValue) addMember(name, ToJson(field, Engine::JsonFields::WithoutDefaults).dump());
    });

    const Drawing drawing = Draw(level);
    addMember("legend", ToJson(drawing.legend).dump());
    addMember("layers", WriteLayers(drawing.layers));

    std::vector<std::string> seeds;   // one line for all seeds with a similar chance to win
    for (const SeedInterval& interval : level.seedIntervals.intervals) {
        if (!interval.seeds.empty()) seeds.push_back(WriteInterval(interval));
    }
    if (!seeds.empty()) addMember("seeds", WriteArray(seeds, /*indentation=*/1));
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
