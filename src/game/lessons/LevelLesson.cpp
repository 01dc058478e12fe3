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

constexpr double delayAfterWin = 1;   // seconds; must be over before the popup of the won level opens

bool HasPopup() { return Popup::PopupManager::GetInstance().HasOpenPopup() || Popup::PopupManager::IsClosing(); }

}  // namespace

// Called when something happens in the level. Passes it on to the lesson, and ends the lesson if the level is over.
// `comboDropletTarget` is the place of the combo meter, which one lesson explains.
void LevelLesson::StepFTUE(FTUEGameState state, Handle<Engine::Transform> comboDropletTarget) {
    Lesson::StepFTUE(state, comboDropletTarget);
    const auto end = [] { FTUEManager::GetInstance()->EndFTUE(); };
    if (state == FTUEGameState::Quit) return end();
    if (state != FTUEGameState::Won) return;
    // The last match of the level may also be the last step of the lesson. The delay gives the lesson time to finish.
    Commands::RunOn(Commands::Delayed(delayAfterWin, end), overlay);
}

LevelLesson::CommandEnumerator LevelLesson::WaitForLevelStart() {
    overlay.StayInFrontOfExplainedPopup();
    co_yield WaitForEvent(FTUEGameState::LevelStart);
    overlay.LetPopupsCoverLesson();
}

GameController& LevelLesson::GetGameController() { return Zuzivaz::ZuzivazSceneManager::GetInstance().GetGameController(); }

// Prevents a pause of the level until the returned Scope is destroyed, even if the lesson is interrupted.
Scope LevelLesson::ForbidPause() {
    const Handle<GameController> controller = GetGameController();
    controller->blockPauseLevel = true;
    return Scope([controller] {
        if (controller) controller->blockPauseLevel = false;
    });
}

// Shows a text in the middle of a level, while the game's time stands still, and waits for a tap. The player can't open the pause
// menu meanwhile.
LevelLesson::CommandEnumerator LevelLesson::ExplainAfterDelay(double delay, std::string text) {
    const Scope noPauseMenu = ForbidPause();
    co_yield Commands::WaitForSeconds(delay);
    co_yield Commands::WaitWhile(&HasPopup);   // the player may have opened a popup during the delay
    const Scope stoppedTime = StopTime();
    co_yield ShowBubbleUntilTap({.text = std::move(text), .withMask = true});
}

// Stops the game's time until the returned Scope is destroyed, except while a popup is open. Popups need time to open and close.
// GetBaseScale() is the game's normal speed, which testers can change.
Scope LevelLesson::StopTime() {
    const auto updateScale = [] { Engine::Clock::SetScale(HasPopup() ? TimeHelper::GetBaseScale() : 0); };
    auto updates = Commands::RunOnUnscaled(Commands::RepeatForever(Commands::Do(updateScale), Commands::WaitForFrames(1)), overlay);
    return Scope([updates]() mutable {
        updates.Stop();
        Engine::Clock::SetScale(TimeHelper::GetBaseScale());
    });
}

LevelLesson::Tiles LevelLesson::GetTiles(const std::function<bool(TileView&)>& isWanted) {
    Tiles tiles = GetGameController().GetView()->GetTilesInPlay();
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

// Darkens the screen, except for these tiles.
void LevelLesson::HighlightTiles(const Tiles& tiles) {
    overlay.Darken(true);
    overlay.Lift(GetObjects(tiles));
}

// A part of tutorials in levels. From now on, the player can tap these tiles, and no others. `tiles` can be empty.
void LevelLesson::AllowTaps(const Tiles& tiles) {
    overlay.LetTapsReachTiles();   // even if the tutorial blocks the rest of the game
    allowedTiles.emplace();        // replaces the list from the last call; the level ignores taps on all tiles that aren't in it
    for (const TileRef& tile : tiles) {
        if (tile) allowedTiles->push_back(tile->GetBounds().position);   // the level recognizes the tile by its position
    }
}

}  // namespace Corvex
