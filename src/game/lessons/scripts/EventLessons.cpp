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

// Meanwhile no newer configuration changes what it tells of.
Scope KeepConfiguration() {
    GameConfigBehaviour::blockConfigReload = true;
    return Scope([] { GameConfigBehaviour::blockConfigReload = false; });
}

// Its popups explain it; this only remembers that they have.
class StreakEvent : public LessonOn<StreakEventFTUE, 41, FTUEType::Menu> {
    CommandEnumerator Run() override {
        co_yield Commands::WaitForFrames(1);
        SaveAsPlayed();
    }
};
const RegisteredLesson<StreakEvent> streakEvent;

// The day's tasks.
class Challenges : public LessonOn<ChallengesFTUE, 11, FTUEType::Menu> {
    CommandEnumerator Run() override {
        Block();
        const Scope sameTasks = KeepConfiguration();
        co_yield Present(button, LowerRight, {.text = Say("ftue_challenges_1_v2")});
        co_yield Commands::WaitForSeconds(0.5);
        co_yield ShowPopupAndWaitForAnyTouch({.text = Say("ftue_challenges_2_v2"), .offset = {0, 350}, .withMask = true});
        SaveAsPlayed();
    }
};
const RegisteredLesson<Challenges> challenges;

// Events with a popup of their own, and a button there that explains more.
struct Explained {
    std::string_view lesson;
    const char* text = "";   // none: the popup says enough
    const char* infoText = "";
};
constexpr Explained explained[] = {
    {"SuperBoosterFTUE"},
    {"SuperBoosterStormFTUE"},
    {"BlueStarTournamentFTUE", "ftue_leaderboard_1_v2", "ftue_leaderboard_2_v2"},
    {"FirstWinsTournamentFTUE", "ftue_goldGlobe_1_v2", "ftue_goldGlobe_2_v2"},
};

template <class FTUE, int step>
class EventInfo : public LessonOn<FTUE, step, FTUEType::Menu> {
    Lesson::CommandEnumerator Run() override {
        const Explained& event = *std::ranges::find(explained, this->name, &Explained::lesson);
        this->Block();
        co_yield this->Present(this->button, FTUEAnchorPosition::UpperRight, {.text = this->Say(event.text), .offset = {0, -175}});
        co_yield CommandLibrary::Commands::WaitWhile([this] { return !this->infoButton; }, this->patience);
        if (this->infoButton) {
            co_yield this->Present(this->infoButton, FTUEAnchorPosition::UpperLeft,
                                   {.text = this->Say(event.infoText), .offset = {0, -430}});
        }
        this->SaveAsPlayed();
        this->Unblock();
        co_yield CommandLibrary::Commands::WaitWhile(   // he reads
            [] { return !PopupManager::IsNull() && PopupManager::GetInstance().HasOpenPu(); });
    }
};
const RegisteredLesson<EventInfo<SuperBoosterFTUE, 31>> superBooster;
const RegisteredLesson<EventInfo<SuperBoosterStormFTUE, 31>> superBoosterStorm;
const RegisteredLesson<EventInfo<BlueStarTournamentFTUE, 28>> blueStarTournament;
const RegisteredLesson<EventInfo<FirstWinsTournamentFTUE, 28>> firstWinsTournament;

// The wheel comes twice: to be turned, and with what it has brought.
class Spin : public LessonOn<SpinFTUE, 5, FTUEType::Menu> {
    CommandEnumerator Run() override {
        Block();
        const Scope sameWheel = KeepConfiguration();
        co_yield Present(button, UpperRight, {.text = Say("ftue_spin_1"), .offset = {0, -300}});
        co_yield WaitUntil([this] { return spinStartButton && internalStep > 0; });
        co_yield WaitForInterceptionButton(spinStartButton, UpperLeft);
        SaveAsPlayed();
        isGameBlocked = false;
        co_yield Commands::WaitWhile([this, gone = 0]() mutable {   // he may have turned the golden one before
            gone = PopupManager::GetInstance().HasOpenPu() ? 0 : gone + 1;
            return internalStep < 2 && gone < patience;
        });
        if (internalStep < 2) co_return;
        co_yield ShowPopupAndWaitForAnyTouch({.text = Say("ftue_spin_2"),
                                              .offset = {0, -300},
                                              .about = {spinStartButton->GetObject()},   // in whose place is the golden one's price
                                              .withMask = true});
    }
};
const RegisteredLesson<Spin> spin;

