#include "Layout.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <optional>
#include <stdexcept>

#include "game/foundation/extensions/GenericEnumerableExtensions.h"

namespace Levels {
namespace {

using namespace Corvex::Zuzivaz;
using Corvex::Extension::GenericEnumerableExtensions;
using Tiles = std::vector<TileData>;
using enum NeighbourFlags;

bool IsPlain(const TileData& tile) {
    return tile.type == TileType::Face && tile.faceType == FaceType::Random && tile.stoneType == StoneType::None &&
           tile.softAnchorIndex == 0;
}
bool IsDealt(const TileData& tile) { return tile.type == TileType::Face && tile.faceType == FaceType::Random; }

// Returns the sides on which the tile has neighbours.
NeighbourFlags GetSides(const Tiles& tiles, const TileData& tile) {
    auto sides = None;
    for (const TileData& other : tiles) sides |= tile.bounds.FindSideOf(other.bounds);
    return sides;
}

bool IsSeen(const Tiles& tiles, const TileData& tile) { return (GetSides(tiles, tile) & UpperLayer) == None; }
bool IsFree(const Tiles& tiles, const TileData& tile) {
    const auto sides = GetSides(tiles, tile);
    return (sides & UpperLayer) == None && (sides & (Left | Right)) != (Left | Right);
}
bool IsHeld(const Tiles& tiles, const TileData& tile) { return !IsFree(tiles, tile); }
// Returns true if the tile is visible, but not free. The player's first envelopes are placed there.
bool IsShut(const Tiles& tiles, const TileData& tile) { return IsSeen(tiles, tile) && IsHeld(tiles, tile); }
bool IsHeldOnGround(const Tiles& tiles, const TileData& tile) {   // for luggage, which could block a trunk from a higher layer
    return tile.bounds.position.z == 0 && IsHeld(tiles, tile);
}
bool IsAny(const Tiles&, const TileData&) { return true; }

// Blocks never disappear, and envelopes only open when both of their sides are free. If two such tiles were in the same row, they
// would block each other and everything between them forever.
bool HoldsRow(const TileData& tile) {
    return tile.type == TileType::Block || TileData::IsEnvelopeStoneType(tile.stoneType);
}
// Returns true if there is no block or envelope in the tile's row, which consists of all tiles that touch each other sideways.
bool IsRowOpen(const Tiles& tiles, const TileData& tile) {
    std::vector<const TileData*> row = {&tile};   // grows while the loop finds more neighbours
    for (std::size_t i = 0; i < row.size(); ++i) {
        if (HoldsRow(*row[i])) return false;
        for (const TileData& other : tiles) {
            const bool isBeside = (row[i]->bounds.FindSideOf(other.bounds) & (Left | Right)) != None;
            const bool isKnown = std::ranges::find(row, &other) != row.end();
            if (isBeside && !isKnown) row.push_back(&other);
        }
    }
    return true;
}
// Returns true if there is neither a block nor an envelope in the tile's row, or directly above or below the tile.
bool IsOpenAllAround(const Tiles& tiles, const TileData& tile) {
    const bool isNextToHolder = std::ranges::any_of(tiles, [&](const TileData& other) {
        return HoldsRow(other) && (tile.bounds.FindSideOf(other.bounds) & (Top | Bottom)) != None;
    });
    return !isNextToHolder && IsRowOpen(tiles, tile);
}
bool IsOpenGround(const Tiles& tiles, const TileData& tile) {   // blocks never disappear, so nothing may lie below them
    return tile.bounds.position.z == 0 && IsOpenAllAround(tiles, tile);
}

// Where tiles of a kind can be placed. If the kind is new to the player, `fitsNew` must be true, too. `change` turns a
// plain tile into this kind. `index` counts the tiles of the same kind.
struct Rule {
    bool (*fits)(const Tiles& tiles, const TileData& tile);
    bool (*fitsNew)(const Tiles& tiles, const TileData& tile);
    void (*change)(TileData& tile, int index);
};

template <TileType type>
void SetType(TileData& tile, int) { tile.type = type; }
template <StoneType stone>
void SetStone(TileData& tile, int) { tile.stoneType = stone; }
// The special tiles take turns after every second tile, because most tiles are placed together with their mirror image.
template <SpecialType... specials>
void SetSpecial(TileData& tile, int index) {
    constexpr SpecialType all[] = {specials...};
    tile.type = TileType::Special;
    tile.specialType = all[index / 2 % std::size(all)];
}
template <FaceType... faces>
void SetFace(TileData& tile, int index) {
    constexpr FaceType all[] = {faces...};
    tile.faceType = all[index % std::size(all)];
}
template <int colours>
void SetLuggage(TileData& tile, int index) {
    tile.type = TileType::Luggage;
    tile.luggageType = static_cast<LuggageType>(1 + index / 2 % colours);
}
void SetAnchor(TileData& tile, int index) { tile.softAnchorIndex = 1 + index / 4; }

const std::map<Kind, Rule> rules = {
    {Kind::Special, {IsAny, IsFree, SetSpecial<SpecialType::Bomb, SpecialType::Hint>}},
    {Kind::Seasons, {IsFree, IsFree, SetFace<FaceType::SeasonsSpring, FaceType::SeasonsAutumn, FaceType::FlowersPlum,
                                             FaceType::FlowersChrysanthemum>}},
    {Kind::Teddy, {IsHeld, IsSeen, SetType<TileType::Teddy>}},
    {Kind::Golden, {IsAny, IsSeen, SetType<TileType::Golden>}},
    {Kind::Normal, {IsRowOpen, IsShut, SetStone<StoneType::Normal>}},
    {Kind::Block, {IsOpenGround, IsSeen, SetType<TileType::Block>}},
    {Kind::Trunk, {IsHeldOnGround, IsSeen, SetLuggage<3>}},
    {Kind::TwoTrunks, {IsHeldOnGround, IsSeen, SetLuggage<2>}},
    {Kind::Anchored, {IsAny, IsAny, SetAnchor}},
    {Kind::Super, {IsOpenAllAround, IsShut, SetStone<StoneType::Super>}},
    {Kind::Combo, {IsFree, IsFree, SetSpecial<SpecialType::Combo>}},
    {Kind::Bunny, {IsAny, IsSeen, SetFace<FaceType::Bunny>}},
    {Kind::OpaqueNormal, {IsRowOpen, IsShut, SetStone<StoneType::OpaqueNormal>}},
    {Kind::Friendly, {IsHeld, IsSeen, SetStone<StoneType::Friendly>}},
    {Kind::OpaqueSuper, {IsOpenAllAround, IsShut, SetStone<StoneType::OpaqueSuper>}},
};

}  // namespace

// Begins with a plain tile at each place. Coordinates and sizes are in half tiles.
Layout::Layout(const std::vector<Place>& places, Random& random) : random(random) {
    for (const auto& [position, isAccent] : places) {
        tiles.push_back({{position, 2, 2, 1}, FaceType::Random, StoneType::None, 0});
        if (isAccent) accents.push_back(position);
        width = std::max(width, position.x + 2);
    }
}

TileData* Layout::Find(TilePosition position) {
    const auto isThere = [position](const TileData& tile) { return tile.bounds.position == position; };
    const auto tile = std::ranges::find_if(tiles, isThere);
    return tile == tiles.end() ? nullptr : &*tile;
}

// Returns the tiles that another kind can replace. Each tile is in a group with its mirror image, so that the layout stays
// symmetric. Conspicuous parts of the picture come first, then tiles that players have to free. Apart from that, the order is
// random.
std::vector<Layout::Group> Layout::GetPlainGroups() {
    std::vector<Group> groups;
    for (const TileData& tile : tiles) {
        const auto [x, y, z] = tile.bounds.position;
        const TileData* image = Find({width - 2 - x, y, z});
        if (!IsPlain(tile) || (image && !IsPlain(*image))) continue;
        if (!image || image == &tile) {
            groups.push_back({{x, y, z}});
        } else if (x < image->bounds.position.x) {   // tiles on the right are already in the group of their mirror image
            groups.push_back({{x, y, z}, image->bounds.position});
        }
    }
    GenericEnumerableExtensions::Shuffle(groups, random);
    std::ranges::stable_partition(groups, [this](const Group& group) { return IsHeld(tiles, *Find(group.front())); });
    std::ranges::stable_partition(groups, [this](const Group& group) {
        return std::ranges::find(accents, group.front()) != accents.end();
    });
    return groups;
}

// Replaces plain tiles by this kind, and returns how many. Begins with conspicuous parts of the picture, and continues with tiles
// that are covered or blocked, so that players have to free them first. Luggage also gets its trunks.
// If `isNew` is set, players see this kind for the first time, so it only uses places where they notice it.
int Layout::Put(Kind kind, int count, bool isNew) {
    if (kind == Kind::BigTeddy) {
        const TileData teddy({{}, {4, 4, 1}}, TileType::Teddy, StoneType::None);
        int done = 0;
        while (done < count && PutLarge(2, 2, /*isHigh=*/true, teddy)) ++done;
        return done;
    }
    const std::vector<LuggageType> trunks = kind == Kind::Trunk       ? std::vector{LuggageType::All}
                                            : kind == Kind::TwoTrunks ? std::vector{LuggageType(1), LuggageType(2)}   // blue, pink
                                                                      : std::vector<LuggageType>();
    for (const LuggageType luggage : trunks) {
        TileData trunk({{}, {2, 2, 1}}, TileType::Trunk, StoneType::None);
        trunk.luggageType = luggage;
        if (!PutLarge(3, 2, /*isHigh=*/false, trunk)) throw std::runtime_error("no place for a trunk");
    }
    const Rule& rule = rules.at(kind);
    int done = 0;
    for (const Group& group : GetPlainGroups()) {
        if (done + std::ssize(group) > count) continue;
        const std::vector<TileData> before = tiles;
        int replaced = 0;
        for (const TilePosition position : group) {
            TileData& tile = *Find(position);
            if (!rule.fits(tiles, tile) || (isNew && !rule.fitsNew(tiles, tile))) break;
            rule.change(tile, done + replaced);   // the tile's mirror image may no longer fit after this
            ++replaced;
        }
        if (replaced == std::ssize(group)) {
            done += replaced;
        } else {
            tiles = before;
        }
    }
    return done;
}

// Replaces `columns` times `rows` plain tiles by the tile `large`. Prefers conspicuous parts of the picture, and then places near
// the middle. If `isHigh` is false, it only uses the lowest layer. Returns false if there is no place.
bool Layout::PutLarge(int columns, int rows, bool isHigh, const TileData& large) {
    const auto getParts = [=](TilePosition corner) {
        std::vector<TilePosition> parts;
        for (int y = 0; y < rows; ++y) {
            for (int x = 0; x < columns; ++x) parts.push_back({corner.x + 2 * x, corner.y + 2 * y, corner.z});
        }
        return parts;
    };
    std::optional<TilePosition> best;
    int bestValue = 0;
    for (const TileData& tile : tiles) {
        const TilePosition corner = tile.bounds.position;
        const auto parts = getParts(corner);
        const bool fits = (corner.z == 0 || isHigh) && std::ranges::all_of(parts, [this](TilePosition part) {
            const TileData* each = Find(part);
            return each && IsPlain(*each);
        });
        const auto isAccent = [this](TilePosition part) { return std::ranges::find(accents, part) != accents.end(); };
        const int accentCount = static_cast<int>(std::ranges::count_if(parts, isAccent));
        const int distanceFromMiddle = std::abs(2 * corner.x + 2 * columns - width);
        const int value = 1000 + 100 * accentCount - distanceFromMiddle;   // always positive
        if (!fits || value <= bestValue) continue;
        best = corner;
        bestValue = value;
    }
    if (!best) return false;
    for (const TilePosition part : getParts(*best)) {
        std::erase_if(tiles, [&](const TileData& tile) { return tile.bounds.position == part; });
    }
    tiles.push_back(large.MakeCopy({*best, large.bounds.size}));
    return true;
}

// Faces are dealt in pairs. If their number is odd, this removes a tile from an upper layer, or adds one if there is only one
// layer. Prefers the middle column, where the layout stays symmetric.
void Layout::MakeFacesEven() {
    const bool isEven = std::ranges::count_if(tiles, IsDealt) % 2 == 0;
    if (isEven) return;
    const auto getValue = [this](const TileData& tile) {
        const auto [x, y, z] = tile.bounds.position;
        const bool isInMiddle = 2 * x + 2 == width;
        return IsPlain(tile) && IsSeen(tiles, tile) ? 1 + z + (isInMiddle ? 100 : 0) : 0;
    };
    const auto best = std::ranges::max_element(tiles, {}, getValue);
    if (best->bounds.position.z > 0) {
        tiles.erase(best);
    } else {
        TileData upper = *best;
        ++upper.bounds.position.z;
        tiles.push_back(upper);
    }
}

}  // namespace Levels
