#include "game/play/controller/AutoPlayer.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "engine/core/Clock.h"
#include "engine/platform/Platform.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/board/content/LevelData.h"
#include "game/board/model/GameModel.h"
#include "game/board/sampling/SamplerLogic.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/commands/Holders.h"
#include "game/foundation/extensions/TimeHelper.h"
#include "game/play/GameController.h"
#include "game/play/controller/LevelEnd.h"
#include "game/play/controller/MovePlayback.h"
#include "game/play/views/GameView.h"
#include "game/play/views/TileView.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::Commands;

REGISTER_COMPONENT(AutoPlayer)

namespace {

constexpr double tapInterval = 0.1;

bool IsOver(const GameController& controller) { return controller.GetModel()->GetGameState() != GameState::Ongoing; }

}  // namespace

void AutoPlayer::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, controller, replayLog);
}

void AutoPlayer::AutoPlay(float timeScale) {
    autoPlayRoutine.Stop();
    autoPlayRoutine = controller->StartRoutine(replayLog.empty() ? AutoPlayRoutine(timeScale) : AutoPlayLogRoutine());
}

// Testers can let the game play a level by itself. This function makes random moves until the level is won or lost. `timeScale` is
// the speed of the game: 2 means twice as fast.
Engine::Routine AutoPlayer::AutoPlayRoutine(float timeScale) {
    // This token is destroyed when the routine ends, even if it is stopped early. Then the game returns to its usual speed.
    const CommandLibrary::Token fastMode(nullptr, [](void*) { Engine::Clock::SetScale(TimeHelper::GetBaseScale()); });
    Engine::Clock::SetScale(timeScale);
    while (!IsOver(*controller)) {
        // There is always a move, because a level without possible moves is lost.
        const auto move = Sampling::DumbSamplerLogic::Pick(*controller->GetModel());
        if (move.specialToTake) {   // a special tile, such as a bomb, needs only one tap
            co_await Tap(move.specialToTake->GetBounds().position);
        } else {
            co_await Tap(move.pairToTake->item1->GetBounds().position);
            co_await Tap(move.pairToTake->item2->GetBounds().position);
        }
    }
    co_await Engine::While{[this] { return controller->IsShowingMoves(); }};   // the last moves are still shown at this speed
}

// Repeats the moves from a log.
Engine::Routine AutoPlayer::AutoPlayLogRoutine() {
    for (const TilePosition& position : ReadLog(replayLog)) {
        if (IsOver(*controller)) co_return;
        co_await Tap(position);
    }
}

Engine::Routine AutoPlayer::Tap(TilePosition position) {
    co_await Engine::While{[this] { return controller->GetBlockInput() && !IsOver(*controller); }};
    if (const auto tile = (*controller->GetView())[position]) controller->OnTileClicked(*tile);
    co_await Engine::Seconds{tapInterval};
}

// Finds the positions in a log, such as "TilePosition: X:4 Y:0 Z:1". Ignores all other text.
std::vector<TilePosition> AutoPlayer::ReadLog(const std::string& log) {
    constexpr const char* prefix = "TilePosition: ";
    std::vector<TilePosition> positions;
    for (auto start = log.find(prefix); start != std::string::npos; start = log.find(prefix, start + 1)) {
        TilePosition& position = positions.emplace_back();
        const int valuesRead =
            std::sscanf(log.c_str() + start, "TilePosition: X:%d Y:%d Z:%d", &position.x, &position.y, &position.z);
        if (valuesRead != 3) throw std::runtime_error("invalid position in the replay log: " + log.substr(start, 40));
    }
    return positions;
}

void AutoPlayer::ShowMove(const TapResult& result, float seconds) {
    controller->Enqueue(
        Commands::Do([controller = controller, result] { controller->GetMoves().PlayTileResult(result); }),
        Commands::WaitForSecondsIfAny(seconds));
}

// Wins the level at once, with a score that is just enough for `starAmount` stars.
void AutoPlayer::OnWinButtonTriggered(int starAmount) {
    if (!Engine::Platform::IsDevelopmentBuild()) return;
    const auto starScores = controller->GetCurrentLevel()->GetStarScores();
    const bool hasStars = starAmount >= 1 && starAmount <= std::ssize(starScores);
    GameModel& model = *controller->GetModel();
    model.ForceGameState(GameState::Won);
    model.SetGameScore(hasStars ? static_cast<int>(std::ceil(starScores[starAmount - 1])) : 0);
    controller->GetLevelEnd().Win();
    controller->GetView()->ClearView(/*fade=*/false);   // removes the tiles that are left
}

void AutoPlayer::OnLoseButtonTriggered() {
    if (!Engine::Platform::IsDevelopmentBuild()) return;
    controller->GetModel()->ForceGameState(GameState::Lost);
    controller->GetLevelEnd().RunOutOfMoves();
}

// Describes the level and its tiles for the menu for testers. "WC" is the win chance that the board was chosen for.
std::string AutoPlayer::GetDebugText() const {
    if (!Engine::Platform::IsDevelopmentBuild()) return {};
    const GameModel& model = *controller->GetModel();
    const auto countFaceTiles = [&](auto test) {
        return std::ranges::count_if(model.GetTiles<FaceTileModel>(), [&](const auto& tile) { return test(*tile); });
    };
    const auto faceTileCount = countFaceTiles([](auto&) { return true; });
    return fmt::format(
        "Level: {}, WC: {:.2f} %, Tiles: (Total: {}, Normal: {}, Dog: {}, Seasons: {}, Flowers {}, Others: {})",
        controller->GetCurrentLevel()->absoluteLevelNumber, controller->GetSeed().winChance * 100,
        model.GetAvailableTiles().size(), faceTileCount,
        countFaceTiles([](const FaceTileModel& tile) { return tile.GetFaceType() == FaceType::Bunny; }),   // shows a dog
        countFaceTiles([](const FaceTileModel& tile) { return tile.IsSeasonsTileType(); }),
        countFaceTiles([](const FaceTileModel& tile) { return tile.IsFlowersTileType(); }),
        std::ssize(model.GetAvailableTiles()) - faceTileCount);
}

std::string AutoPlayer::GetLevelInfo() const {
    if (!Engine::Platform::IsDevelopmentBuild()) return {};
    const Seed& seed = controller->GetSeed();
    return fmt::format("Seed: {}, solvable {}", seed.seed, !seed.solvabilityNotGuaranteed);
}

}  // namespace Corvex::Zuzivaz
