#include <algorithm>

#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/hub/MainThreadDispatcher.h"
#include "game/lessons/Lesson.h"
#include "game/popups/framework/PopupManager.h"
#include "game/tutorials/EventTutorials.h"
#include "game/tutorials/TileSetTutorials.h"

namespace Corvex {

using Popup::PopupManager;

namespace {

// Stops the game from reloading its configuration when the player returns to it. Otherwise the tasks or the prizes that a lesson
// explains could change during the lesson.
Scope FreezeConfiguration() {
    GameConfigBehaviour::blockConfigReload = true;
    return Scope([] { GameConfigBehaviour::blockConfigReload = false; });
}

class StreakEvent : public LessonOn<StreakEventFTUE, 41, FTUEType::Menu> {
    // The streak event rewards players for several wins in a row. A popup has already explained it when this tutorial starts. So
    // the tutorial shows nothing, and only saves that the player knows the event.
    CommandEnumerator Run() override {
        co_yield Commands::WaitForFrames(1);
        SaveAsPlayed();
    }
};
const RegisteredLesson<StreakEvent> streakEvent;

class Challenges : public LessonOn<ChallengesFTUE, 11, FTUEType::Menu> {
    // Leads the player to the daily tasks, and explains them there.
    CommandEnumerator Run() override {
        BlockOtherInput();
        const Scope sameTasks = FreezeConfiguration();   // a new configuration could replace the tasks during the lesson
        co_yield ExplainUntilPressed(button, LowerRight, {.text = Say("ftue_challenges_1_v2")});
        co_yield Commands::WaitForSeconds(0.5);
        co_yield ShowBubbleUntilTap({.text = Say("ftue_challenges_2_v2"), .offset = {0, 350}, .withMask = true});
        SaveAsPlayed();
    }
};
const RegisteredLesson<Challenges> challenges;

// Texts for events whose popup has an info button. If a text is empty, the lesson only shows an arrow.
struct Explained {
    std::string_view lesson;
    const char* text = "";       // said about the event's button on the map
    const char* infoText = "";   // said about the info button
};
constexpr Explained explained[] = {
    {"SuperBoosterFTUE"},
    {"SuperBoosterStormFTUE"},
    {"BlueStarTournamentFTUE", "ftue_leaderboard_1_v2", "ftue_leaderboard_2_v2"},
    {"FirstWinsTournamentFTUE", "ftue_goldGlobe_1_v2", "ftue_goldGlobe_2_v2"},
};

template <class FTUE, int step>
class EventInfo : public LessonOn<FTUE, step, FTUEType::Menu> {
    // This function runs the tutorials of several events, such as tournaments. First, the player taps the event's button on the
    // map, which opens a popup. There, they tap the info button, which explains the event.
    Lesson::CommandEnumerator Run() override {
        const Explained& event = *std::ranges::find(explained, this->name, &Explained::lesson);   // a table with the texts
        this->BlockOtherInput();
        co_yield this->ExplainUntilPressed(this->button, /*arrowFrom=*/FTUEAnchorPosition::UpperRight,
                                           {.text = this->Say(event.text), .offset = {0, -175}});
        // The popup sets `infoButton` when it has opened. If this takes too long, the tutorial goes on without the button.
        co_yield CommandLibrary::Commands::WaitWhile([this] { return !this->infoButton; }, this->timeOutFrames);
        if (this->infoButton) {
            co_yield this->ExplainUntilPressed(this->infoButton, /*arrowFrom=*/FTUEAnchorPosition::UpperLeft,
                                               {.text = this->Say(event.infoText), .offset = {0, -430}});
        }
        this->SaveAsPlayed();
        this->UnblockInput();
        // The tutorial only ends when the player has closed the popups of the event.
        const auto hasOpenPopup = [] { return !PopupManager::IsNull() && PopupManager::GetInstance().HasOpenPopup(); };
        co_yield CommandLibrary::Commands::WaitWhile(hasOpenPopup);
    }
};
const RegisteredLesson<EventInfo<SuperBoosterFTUE, 31>> superBooster;
const RegisteredLesson<EventInfo<SuperBoosterStormFTUE, 31>> superBoosterStorm;
const RegisteredLesson<EventInfo<BlueStarTournamentFTUE, 28>> blueStarTournament;
const RegisteredLesson<EventInfo<FirstWinsTournamentFTUE, 28>> firstWinsTournament;

class Spin : public LessonOn<SpinFTUE, 5, FTUEType::Menu> {
    // Lets the player turn the daily wheel. If the golden wheel opens after that, explains it, too. Each wheel has its own popup.
    // When such a popup has opened, it adds 1 to `internalStep`, and sets `spinStartButton` to its button.
    CommandEnumerator Run() override {
        BlockOtherInput();
        const Scope sameWheel = FreezeConfiguration();   // a new configuration could replace the prizes during the lesson
        co_yield ExplainUntilPressed(button, UpperRight, {.text = Say("ftue_spin_1"), .offset = {0, -300}});
        co_yield WaitUntil([this] { return spinStartButton && internalStep > 0; });   // the daily wheel has opened
        co_yield WaitForButtonTap(spinStartButton, UpperLeft);
        SaveAsPlayed();
        isGameBlocked = false;   // the player can use the popups again, but still can't scroll the map
        // Waits for the golden wheel. It doesn't open if the player has already turned it. The wait then ends after
        // `timeOutFrames` without a popup.
        co_yield Commands::WaitWhile([this, framesWithoutPopup = 0]() mutable {
            framesWithoutPopup = PopupManager::GetInstance().HasOpenPopup() ? 0 : framesWithoutPopup + 1;
            return internalStep < 2 && framesWithoutPopup < timeOutFrames;
        });
        const bool hasGoldenWheelOpened = internalStep >= 2;
        if (!hasGoldenWheelOpened) co_return;
        isGameBlocked = true;   // a tap can't buy a spin while the speech bubble is still opening in front of the button
        // `about` keeps the speech bubble away from the golden wheel's button.
        co_yield ShowBubbleUntilTap({.text = Say("ftue_spin_2"),
                                     .offset = {0, -300},
                                     .about = {spinStartButton->GetObject()},
                                     .withMask = true});
    }
};
const RegisteredLesson<Spin> spin;

class BattlePass : public LessonOn<BattlePassFTUE, 30, FTUEType::Menu> {
    // Leads the player to the page of the city pass, and explains it step by step: the player's progress, the help, the first free
    // gift, and the golden ticket.
    CommandEnumerator Run() override {
        BlockOtherInput();
        co_yield ExplainUntilPressed(button, UpperRight, {.text = Say("ftue_battlepass_1"), .offset = {0, -230}});
        // These objects are null until the page has opened.
        co_yield WaitUntil([this] { return battlePassProgress && battlePassFirstFreeRewardButton && upgradeToFirstClass; });
        co_yield ShowBubbleUntilTap({.text = Say("ftue_battlepass_2_v2")});
        co_yield ExplainPartOfPage(battlePassProgress, "ftue_battlepass_4_v2", -300);
        co_yield ShowHelp();
        co_yield ExplainUntilPressed(battlePassFirstFreeRewardButton, UpperLeft,
                                     {.text = Say("ftue_battlepass_5"), .offset = {0, -480}, .anchorPos = UpperCenter});
        // The gift flies to its counter in a popup, which would cover the next part of the page. Waits until this popup has closed.
        co_yield Commands::WaitWhile([this] {
            return PopupManager::GetInstance().IsExpectingPopup() || overlay.HasNewPopup();
        });
        co_yield ExplainPartOfPage(upgradeToFirstClass, "ftue_battlepass_3_v2", -667);
        SaveAsPlayed();
    }

