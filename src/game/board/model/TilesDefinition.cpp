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

// The pictures on the tiles are divided into suits, like cards. Adds faces for `tileCount` tiles of a suit, as pairs that match:
// one pair of each face, beginning again after the last face. With `forceQuartets`, adds two pairs of each face instead. So the
// level has fewer different faces.
void AddEqualPairs(Pairs& pairs, const Suit& suit, int tileCount, bool forceQuartets) {
    int tilesLeft = tileCount;
    int faceIndex = 0;
    while (forceQuartets && tilesLeft >= 4) {
        const FaceType face = suit.GetFace(faceIndex++);
        pairs.push_back({face, face});
        pairs.push_back({face, face});
        tilesLeft -= 4;
    }
    while (tilesLeft >= 2) {
        const FaceType face = suit.GetFace(faceIndex++);
        pairs.push_back({face, face});
        tilesLeft -= 2;
    }
}

// All flowers match each other, and so do all seasons. So their pairs can have two different faces.
void AddMixedPairs(Pairs& pairs, const Suit& suit, int count) {
    for (int i = 0; i < count; i += 2) pairs.push_back({suit.GetFace(i), suit.GetFace(i + 1)});
}

// `pairs` are the faces that the tiles of a level get, as pairs that match. But the level's layout already fixes the faces of some
// tiles. So this removes one pair for every two fixed tiles. `fixedFaces` are the fixed faces of one suit.
void RemoveFixedPairs(Pairs& pairs, const std::vector<FaceType>& fixedFaces) {
    std::map<FaceType, int> counts;
    for (const FaceType face : fixedFaces) ++counts[face];

    std::size_t pairsToRemove = fixedFaces.size() / 2;
    for (const auto& [face, count] : counts) {
        for (int i = 0; i < count / 2; ++i) {
            const auto pair = std::ranges::find(pairs, face, &TileTypeTuple::item1);
            if (pair == pairs.end()) break;
            pairs.erase(pair);
            --pairsToRemove;
        }
    }
    // Fixed tiles can also match if their faces differ, for example two flowers. No pair was removed for them yet, so the first
    // pairs have to go, even if they are of another suit. Keep it like this: otherwise, the seeds that are stored in the levels
    // would produce different boards.
    pairs.erase(pairs.begin(), pairs.begin() + std::min(pairsToRemove, pairs.size()));
}

std::vector<FaceType> GetFaces(const TileList& tiles) {
    std::vector<FaceType> faces;
    for (const auto& tile : tiles) {
        if (const auto* faceTile = tile->As<FaceTileModel>()) faces.push_back(faceTile->GetFaceType());
    }
    return faces;
}

}  // namespace

// When a level starts, its tiles get their faces, the pictures by which the player finds matching tiles. Returns these faces, as
// pairs that match. The level says how many tiles it has of each suit, and its layout already fixes the faces of some tiles.
std::vector<TileTypeTuple> TilesDefinition::GetTilePairs(const TileList& availableTiles,
                                                         const LevelData& levelData) const {
    const std::vector<FaceType> faces = GetFaces(availableTiles);
    Pairs pairs;
    for (const Suit& suit : suits) {
        const int tileCount = this->*suit.count;
        const bool doAllFacesMatch = FaceTypeExtensions::IsFlower(suit.first) || FaceTypeExtensions::IsSeason(suit.first);
        if (doAllFacesMatch) {
            AddMixedPairs(pairs, suit, tileCount);
        } else {
            AddEqualPairs(pairs, suit, tileCount, this->*suit.forceQuartets);
        }
        std::vector<FaceType> fixedFaces;
        std::ranges::copy_if(faces, std::back_inserter(fixedFaces), [&](FaceType face) { return suit.Contains(face); });
        RemoveFixedPairs(pairs, fixedFaces);
    }
    const bool hasLayoutDogs = std::ranges::find(faces, Bunny) != faces.end();   // the dog's old name
    const bool mustAddDogs = !hasLayoutDogs && levelData.HasTag(LevelDataTag::NewDogTile);
    if (mustAddDogs) AddEqualPairs(pairs, dogSuit, dogs, /*forceQuartets=*/false);
    return pairs;
}

// The pictures on the tiles, their faces, are divided into suits. A level says how many tiles it has of each suit. Most tiles get
// their face when the level starts, but its layout can fix some. Returns a line of text for each suit of which the layout has too
// many, or an empty text.
std::string TilesDefinition::CheckErrors(const std::vector<TileData>& tiles) const {
    const auto countFixedFaces = [&](const Suit& suit) {
        return std::ranges::count_if(tiles, [&](const TileData& tile) { return suit.Contains(tile.faceType); });
    };
    std::string errors;
    for (const Suit& suit : suits) {
        const auto fixedFaces = countFixedFaces(suit);
        const int maxFaces = this->*suit.count;
        if (fixedFaces <= maxFaces) continue;
        errors += fmt::format("Invalid number of fixed {} faces, current: {}, max: {}\n", suit.name, fixedFaces, maxFaces);
    }
    // If the layout has some dogs, the game adds no others. So the layout must have all of them. Only levels with
    // `useNewTileDistributions` have to follow this rule.
    const auto fixedDogs = countFixedFaces(dogSuit);
    if (useNewTileDistributions && fixedDogs > 0 && fixedDogs != dogs) {
        errors += fmt::format("Invalid number of fixed Dogs faces, current: {}, should be: {}\n", fixedDogs, dogs);
    }
    return errors;
}

}  // namespace Corvex::Zuzivaz
