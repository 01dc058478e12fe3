#include "game/board/model/TilesDefinition.h"

#include <algorithm>
#include <map>
#include <string_view>

#include <fmt/format.h>

#include "game/board/content/LevelData.h"
#include "game/board/model/TileModels.h"

namespace Corvex::Zuzivaz {
namespace {

using Pairs = std::vector<TileTypeTuple>;

struct Suit {
    std::string_view name;
    FaceType first;
    FaceType last;
    int TilesDefinition::*count;
    bool TilesDefinition::*forceQuartets = nullptr;

    bool Contains(FaceType face) const { return first <= face && face <= last; }
    FaceType GetFace(int index) const {   // after the last face, continues with the first
        const int size = static_cast<int>(last) - static_cast<int>(first) + 1;
        return static_cast<FaceType>(static_cast<int>(first) + index % size);
    }
};

using enum FaceType;
using T = TilesDefinition;
constexpr Suit suits[] = {
    {"Dots", Dots1, Dots9, &T::dots, &T::forceDotsQuartets},
    {"Bamboo", Bamboo1, Bamboo9, &T::bamboo, &T::forceBambooQuartets},
    {"Characters", Characters1, Characters9, &T::characters, &T::forceCharactersQuartets},
    {"Winds", WindsEast, WindsNorth, &T::winds, &T::forceWindsQuartets},
    {"Dragons", DragonsRed, DragonsWhite, &T::dragons, &T::forceDragonsQuartets},
    {"Flowers", FlowersPlum, FlowersBamboo, &T::flowers},
    {"Seasons", SeasonsSpring, SeasonsWinter, &T::seasons},
};
constexpr Suit dogSuit = {"Dogs", Bunny, Bunny, &T::dogs};

// Adds `count` tiles of the suit: a pair of each face, or with `forceQuartets` two equal pairs of each face, as long as there are
// enough tiles. After the suit's last face, continues with the first one.
void AddEqualPairs(Pairs& pairs, const Suit& suit, int count, bool forceQuartets) {
    const int quartetCount = forceQuartets ? count / 4 : 0;
    for (int i = 0; i < quartetCount; ++i) pairs.insert(pairs.end(), 2, {suit.GetFace(i), suit.GetFace(i)});
    const int pairCount = (count - 4 * quartetCount) / 2;
    for (int i = quartetCount; i < quartetCount + pairCount; ++i) pairs.push_back({suit.GetFace(i), suit.GetFace(i)});
}

// All flowers match each other, and so do all seasons. So their pairs can have two different faces.
void AddMixedPairs(Pairs& pairs, const Suit& suit, int count) {
    for (int i = 0; i < count; i += 2) pairs.push_back({suit.GetFace(i), suit.GetFace(i + 1)});
}

// Removes a pair for every two tiles whose face is fixed in the layout. If there is no pair with the same face, removes the first
// pair of the list instead, even if it belongs to another suit, because the number of pairs has to fit the remaining tiles.
void RemoveFixedPairs(Pairs& pairs, const std::vector<FaceType>& fixed) {
    std::map<FaceType, int> counts;
    for (const FaceType face : fixed) ++counts[face];

    std::size_t missing = fixed.size() / 2;
    for (const auto& [face, count] : counts) {
        for (int i = 0; i < count / 2; ++i) {
            const auto pair = std::ranges::find(pairs, face, &TileTypeTuple::item1);
            if (pair == pairs.end()) break;
            pairs.erase(pair);
            --missing;
        }
    }
    pairs.erase(pairs.begin(), pairs.begin() + std::min(missing, pairs.size()));
}

}  // namespace

// Returns the faces that the board deals to the tiles of the layout, as matching pairs. Tiles whose face is fixed in the layout
// don't need one. If the layout has fixed dogs (FaceType::Bunny), no further dogs are added.
std::vector<TileTypeTuple> TilesDefinition::GetTilePairs(const TileList& availableTiles,
                                                         const LevelData& levelData) const {
    std::vector<FaceType> faces;
    for (const auto& tile : availableTiles) {
        if (const auto* faceTile = tile->As<FaceTileModel>()) faces.push_back(faceTile->GetFaceType());
    }

    Pairs pairs;
    for (const Suit& suit : suits) {
        if (FaceTypeExtensions::IsFlower(suit.first) || FaceTypeExtensions::IsSeason(suit.first)) {
            AddMixedPairs(pairs, suit, this->*suit.count);
        } else {
            AddEqualPairs(pairs, suit, this->*suit.count, this->*suit.forceQuartets);
        }
        std::vector<FaceType> fixed;
        std::ranges::copy_if(faces, std::back_inserter(fixed), [&](FaceType face) { return suit.Contains(face); });
        RemoveFixedPairs(pairs, fixed);
    }
    const bool hasDogs = std::ranges::find(faces, Bunny) != faces.end();
    if (!hasDogs && levelData.HasTag(LevelDataTag::NewDogTile)) {
        AddEqualPairs(pairs, dogSuit, dogs, /*forceQuartets=*/false);
    }
    return pairs;
}

// Most tiles get their faces when the level starts, but a layout can also fix the face of a tile. Returns a text for each suit of
// which the layout fixes more faces than the level has. The text is empty if everything is right.
std::string TilesDefinition::CheckErrors(const std::vector<TileData>& tiles) const {
    const auto countFixedFaces = [&](const Suit& suit) {
        return std::ranges::count_if(tiles, [&](const TileData& tile) { return suit.Contains(tile.faceType); });
    };
    std::string errors;
    for (const Suit& suit : suits) {
        const auto current = countFixedFaces(suit);
        if (current <= this->*suit.count) continue;
        errors += fmt::format("Invalid number of fixed {} faces, current: {}, max: {}\n", suit.name, current,
                              this->*suit.count);
    }
    // In levels with the new distribution, no dogs are added to a layout that has some. So the layout must have all of them.
    const auto fixedDogs = countFixedFaces(dogSuit);
    if (useNewTileDistributions && fixedDogs > 0 && fixedDogs != dogs) {
        errors += fmt::format("Invalid number of fixed Dogs faces, current: {}, should be: {}\n", fixedDogs, dogs);
    }
    return errors;
}

}  // namespace Corvex::Zuzivaz
