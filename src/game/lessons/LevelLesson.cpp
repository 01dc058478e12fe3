#include "game/lessons/LevelLesson.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "game/foundation/extensions/TimeHelper.h"
#include "game/play/ZuzivazSceneManager.h"
#include "game/play/views/GameView.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex {

using Zuzivaz::GameController;
using Zuzivaz::TileView;

namespace {

constexpr double afterWin = 1;   // seconds, until the popup of a won level opens

bool HasPopup() { return Popup::PopupManager::GetInstance().HasOpenPu() || Popup::PopupManager::IsClosing(); }

}  // namespace

void LevelLesson::StepFTUE(FTUEGameState state, Handle<Engine::Transform> comboDropletTarget) {
    Lesson::StepFTUE(state, comboDropletTarget);
    const auto end = [] { FTUEManager::GetInstance()->EndFTUE(); };
    if (state == FTUEGameState::Quit) return end();
    if (state != FTUEGameState::Won) return;
    Commands::RunOn(Commands::Delayed(afterWin, end), overlay);   // the last match may be what it waits for
}

LevelLesson::CommandEnumerator LevelLesson::WaitForLevelStart() {
    overlay.StayHere();
    co_yield WaitForEvent(FTUEGameState::LevelStart);
    overlay.StayOnBoard();
}

GameController& LevelLesson::GetGameController() { return Zuzivaz::ZuzivazSceneManager::GetInstance().GetGameController(); }

Scope LevelLesson::ForbidPause() {
    const Handle<GameController> controller = GetGameController();
    controller->blockPauseLevel = true;
    return Scope([controller] {
        if (controller) controller->blockPauseLevel = false;
    });
}

// He may have asked for a popup in the same moment: that comes first.
LevelLesson::CommandEnumerator LevelLesson::Explain(double pause, std::string text) {
    const Scope noPause = ForbidPause();
    co_yield Commands::WaitForSeconds(pause);
    co_yield Commands::WaitWhile(&HasPopup);
    const Scope still = StopTime();
    co_yield ShowPopupAndWaitForAnyTouch({.text = std::move(text), .withMask = true});
}

// But for popups, which could neither come nor go: one may open above her, as when the network is lost.
Scope LevelLesson::StopTime() {
    const auto setScale = [] { Engine::Clock::SetScale(HasPopup() ? TimeHelper::GetBaseScale() : 0); };
    auto watch = Commands::RunOnUnscaled(Commands::RepeatForever(Commands::Do(setScale), Commands::WaitForFrames(1)), overlay);
    return Scope([watch]() mutable {
        watch.Stop();
        Engine::Clock::SetScale(TimeHelper::GetBaseScale());
    });
}

LevelLesson::Tiles LevelLesson::GetTiles(const std::function<bool(TileView&)>& isWanted) {
    Tiles tiles = GetGameController().GetView()->GetNonNullTiles();
    if (isWanted) std::erase_if(tiles, [&](const TileRef& tile) { return !isWanted(*tile); });
    return tiles;
}

LevelLesson::Objects LevelLesson::GetObjects(const Tiles& tiles) {
    Objects objects;
    for (const TileRef& tile : tiles) {
        if (tile) objects.push_back(tile->GetObject());
    }
    return objects;
}

void LevelLesson::LiftTiles(const Tiles& tiles) {
    overlay.Darken(true);
    overlay.Lift(GetObjects(tiles));
}

void LevelLesson::LetTap(const Tiles& tiles) {
    overlay.SetTilesAnswer(true);
    allowedTiles.emplace();
    for (const TileRef& tile : tiles) {
        if (tile) allowedTiles->push_back(tile->GetBounds().position);
    }
}

}  // namespace Corvex