    CommandEnumerator ExplainPartOfPage(Object part, const char* text, float y) {
        co_yield ShowBubbleUntilTap(
            {.text = Say(text), .offset = {0, y}, .anchorPos = UpperCenter, .about = {part}, .withMask = true});
    }

    // Opens the help popup of the page, and waits until the player has closed it. They can use all of its buttons.
    CommandEnumerator ShowHelp() {
        if (!showHelp) co_return;   // the page sets this function when it has opened
        isGameBlocked = false;
        co_yield Commands::WaitForCall(showHelp);
        isGameBlocked = true;
    }
};
const RegisteredLesson<BattlePass> battlePass;

// --- Tile sets

class TileSetsStart : public LessonOn<TileSetsStartFTUE, 23, FTUEType::Menu> {
    // Each day, players can win new pictures for their tiles (tile sets) in extra levels on the events page. This tutorial leads
    // the player from the map to that page, and then to the first of these levels.
    CommandEnumerator Run() override {
        BlockOtherInput();
        co_yield ExplainUntilPressed(button, /*arrowFrom=*/UpperRight, {.text = Say("ftue_tilesets_start_1_v2")});
        co_yield WaitUntil([this] { return static_cast<bool>(playButton); });   // set by the events page when it has opened
        co_yield Commands::WaitForSeconds(0.2);
        co_yield ExplainUntilPressed(playButton, /*arrowFrom=*/UpperLeft, {.text = Say("ftue_tilesets_start_2_v2")});
        UnblockInput();
        // The game shows a spinner while it loads the level. If that fails, it ends the tutorial here. The tutorial isn't saved as
        // played then, so the player sees it again.
        co_yield Commands::WaitWhile([] { return PopupManager::GetInstance().GetShowSpinner(); });
        SaveAsPlayed();
    }
};
const RegisteredLesson<TileSetsStart> tileSetsStart;

class FirstSuccess : public LessonOn<TileSetEventsFirstSessionSuccessFTUE, 35, FTUEType::Menu> {
    // This tutorial starts when the player has won all three levels of a tile set event for the first time. It points at the button
    // that now opens their gift (`playButton`), and ends when they tap it.
    CommandEnumerator Run() override {
        BlockOtherInput();
        co_yield ExplainUntilPressed(playButton, /*arrowFrom=*/UpperLeft, {.text = Say("ftue_tilesets_firstSuccessRun_v2")});
        SaveAsPlayed();
    }
};
const RegisteredLesson<FirstSuccess> firstSuccess;

class FirstFailure : public LessonOn<TileSetEventsFirstSessionFailureFTUE, 31, FTUEType::Menu> {
    // Comforts players who have played the three levels of their first tile set event, but haven't won them all. After the lesson,
    // onFinish() leads them to new levels.
    CommandEnumerator Run() override {
        BlockOtherInput();
        // This command waits for the end of the lesson. It runs on an object that outlives the lesson, because the lesson's own
        // commands stop when it ends.
        if (onFinish) Commands::RunOn(CallAfterLesson(onFinish), *DataFramework::Get<MainThreadDispatcher>());
        co_yield ShowBubbleUntilTap({.text = Say("ftue_tilesets_firstFailureRun"), .withMask = true});
        SaveAsPlayed();
    }

