#include "game/play/controller/PowerUpPlayback.h"

#include <algorithm>

#include "game/audio/AudioController.h"
#include "game/board/content/LevelData.h"
#include "game/board/model/GameModel.h"
#include "game/events/OOMWithExtraBoosterManager.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/play/GameController.h"
#include "game/play/controller/DartMode.h"
#include "game/play/controller/Hints.h"
#include "game/play/controller/LevelEnd.h"
#include "game/play/controller/MovePlayback.h"
#include "game/play/controller/UndoStack.h"
#include "game/play/hud/GameUIManager.h"
#include "game/play/hud/GoalUI.h"
#include "game/play/hud/PowerUpManager.h"
#include "game/play/views/GameView.h"
#include "game/play/views/MatchEffect.h"
#include "game/popups/banners/PopupStageBanner.h"
#include "game/popups/framework/PopupManager.h"
#include "game/tutorials/FTUEManager.h"
#include "game/widgets/input/FastForward.h"

namespace Corvex::Zuzivaz {

using Assertions::Assert;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Popup::OpenFlags;
using Popup::PopupManager;

namespace {

constexpr const char* LocShuffling = "game_shuffling";
constexpr float bombVolume = 0.6f;
constexpr int slowStormMatches = 10;   // from the eleventh match on, all matches have the shortest duration
constexpr double stormLeadIn = 0.6666667, stormLeadOut = 0.8333333;

}  // namespace

void PowerUpPlayback::PlaySpecialResult(const SpecialResult& result) {
    controller->GetView()->DeselectAllTiles();
    std::visit([this](const auto& played) { PlayResult(played); }, result);
    controller->GetUndo().SetUndoUnavailable();
}

void PowerUpPlayback::PlayResult(const BombSpecialResult& result) {
    BeginMatches();
    controller->GetPowerUpManager()->ActivateSuperBoosterBombAnimation();
    controller->Enqueue(PlayBomb(result));
}

void PowerUpPlayback::PlayResult(const StormSpecialResult& result) {
    BeginMatches();
    playingStormEffects = true;
    controller->Enqueue(PlayStorm(result));
}

// Shows the matches of a bomb, one after another. The model has already made all of them.
CommandEnumerator PowerUpPlayback::PlayBomb(BombSpecialResult result) {
    AudioController::GetInstance().PlayAudio(SoundEffectType::BombEffect, /*pitch=*/1, /*index=*/0, bombVolume);
    controller->GetGameUI()->ShowBombRayBackground();
    controller->GetView()->ShowBombTilesWave();
    const double duration = controller->GetScene().matchEffectTemplate->GetMatchEffectDuration();
    for (int i = 0; i < std::ssize(result.matchResults); ++i) {
        if (i > 0) co_yield Commands::WaitForSecondsIfAny(duration);   // doesn't wait if `duration` is 0
        PlayMatch(result.matchResults, i, {.specialType = SpecialType::Bomb});
    }
    EndMatches();
}

// Shows the matches of a storm, which follow each other faster and faster. The model has already made all of them.
CommandEnumerator PowerUpPlayback::PlayStorm(StormSpecialResult result) {
    AudioController::GetInstance().PlayAudio(SoundEffectType::FireWorksSingle);
    AudioController::GetInstance().PlayAudio(SoundEffectType::FireWorks);
    controller->GetView()->ShowBombTilesWave();
    co_yield Commands::WaitForSeconds(stormLeadIn);
    const int count = std::ssize(result.matchResults);
    for (int i = 0; i < count; ++i) {
        const float durationFactor = GetStormDurationFactor(i, count);
        const double gapBeforeMatch = controller->GetScene().matchEffectTemplate->GetDuration(durationFactor);
        if (i > 0) co_yield Commands::WaitForSecondsIfAny(gapBeforeMatch);
        const bool isLast = i + 1 == count;
        PlayMatch(result.matchResults, i, {SpecialType::Storm, durationFactor, isLast});
    }
    EndMatches();
    co_yield Commands::WaitForSeconds(stormLeadOut);
    playingStormEffects = false;
}

// Returns how long a match of a storm lasts, as a factor from 1 (the usual duration) to 0 (the shortest). The first matches get
// faster and faster, and all others are as short as possible. `index` is the number of the match, from 0 to `count` - 1.
float PowerUpPlayback::GetStormDurationFactor(int index, int count) const {
    const int last = std::min(count, slowStormMatches) - 1;
    if (index > last) return 0;
    const float position = last == 0 ? 1 : static_cast<float>(last - index) / static_cast<float>(last);
    return controller->GetScene().stormDurationCurve.Evaluate(position);
}

void PowerUpPlayback::BeginMatches() {
    controller->UnfreezeTime();
    controller->GetGameUI()->PauseComboCounterFalldown(true);
}

// Shows one of the matches that a bomb or a storm has made, and updates the goals.
void PowerUpPlayback::PlayMatch(const Matches& matches, int index, const MovePlayback::BySpecial& special) {
    if (controller->GetLevelEnd().IsWon()) return;
    controller->GetMoves().PlayMatchResult(matches[index], special);

    // The model has already removed the tiles of all matches. Until a match is shown, the displayed goals still include its tiles.
    const auto countTilesToCome = [&](TileType type) {
        const auto isOfType = [type](const MatchResultRef& match) { return match->tileA->GetType() == type; };
        return 2 * static_cast<int>(std::count_if(matches.begin() + index + 1, matches.end(), isOfType));
    };
    const GameModel& model = *controller->GetModel();
    GameUIManager& ui = *controller->GetGameUI();
    ui.UpdateGoalValue(GoalDefinitions::Tiles, model.GetMatchGoalTilesLeft() + countTilesToCome(TileType::Face));
    ui.UpdateGoalValue(GoalDefinitions::Gold, model.GetGoldGoalTilesLeft() + countTilesToCome(TileType::Golden));
}

void PowerUpPlayback::EndMatches() {
    controller->ResumeCombo();
    controller->GetHints().ResumeAfterSpecial();
}

void PowerUpPlayback::PlayResult(const DartSpecialResult& result) {
    controller->GetDart().PlayDartSpecialResult(result);
}

void PowerUpPlayback::PlayResult(const HintSpecialResult& result) {
    controller->GetHints().StartHint(result);
}

void PowerUpPlayback::PlayResult(const ComboSpecialResult& result) {
    controller->StepFTUE(FTUEGameState::ComboSpecial);
    if (result.comboCounterResult) controller->GetMoves().PlayUpdateComboCounter(*result.comboCounterResult, true);
}

void PowerUpPlayback::PlayResult(const TimeSpecialResult& result) {
    controller->GetView()->ShowTimeEffect(static_cast<float>(result.time), *controller->GetGameUI());
}

// Shuffles the tiles as soon as all earlier animations are over. The level's clock stands still until then, and during the shuffle.
// A shuffle deals the tiles in pairs. So it first removes tiles whose partner was hit by a dart.
void PowerUpPlayback::EnqueueShuffle() {
    if (!controller->IsFrozen()) controller->FreezeTime();
    controller->GetUndo().SetUndoUnavailable();
    controller->GetMoves().PlayUpdateBoardResult(controller->GetModel()->ClearTilesWithoutPartner());
    // If an exception interrupts the shuffle, the tiles may already be gone from the screen. So the game shuffles once more. If
    // this fails, too, Enqueue() brings the tiles back.
    const auto tryAgain = [self = Engine::Hold(this)] {
        self->waitingForShuffle = false;   // Shuffle() has set this, and must find it unset when it starts again
        self->controller->Enqueue(self->Shuffle());
    };
    controller->Enqueue(Commands::Try(Shuffle(), tryAgain));
}

// Lets the tiles whirl away, finds a new order for them, and plays the result. The player can tap to speed up the animation, but
// can't use power-ups until the new tiles have landed.
CommandEnumerator PowerUpPlayback::Shuffle() {
    Assert::IsFalse(waitingForShuffle, "!WaitingForShuffle");   // there is only one shuffle at a time
    waitingForShuffle = true;   // until the new tiles have landed
    const CommandLibrary::Token fastForward = FastForward::Offer([] {
        const auto popup = PopupManager::GetInstance().GetCurrentPopup();
        return !FTUEManager::GetInstance()->IsRunning() && (!popup || dynamic_cast<PopupStageBanner*>(popup.Get()));
    });
    AudioController::GetInstance().PlayAudio(SoundEffectType::ShuffleEffect);
    cameraUse = controller->GetGameUI()->UseEffectsCamera();   // draws the effect
    disabledPowerUps = controller->GetPowerUpManager()->Disable();
    controller->GetGameUI()->StartShuffleEffect();
    controller->GetView()->MoveOutTiles();
    co_yield Commands::WaitForSeconds(2);

    const Engine::Handle<PopupBase> banner =
        &PopupManager::GetInstance().ShowPopup<PopupStageBanner>(OpenFlags::ClearStack, StageBannerData(Translate(LocShuffling)));
    co_yield Commands::WaitForSeconds(1);

    GameModel& model = *controller->GetModel();
    trunkData.clear();   // RecreateTiles() needs it to show the luggage in the trunks again
    for (const auto& trunk : model.GetUncoveredTrunks()) {
        const auto view = controller->FindTileView<TrunkTileView>(*trunk);
        if (view) trunkData.emplace_back(trunk->GetBounds().position, view->GetData());
    }
    // How easy the new order is depends on the level, and on how many shuffles the player has bought in it.
    const int boughtCount = controller->GetPowerUpManager()->GetShuffle()->GetBoughtCount();
    const int levelIndex = controller->GetCurrentLevel()->absoluteLevelNumber - 1;
    co_yield model.ExecuteShuffle(levelIndex, boughtCount);

    if (banner) banner->ClosePopup();
    PlaySpecialResult(model.GetLastShuffleResult());
    controller->GetHints().HighlightNextGroup();   // if a hint is active, it goes on with tiles that are free now
    controller->GetLevelEnd().PrepareOffers();   // for players who run out of moves
}

void PowerUpPlayback::PlayResult(const ShuffleSpecialResult&) {
    const auto boosters = DataFramework::Get<OOMWithExtraBoosterManager>();
    if (boosters->IsOOMWithExtraBoosterEnabled()) boosters->AddBoosters(*controller->GetModel());
    RecreateTiles();
}

// Replaces the tiles on the screen with those of the model, which fly in. Trunks that the player has opened stay open.
void PowerUpPlayback::RecreateTiles() {
    shuffleBlock = controller->BlockInput();
    controller->GetGameUI()->CompleteShuffleEffect();
    controller->GetModel()->UpdateTileNeighbours();

    GameView& view = *controller->GetView();
    const auto onLanded = [self = Engine::Hold(this)] { self->OnShuffledTilesMovedIn(); };
    view.Init(*controller, controller->GetModel(), /*mustCenterBoard=*/false, onLanded, /*isShuffle=*/true);
    for (const auto& [position, data] : trunkData) {
        const auto trunk = view[position];
        if (auto* trunkView = dynamic_cast<TrunkTileView*>(trunk.Get())) trunkView->ApplyData(data);
    }
}

// Called when the shuffled tiles have landed. If boosters came with the shuffle, they now replace some of these tiles.
void PowerUpPlayback::OnShuffledTilesMovedIn() {
    controller->UnfreezeTime();
    waitingForShuffle = false;
    controller->GetView()->ReplaceToBoosterTilesAnimation(
        [self = Engine::Hold(this)] { self->OnBoosterTilesSwitched(); });
}

void PowerUpPlayback::OnBoosterTilesSwitched() {
    // Shuffling may have set different tiles free.
    controller->GetMoves().PlayUpdateBoardResult(controller->GetModel()->UpdateBoard());
    shuffleBlock = cameraUse = disabledPowerUps = nullptr;
    controller->CheckGameState();
}

// Highlights the free tiles for the rest of the level. The player can't make moves until the flashlight has passed over the board.
// As after a bomb or a hint, they can't undo earlier matches any more.
void PowerUpPlayback::AddHighlightBoost() {
    highlightBlock = controller->BlockInput();
    controller->GetModel()->AddBooster(BoostTypes::HighlightPlayableTiles);
    controller->GetView()->ShowHighlightEffect([self = Engine::Hold(this)] { self->highlightBlock = nullptr; });
    controller->GetUndo().SetUndoUnavailable();
}

}  // namespace Corvex::Zuzivaz
