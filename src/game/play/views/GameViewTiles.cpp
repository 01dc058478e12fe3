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
    const TileBounds rightStrip(tile.GetRightX(), at.y, at.z, 1, size.height + 1, size.depth);
    const TileBounds lowerStrip(at.x, tile.GetBottomY(), at.z, size.width, 1, size.depth);
    return other.Intersects(rightStrip) || other.Intersects(lowerStrip);
}

}  // namespace

Handle<TileView>* GameView::FindPlace(TilePosition at) {
    Assert::IsTrue(model && model->IsValidTilePosition(at), "Model.IsValidTilePosition(tilePosition)");
    if (!model || !model->IsValidTilePosition(at)) return nullptr;
    const std::size_t index = model->GetWidth() * (at.y + at.z * model->GetHeight()) + at.x;
    return index < tiles.size() ? &tiles[index] : nullptr;
}

Handle<TileView> GameView::operator[](TilePosition tilePosition) const {
    const auto* place = const_cast<GameView*>(this)->FindPlace(tilePosition);
    return place ? *place : nullptr;
}

GameView::Views GameView::GetNonNullTiles() const {
    Views present;
    std::ranges::copy_if(tiles, std::back_inserter(present),
                         [](const auto& tile) { return tile && !tile->GetMarkedAsDestroyed(); });
    return present;
}

// --- Creating tiles

void GameView::GenerateTiles(std::function<void()> callback) {
    boosterTiles.clear();
    ClearView(false);
    tiles.assign(model->GetWidth() * model->GetHeight() * model->GetDepth(), {});

    const TileList order = GetMoveInOrder();
    const int count = static_cast<int>(order.size());
    for (int i = 0; i < count; ++i) {
        TileView& view = AddTile(order[i], {i, count, i == count - 1 ? callback : nullptr});
        if (order[i]->oldTile) boosterTiles.push_back(view);
        order[i]->oldTile = nullptr;
    }
    SetTrunkGoals();
    UpdateTileSortingOrder();
}

TileList GameView::GetMoveInOrder() const {
    const auto getKey = [&, key = moveInKeys[Engine::Random::Range(0, std::ssize(moveInKeys))]](const TileRef& tile) {
        const auto [x, y, z] = tile->GetBounds().position;
        return key({x, y, z, std::abs((maxX - minX) / 2 - x), std::abs((maxY - minY) / 2 - y), maxY - y});
    };
    TileList order = model->GetAvailableTiles();
    std::ranges::stable_sort(order, {}, getKey);
    return order;
}

TileView& GameView::AddTile(const TileRef& tileModel, const MoveIn& moveIn) {
    Handle<TileView> oldTile;
    if (tileModel->oldTile) oldTile = AddTile(tileModel->oldTile, moveIn);
    TileView& view = InstantiateTile(tileModel, moveIn, oldTile);
    const auto* trunk = tileModel->As<TrunkTileModel>();
    if (trunk && trunk->isOpen) PlaceLid(trunk->GetBounds().position);
    view.SetWatermark(tileModel->watermark);
    return view;
}

TileView& GameView::InstantiateTile(const TileRef& tileModel, const MoveIn& moveIn, Handle<TileView> oldTile) {
    TileView& view = CopyTemplate(*tileModel);
    view.GetTransform().SetParent(spawnTransform.Get());
    view.Init(*gameController, tileModel, oldTile);
    view.ShowMoveIn(moveIn.position, moveIn.count, moveIn.callback);
    if (!tileModel->isOldTile) {
        if (auto* place = FindPlace(tileModel->GetBounds().position)) *place = view;
    }
    return view;
}

TileView& GameView::CopyTemplate(const TileModel& tileModel) {
    const std::pair<TileType, const Handle<TileView>&> templates[] = {
        {TileType::Golden, goldTileTemplate},   {TileType::Special, specialTileTemplate},
        {TileType::Teddy, teddyTileTemplate},   {TileType::Block, blockTileTemplate},
        {TileType::Trunk, trunkTileTemplate},   {TileType::Luggage, luggageTileTemplate},
    };
    for (const auto& [type, original] : templates) {
        if (tileModel.GetType() == type) return Engine::SceneObject::Instantiate(original);
    }
    TileView& face = DataFramework::Get<FaceTilePool>()->GetObjectPoolTile(counter++);
    face.GetObject().SetActive(true);
    return face;
}

void GameView::SetTrunkGoals() {
    for (const auto& trunk : model->GetTiles<TrunkTileModel>()) {
        const auto fits = [&](const auto& luggage) { return trunk->Accepts(*luggage); };
        const auto goal = std::ranges::count_if(model->GetTiles<LuggageTileModel>(), fits);
        const auto view = (*this)[trunk->GetBounds().position];
        if (auto* trunkView = dynamic_cast<TrunkTileView*>(view.Get())) trunkView->SetGoal(static_cast<int>(goal));
    }
}

// --- Sorting tiles

void GameView::UpdateTileSortingOrder() {
    std::map<int, Views, std::greater<>> layers;
    for (const auto& tile : GetNonNullTiles()) layers[tile->GetBounds().position.z].push_back(tile);

    int order = highestOrderInLayer;
    for (auto& [z, pile] : layers) {
        while (!pile.empty()) {
            const Views all = pile;   // a copy, because sorting changes `pile`
            const auto isHidden = [&](const auto& tile) {
                return std::ranges::any_of(all, [&](const auto& other) {
                    return HidesPartOf(other->GetBounds(), tile->GetBounds());
                });
            };
            const auto taken = std::ranges::stable_partition(pile, isHidden);
            for (const auto& tile : taken) tile->SetSortingOrder(order + OrdersOfLayer * z + lowestOrder + tile->GetLift());
            if (taken.empty()) {
                Logger::Log(Logger::LogCode::InvalidBoardConfiguration_OverlappingTiles, "", "");
                pile.erase(pile.begin());
            }
            pile.erase(taken.begin(), taken.end());
            Assert::IsTrue(order-- > 0);
        }
    }
}

// --- Removing tiles

void GameView::ClearView(bool fade) {
    StopAllRoutines();
    if (!fade) return DeleteTiles();

    CommandLibrary::CommandList fades;
    for (const auto& tile : GetNonNullTiles()) {
        for (const auto& renderer : tile->GetRenderers()) fades.push_back(Commands::AlphaTo(renderer, 0, 0.3));
    }
    fadeRoutine = Commands::RunOn(Commands::Sequence(Commands::Parallel(std::move(fades)), Commands::Do([this] {
                                      DeselectAllTiles();
                                      DeleteTiles();
                                  })),
                                  *this);
}

void GameView::DeleteTiles() {
    fadeRoutine.Stop();
    cleared();
    Views pooled;
    for (auto& tile : tiles) {
        if (!tile) continue;
        if (tile->IsCached()) {
            pooled.push_back(tile);
        } else {
            tile->GetObject().Destroy();
        }
        tile = nullptr;
    }
    boosterTiles.clear();
    if (!pooled.empty() && DataFramework::IsNotNull()) DataFramework::Get<FaceTilePool>()->ResetFaceTile(pooled);
}

void GameView::ClearTileSet() {
    for (const auto& tile : tiles) {
        if (tile) tile->ClearTileSet();
    }
    DeleteTiles();
    tiles.clear();
    tileSetData = nullptr;
}

}  // namespace Corvex::Zuzivaz