    // Waits for the end of this lesson, because onFinish() may start another one.
    static CommandEnumerator CallAfterLesson(std::function<void()> onFinish) {
        co_yield Commands::WaitWhile([] { return FTUEManager::GetInstance()->IsRunning(); });
        onFinish();
    }
};
const RegisteredLesson<FirstFailure> firstFailure;

class FirstRefresh : public LessonOn<TileSetEventsFirstRefreshFTUE, 32, FTUEType::Menu> {
    // The tile set event has three levels at a time. When the player has played them, a button replaces them with three new levels.
    // This lesson explains the button.
    CommandEnumerator Run() override {
        BlockOtherInput();
        if (onStartAction) onStartAction();   // shows on the button that the new levels are free the first time
        co_yield ExplainUntilPressed(refreshButton, UpperLeft, {.text = Say("ftue_tilesets_firstRefresh_v2")});
        co_yield WaitUntil([this] { return hasNewLevels; });
        SaveAsPlayed();
    }
};
const RegisteredLesson<FirstRefresh> firstRefresh;

template <class FTUE, int step>
class TileSetOwned : public LessonOn<FTUE, step, FTUEType::Menu> {
    // Leads the player to their collection of tile sets. There are two such lessons, with different texts: one when they
    // get their first tile set, and one when they have come closer to a new one.
    Lesson::CommandEnumerator Run() override {
        const bool isFirstTileSet = std::is_same_v<FTUE, TileSetEventsFirstTileSetOwnedFTUE>;
        this->BlockOtherInput();
        co_yield this->ExplainUntilPressed(
            this->mapButton, FTUEAnchorPosition::LowerRight,
            {.text = this->Say(isFirstTileSet ? "ftue_tilesets_firstTileSetAchieved_1" : "ftue_tilesets_finished_1_v2")});
        co_yield this->WaitUntil([this] { return this->onMapPage; });   // the button has opened the map, which sets this
        co_yield this->ExplainUntilPressed(
            this->tilesetsButton, FTUEAnchorPosition::LowerRight,
            {.text = this->Say(isFirstTileSet ? "ftue_tilesets_firstTileSetAchieved_2" : "ftue_tilesets_finished_2_v2")});
        this->SaveAsPlayed();
    }
};
const RegisteredLesson<TileSetOwned<TileSetEventsFirstTileSetOwnedFTUE, 40>> firstTileSetOwned;
const RegisteredLesson<TileSetOwned<TileSetWonFTUE, 24>> tileSetWon;

}  // namespace
}  // namespace Corvex
