// The part of GameView that creates, sorts and removes tiles.
#include <algorithm>
#include <map>

#include "engine/core/Random.h"
#include "game/board/model/GameModel.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/foundation/logging/Logger.h"
#include "game/play/GameController.h"
#include "game/play/views/FaceTilePool.h"
#include "game/play/views/FaceTileView.h"
#include "game/play/views/GameView.h"
#include "game/play/views/TrunkTileView.h"

namespace Corvex::Zuzivaz {

using Assertions::Assert;
using CommandLibrary::Commands;
using Engine::Handle;

namespace {

// The position of a tile, and its distances from the middle and from the lower edge of the board.
struct Spot {
    int x, y, z;
    int toMiddleX, toMiddleY;
    int toBottom;
};

// Sort keys for the order in which the tiles fly in. Each board uses one of them, chosen at random.
using MoveInKey = int (*)(const Spot&);
constexpr MoveInKey moveInKeys[] = {
    [](const Spot& at) { return at.x + at.y; },
    [](const Spot& at) { return -(at.x + at.y); },
    [](const Spot& at) { return at.z; },
    [](const Spot& at) { return at.toMiddleX + at.z; },
    [](const Spot& at) { return at.toMiddleY + at.z; },
    [](const Spot& at) { return at.toMiddleX + at.toMiddleY + at.z; },
    [](const Spot& at) { return -(at.toMiddleX + at.toMiddleY - at.z); },
    [](const Spot& at) { return -(at.toMiddleX + at.toMiddleY - 1000 * at.z); },
    [](const Spot& at) { return at.y * (at.toMiddleX + at.z); },
    [](const Spot& at) { return at.toBottom * (at.toMiddleX + at.z); },
    [](const Spot& at) { return at.z; },
};

constexpr int highestOrderInLayer = 99, lowestOrder = 100;

// Returns true if `other` touches `tile` on the right or below. Such tiles are drawn over `tile`.
bool HidesPartOf(const TileBounds& other, const TileBounds& tile) {
    const auto& [at, size] = tile;
    const TileBounds rightStrip(tile.GetRightX(), at.y, at.z, 1, size.height + 1, size.depth);   // includes the lower right corner
    const TileBounds lowerStrip(at.x, tile.GetBottomY(), at.z, size.width, 1, size.depth);
    return other.Intersects(rightStrip) || other.Intersects(lowerStrip);
}

// Returns the tiles that aren't hidden by another tile, and removes them from `tiles`.
std::vector<Handle<TileView>> TakeTilesInFront(std::vector<Handle<TileView>>& tiles) {
    const auto all = tiles;   // a copy, because sorting changes `tiles`
    const auto isHidden = [&](const auto& tile) {
        return std::ranges::any_of(all, [&](const auto& other) { return HidesPartOf(other->GetBounds(), tile->GetBounds()); });
    };
    const auto inFront = std::ranges::stable_partition(tiles, isHidden);   // moves these tiles to the end
    std::vector taken(inFront.begin(), inFront.end());
    tiles.erase(inFront.begin(), inFront.end());
    return taken;
}

}  // namespace

Handle<TileView>* GameView::FindSlot(TilePosition position) {
    const bool isOnBoard = model && model->IsValidTilePosition(position);
    Assert::IsTrue(isOnBoard, "Model.IsValidTilePosition(tilePosition)");
    if (!isOnBoard) return nullptr;   // the assertion only logs this mistake
    const std::size_t index = model->GetWidth() * (position.y + position.z * model->GetHeight()) + position.x;
    return index < tiles.size() ? &tiles[index] : nullptr;
}

Handle<TileView> GameView::operator[](TilePosition tilePosition) const {
    const auto* slot = const_cast<GameView*>(this)->FindSlot(tilePosition);
    return slot ? *slot : nullptr;
}

// Returns the views of all tiles that are still in play. Tiles are marked as destroyed when they begin to leave the board.
GameView::Views GameView::GetTilesInPlay() const {
    Views present;
    std::ranges::copy_if(tiles, std::back_inserter(present),
                         [](const auto& tile) { return tile && !tile->GetMarkedAsDestroyed(); });
    return present;
}

// --- Creating tiles

// Replaces all views with new ones for the current tiles. `callback` is called when the last tile has landed.
void GameView::GenerateTiles(std::function<void()> callback) {
    boosterTiles.clear();
    ClearView(/*fade=*/false);
    tiles.assign(model->GetWidth() * model->GetHeight() * model->GetDepth(), {});

    const TileList tilesInOrder = GetMoveInOrder();
    const int count = static_cast<int>(tilesInOrder.size());
    for (int i = 0; i < count; ++i) {
        const TileRef& tile = tilesInOrder[i];
        const bool isLast = i == count - 1;
        TileView& view = AddTile(tile, {i, count, isLast ? callback : nullptr});
        const bool isBooster = tile->replacedTile != nullptr;   // it has replaced an ordinary tile
        if (isBooster) boosterTiles.push_back(view);
        tile->replacedTile = nullptr;   // AddTile() has made a view of the old tile, which is only shown once
    }
    SetTrunkGoals();
    UpdateTileSortingOrder();
}

// Returns the tiles in the order in which they fly in. It is different each time, for example row by row, or from the middle
// outwards.
TileList GameView::GetMoveInOrder() const {
    const MoveInKey randomKey = moveInKeys[Engine::Random::Range(0, std::ssize(moveInKeys))];
    // This is the middle of boards that begin at 0. For other boards, it is close enough to sort the tiles.
    const int middleX = (maxX - minX) / 2, middleY = (maxY - minY) / 2;
    const auto getKey = [&](const TileRef& tile) {
        const auto [x, y, z] = tile->GetBounds().position;
        return randomKey({.x = x, .y = y, .z = z, .toMiddleX = std::abs(middleX - x), .toMiddleY = std::abs(middleY - y),
                          .toBottom = maxY - y});
    };
    TileList order = model->GetAvailableTiles();
    std::ranges::stable_sort(order, {}, getKey);
    return order;
}

// Creates the view of a tile. If the tile is a booster that replaces an ordinary tile, also creates the view of that tile. Players
// first see the ordinary tile fly in. SwitchToBooster() replaces it later.
TileView& GameView::AddTile(const TileRef& tileModel, const MoveIn& moveIn) {
    Handle<TileView> replaced;
    if (tileModel->replacedTile) replaced = AddTile(tileModel->replacedTile, moveIn);
    TileView& view = InstantiateTile(tileModel, moveIn, replaced);
    // The picture of a closed trunk contains its lid. An open trunk needs a picture of the lid beside it.
    const auto* trunk = tileModel->As<TrunkTileModel>();
    if (trunk && trunk->isOpen) PlaceLid(trunk->GetBounds().position);
    view.SetWatermark(tileModel->watermark);
    return view;
}

// Creates the view of a single tile, and lets it fly in. If the tile is a booster, `replaced` is the view of an ordinary tile.
// Players see the ordinary tile first, and later the booster takes its place.
TileView& GameView::InstantiateTile(const TileRef& tileModel, const MoveIn& moveIn, Handle<TileView> replaced) {
    TileView& view = CopyTemplate(*tileModel);
    view.GetTransform().SetParent(spawnTransform.Get());
    view.Init(*gameController, tileModel, replaced);
    view.ShowMoveIn(moveIn.position, moveIn.count, moveIn.callback);
    // Both tiles have the same position. `tiles` has only one entry for it, which belongs to the booster.
    const bool isReplacedByBooster = tileModel->isReplacedLater;
    if (isReplacedByBooster) return view;
    if (Handle<TileView>* entry = FindSlot(tileModel->GetBounds().position)) *entry = view;
    return view;
}

// Face tiles come from a pool, because there are many of them.
TileView& GameView::CopyTemplate(const TileModel& tileModel) {
    const std::pair<TileType, const Handle<TileView>&> templates[] = {
        {TileType::Golden, goldTileTemplate},   {TileType::Special, specialTileTemplate},
        {TileType::Teddy, teddyTileTemplate},   {TileType::Block, blockTileTemplate},
        {TileType::Trunk, trunkTileTemplate},   {TileType::Luggage, luggageTileTemplate},
    };
    for (const auto& [type, original] : templates) {
        if (tileModel.GetType() == type) return Engine::SceneObject::Instantiate(original);
    }
    TileView& face = DataFramework::Get<FaceTilePool>()->GetTile(pooledTileCount);
    ++pooledTileCount;
    face.GetObject().SetActive(true);
    return face;
}

// Each trunk displays how much of the luggage on the board it needs.
void GameView::SetTrunkGoals() {
    for (const auto& trunk : model->GetTiles<TrunkTileModel>()) {
        const auto isAccepted = [&](const auto& luggage) { return trunk->Accepts(*luggage); };
        const auto goal = std::ranges::count_if(model->GetTiles<LuggageTileModel>(), isAccepted);
        const auto view = (*this)[trunk->GetBounds().position];
        if (auto* trunkView = dynamic_cast<TrunkTileView*>(view.Get())) trunkView->SetGoal(static_cast<int>(goal));
    }
}

// --- Sorting tiles

// Decides which tiles are drawn over others: those with a higher sorting order. Goes through the tiles from front to back. The
// highest layer comes first, and in each layer, the tiles that no other tile hides.
void GameView::UpdateTileSortingOrder() {
    std::map<int, Views, std::greater<>> layers;
    for (const auto& tile : GetTilesInPlay()) layers[tile->GetBounds().position.z].push_back(tile);

    // The order of a tile within its layer. It isn't reset for the next layer, so that there is always a gap between two layers.
    // For example, if the upper layer has the orders 299 to 290, the lower one begins at 189, not at 199. The shadows of the upper
    // layer are in this gap.
    int orderInLayer = highestOrderInLayer;
    for (auto& [z, remaining] : layers) {
        const int orderOfLayer = lowestOrder + OrdersOfLayer * z;
        while (!remaining.empty()) {
            const Views inFront = TakeTilesInFront(remaining);
            for (const auto& tile : inFront) tile->SetSortingOrder(orderOfLayer + orderInLayer + tile->GetLift());
            if (inFront.empty()) {   // the tiles hide each other, which is a mistake in the level
                Logger::Log(Logger::LogCode::InvalidBoardConfiguration_OverlappingTiles, "", "");
                remaining.erase(remaining.begin());   // goes on without this tile
            }
            Assert::IsTrue(orderInLayer > 0);
            --orderInLayer;
        }
    }
}

// --- Removing tiles

// Removes all tiles, at once or after they have faded out.
void GameView::ClearView(bool fade) {
    StopAllRoutines();
    if (!fade) return DeleteTiles();

    CommandLibrary::CommandList fades;
    for (const auto& tile : GetTilesInPlay()) {
        for (const auto& renderer : tile->GetRenderers()) fades.push_back(Commands::AlphaTo(renderer, 0, 0.3));
    }
    fadeRoutine = Commands::RunOn(Commands::Sequence(Commands::Parallel(std::move(fades)), Commands::Do([this] {
                                      DeselectAllTiles();
                                      DeleteTiles();
                                  })),
                                  *this);
}

// Returns the views of face tiles to the pool, and destroys all others.
void GameView::DeleteTiles() {
    fadeRoutine.Stop();
    cleared();
    Views pooled;
    for (const auto& tile : tiles) {
        if (!tile) continue;
        if (tile->IsCached()) {
            pooled.push_back(tile);
        } else {
            tile->GetObject().Destroy();
        }
    }
    tiles.clear();
    boosterTiles.clear();
    const bool isGameQuitting = DataFramework::IsNull();   // then the pool no longer exists
    if (!pooled.empty() && !isGameQuitting) DataFramework::Get<FaceTilePool>()->ReturnTiles(pooled);
}

// Removes the tiles, and releases the pictures of all tiles. Many views return to the pool, so they have to release them, too.
void GameView::ClearTileSet() {
    for (const auto& tile : tiles) {
        if (tile) tile->ClearTileSet();
    }
    DeleteTiles();
    tileSetData = nullptr;
}

}  // namespace Corvex::Zuzivaz
