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

// Removes some tiles from the list, and returns them: those that aren't partly hidden by another tile in the list.
std::vector<Handle<TileView>> TakeTilesInFront(std::vector<Handle<TileView>>& tiles) {
    std::vector<Handle<TileView>> inFront, hidden;
    for (const auto& tile : tiles) {
        const bool isHidden = std::ranges::any_of(
            tiles, [&](const auto& other) { return HidesPartOf(other->GetBounds(), tile->GetBounds()); });
        if (isHidden) {
            hidden.push_back(tile);
        } else {
            inFront.push_back(tile);
        }
    }
    tiles = std::move(hidden);
    return inFront;
}

}  // namespace

// `tiles` has one entry for each position on the board. Returns the entry for this position, or null if it isn't on the board.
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

// Shows the tiles of the level. They fly in one after another, and `callback` is called when the last one has landed.
void GameView::GenerateTiles(std::function<void()> callback) {
    boosterTiles.clear();
    ClearView(/*fade=*/false);
    tiles.assign(model->GetWidth() * model->GetHeight() * model->GetDepth(), {});   // one entry for each position, empty at first

    const TileList tilesInOrder = GetMoveInOrder();
    const int count = static_cast<int>(tilesInOrder.size());
    for (int i = 0; i < count; ++i) {
        const TileRef& tile = tilesInOrder[i];
        const bool isLast = i == count - 1;
        TileView& view = AddTile(tile, {i, count, isLast ? callback : nullptr});
        // Some tiles are boosters, such as bombs. At first, players see an ordinary tile in the place of a booster, which then
        // replaces that tile. This is only shown once, so the model forgets the ordinary tile. AddTile() has already created it.
        const bool isBooster = tile->replacedTile != nullptr;
        if (isBooster) boosterTiles.push_back(view);
        tile->replacedTile = nullptr;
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

// Creates a tile on the screen, and lets it fly in. Boosters, such as bombs, replace ordinary tiles. Players first see the ordinary
// tile, and later how the booster takes its place. So for a booster, this function creates two tiles.
TileView& GameView::AddTile(const TileRef& tileModel, const MoveIn& moveIn) {
    Handle<TileView> ordinaryTile;
    if (tileModel->replacedTile) ordinaryTile = AddTile(tileModel->replacedTile, moveIn);
    TileView& view = InstantiateTile(tileModel, moveIn, ordinaryTile);
    // The picture of a closed trunk contains its lid. An open trunk needs a picture of the lid beside it.
    const auto* trunk = tileModel->As<TrunkTileModel>();
    if (trunk && trunk->isOpen) PlaceLid(trunk->GetBounds().position);
    view.SetWatermark(tileModel->watermark);   // a firefly on the tile, which the player can collect
    return view;
}

// Creates a single tile on the screen, and lets it fly in. If the tile is a booster, such as a bomb, it stays invisible at first.
// Players see an ordinary tile (`replaced`) in its place, until the booster replaces that tile.
TileView& GameView::InstantiateTile(const TileRef& tileModel, const MoveIn& moveIn, Handle<TileView> replaced) {
    TileView& view = CopyTemplate(*tileModel);
    view.GetTransform().SetParent(spawnTransform.Get());   // the board
    view.Init(*gameController, tileModel, replaced);
    view.ShowMoveIn(moveIn.index, moveIn.tileCount, moveIn.callback);
    // `tiles` has one entry for each position on the board. If a booster replaces this tile, the entry belongs to the booster.
    const bool isReplacedByBooster = tileModel->isReplacedLater;
    if (isReplacedByBooster) return view;
    if (Handle<TileView>* entry = FindSlot(tileModel->GetBounds().position)) *entry = view;
    return view;
}

// Creates the view of a tile. Each type has its own template. Only ordinary tiles, which have a face, come from a pool of views,
// because there are many of them.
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

// Each tile has a number, its sorting order. It is drawn over all tiles with lower numbers. This function chooses the numbers, from
// the tiles in front to those at the back. Tiles can lie on other tiles, so the highest layer comes first. In each layer, tiles
// hide a part of their neighbors on the left and above.
void GameView::UpdateTileSortingOrder() {
    std::map<int, Views, std::greater<>> layers;   // the highest layer is the first entry
    for (const auto& tile : GetTilesInPlay()) layers[tile->GetBounds().position.z].push_back(tile);

    // Each layer has 100 numbers: layer 0 has those from 100 to 199, layer 1 those from 200 to 299, and so on. This counts down
    // within these numbers. It doesn't start again for the next layer, so that there is always a gap between two layers, for the
    // shadows of the upper one.
    int orderInLayer = highestOrderInLayer;
    for (auto& [z, remaining] : layers) {
        const int lowestOrderOfLayer = lowestOrder + OrdersOfLayer * z;
        while (!remaining.empty()) {
            const Views inFront = TakeTilesInFront(remaining);
            const int order = lowestOrderOfLayer + orderInLayer;
            // While the player aims a dart, the screen is dark. The lift keeps tiles that the dart can hit above the darkness.
            for (const auto& tile : inFront) tile->SetSortingOrder(order + tile->GetLift());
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
    cleared();   // an event: effects that still move tiles end now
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