// Its page has much to see: how far the player is, what is free, and what a ticket brings.
class BattlePass : public LessonOn<BattlePassFTUE, 30, FTUEType::Menu> {
    CommandEnumerator Run() override {
        Block();
        co_yield Present(button, UpperRight, {.text = Say("ftue_battlepass_1"), .offset = {0, -230}});
        co_yield WaitUntil([this] { return battlePassProgress && battlePassFirstFreeRewardButton && upgradeToFirstClass; });
        co_yield ShowPopupAndWaitForAnyTouch({.text = Say("ftue_battlepass_2_v2")});
        co_yield Explain(battlePassProgress, "ftue_battlepass_4_v2", -300);
        co_yield ShowHelp();
        co_yield Present(battlePassFirstFreeRewardButton, UpperLeft,
                         {.text = Say("ftue_battlepass_5"), .offset = {0, -480}, .anchorPos = UpperCenter});
        co_yield Commands::WaitWhile([this] {   // it flies above the page, and would hide whatever is lifted out of that
            return PopupManager::GetInstance().IsExpectingPu() || overlay.HasNewPopup();
        });
        co_yield Explain(upgradeToFirstClass, "ftue_battlepass_3_v2", -667);
        SaveAsPlayed();
    }

    CommandEnumerator Explain(Object part, const char* text, float y) {
        co_yield ShowPopupAndWaitForAnyTouch(
            {.text = Say(text), .offset = {0, y}, .anchorPos = UpperCenter, .about = {part}, .withMask = true});
    }

    CommandEnumerator ShowHelp() {
        if (!showHelp) co_return;
        isGameBlocked = false;
        co_yield Commands::WaitForCall(showHelp);
        isGameBlocked = true;
    }
};
const RegisteredLesson<BattlePass> battlePass;

// --- Tile sets

class TileSetsStart : public LessonOn<TileSetsStartFTUE, 23, FTUEType::Menu> {
    CommandEnumerator Run() override {
        Block();
        co_yield Present(button, UpperRight, {.text = Say("ftue_tilesets_start_1_v2")});
        co_yield WaitUntil([this] { return static_cast<bool>(playButton); });
        co_yield Commands::WaitForSeconds(0.2);
        co_yield Present(playButton, UpperLeft, {.text = Say("ftue_tilesets_start_2_v2")});
        Unblock();
        co_yield Commands::WaitWhile([] { return PopupManager::GetInstance().GetShowSpinner(); });   // it ends if no level comes
        SaveAsPlayed();
    }
};
const RegisteredLesson<TileSetsStart> tileSetsStart;

class FirstSuccess : public LessonOn<TileSetEventsFirstSessionSuccessFTUE, 35, FTUEType::Menu> {
    CommandEnumerator Run() override {
        Block();
        co_yield Present(playButton, UpperLeft, {.text = Say("ftue_tilesets_firstSuccessRun_v2")});
        SaveAsPlayed();
    }
};
const RegisteredLesson<FirstSuccess> firstSuccess;

class FirstFailure : public LessonOn<TileSetEventsFirstSessionFailureFTUE, 31, FTUEType::Menu> {
    CommandEnumerator Run() override {
        Block();
        if (onFinish) Commands::RunOn(GoOnAfterwards(onFinish), *DataFramework::Get<MainThreadDispatcher>());
        co_yield ShowPopupAndWaitForAnyTouch({.text = Say("ftue_tilesets_firstFailureRun"), .withMask = true});
        SaveAsPlayed();
    }

    // What comes next may be a lesson, too.
    static CommandEnumerator GoOnAfterwards(std::function<void()> onFinish) {
        co_yield Commands::WaitWhile([] { return FTUEManager::GetInstance()->IsRunning(); });
        onFinish();
    }
};
const RegisteredLesson<FirstFailure> firstFailure;

class FirstRefresh : public LessonOn<TileSetEventsFirstRefreshFTUE, 32, FTUEType::Menu> {
    CommandEnumerator Run() override {
        Block();
        if (onStartAction) onStartAction();
        co_yield Present(refreshButton, UpperLeft, {.text = Say("ftue_tilesets_firstRefresh_v2")});
        co_yield WaitUntil([this] { return onRefresh; });
        SaveAsPlayed();
    }
};
const RegisteredLesson<FirstRefresh> firstRefresh;

// To the collection, where the new one lies.
template <class FTUE, int step>
class TileSetOwned : public LessonOn<FTUE, step, FTUEType::Menu> {
    Lesson::CommandEnumerator Run() override {
        const bool isFirst = std::is_same_v<FTUE, TileSetEventsFirstTileSetOwnedFTUE>;
        this->Block();
        co_yield this->Present(
            this->mapButton, FTUEAnchorPosition::LowerRight,
            {.text = this->Say(isFirst ? "ftue_tilesets_firstTileSetAchieved_1" : "ftue_tilesets_finished_1_v2")});
        co_yield this->WaitUntil([this] { return this->onMapPage; });
        co_yield this->Present(
            this->tilesetsButton, FTUEAnchorPosition::LowerRight,
            {.text = this->Say(isFirst ? "ftue_tilesets_firstTileSetAchieved_2" : "ftue_tilesets_finished_2_v2")});
        this->SaveAsPlayed();
    }
};
const RegisteredLesson<TileSetOwned<TileSetEventsFirstTileSetOwnedFTUE, 40>> firstTileSetOwned;
const RegisteredLesson<TileSetOwned<TileSetWonFTUE, 24>> tileSetWon;

}  // namespace
}  // namespace Corvex
