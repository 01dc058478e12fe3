#include "game/play/controller/PowerUpPlayback.h"

#include <algorithm>

#include "game/audio/AudioController.h"
#include "game/board/content/LevelData.h"
#include "game/board/model/GameModel.h"
#include "game/events/OOMWithExtraBoosterManager.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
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

// A bomb makes several matches at once. They are already counted. This function shows them on the screen, one after another.
CommandEnumerator PowerUpPlayback::PlayBomb(BombSpecialResult result) {
    AudioController::GetInstance().PlayAudio(SoundEffectType::BombEffect, /*pitch=*/1, /*index=*/0, bombVolume);
    controller->GetGameUI()->ShowBombRayBackground();
    controller->GetView()->ShowBombTilesWave();   // the tiles jump, first those in the middle
    const double secondsPerMatch = controller->GetScene().matchEffectTemplate->GetMatchEffectDuration();
    for (int i = 0; i < std::ssize(result.matchResults); ++i) {
        if (i > 0) co_yield Commands::WaitForSecondsIfAny(secondsPerMatch);   // if this is 0, doesn't even wait for the next frame
        PlayMatch(result.matchResults, i, {.specialType = SpecialType::Bomb});
    }
    EndMatches();
}

// Shows the matches of a storm, which follow each other faster and faster. The model has already made all of them.
CommandEnumerator PowerUpPlayback::PlayStorm(StormSpecialResult result) {
    AudioController::GetInstance().PlayAudio(SoundEffectType::FireWorksSingle);
    AudioController::GetInstance().PlayAudio(SoundEffectType::FireWorks);
    controller->GetView()->ShowBombTilesWave();   // the tiles jump, first those in the middle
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

// A storm makes `count` matches, and the first ten of them get faster and faster. Returns how long the match with this index lasts:
// 1 means the usual duration, and 0 the shortest.
float PowerUpPlayback::GetStormDurationFactor(int index, int count) const {
    const int lastSlowMatch = std::min(count, slowStormMatches) - 1;
    if (index > lastSlowMatch) return 0;
    // The curve in the scene file expects 1 for the first match, and 0 for the last slow one.
    const bool isOnlyMatch = lastSlowMatch == 0;
    const float position = isOnlyMatch ? 1 : static_cast<float>(lastSlowMatch - index) / static_cast<float>(lastSlowMatch);
    return controller->GetScene().stormDurationCurve.Evaluate(position);
}

void PowerUpPlayback::BeginMatches() {
    controller->UnfreezeTime();
    controller->GetGameUI()->PauseComboCounterFalldown(true);
}

// Shows one of the matches that a bomb or a storm has made, and updates the goals.
void PowerUpPlayback::PlayMatch(const Matches& matches, int index, const MovePlayback::BySpecial& special) {
    if (controller->GetLevelEnd().IsWon()) return;   // a tester has won the level from a menu, which removes all tiles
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
    controller->ResumeCombo();   // the player's time begins now, and not with their tap: the tile's effect came first
}

void PowerUpPlayback::PlayResult(const TimeSpecialResult& result) {
    controller->GetView()->ShowTimeEffect(static_cast<float>(result.time), *controller->GetGameUI());
}

// Called when the player uses a shuffle. The tiles get a new order as soon as all earlier moves have been shown.
void PowerUpPlayback::EnqueueShuffle() {
    if (!controller->IsFrozen()) controller->FreezeTime();   // until the shuffled tiles have landed
    controller->GetUndo().SetUndoUnavailable();
    // A shuffle deals the tiles in pairs. If a dart has hit one tile of a pair, the other one has no partner, and must go now.
    controller->GetMoves().PlayUpdateBoardResult(controller->GetModel()->ClearTilesWithoutPartner());
    // If an error interrupts the shuffle, the tiles may already be gone from the screen. So the game shuffles once more. If this
    // fails, too, GameController::RebuildBoard() brings the tiles back.
    const auto tryAgain = [self = Engine::Hold(this)] { self->controller->Enqueue(self->Shuffle()); };
    controller->Enqueue(Commands::Try(Shuffle(), tryAgain));
}

namespace {

// Lets the player speed up the shuffle by tapping, until the returned token is destroyed.
CommandLibrary::Token OfferFastForward() {
    return FastForward::Offer([] {
        if (FTUEManager::GetInstance()->IsRunning()) return false;   // a tutorial needs the player's taps
        const auto popup = PopupManager::GetInstance().GetCurrentPopup();
        const bool isShuffleBanner = dynamic_cast<PopupStageBanner*>(popup.Get()) != nullptr;
        return !popup || isShuffleBanner;   // other popups cover the shuffle
    });
}

}  // namespace

// Shuffles the tiles that are left, so that the player can make other matches. The tiles whirl away, and return in a new order.
CommandEnumerator PowerUpPlayback::Shuffle() {
    const CommandLibrary::Token fastForward = OfferFastForward();
    AudioController::GetInstance().PlayAudio(SoundEffectType::ShuffleEffect);
    cameraUse = controller->GetGameUI()->UseEffectsCamera();   // draws the whirl
    disabledPowerUps = controller->GetPowerUpManager()->Disable();
    controller->GetGameUI()->StartShuffleEffect();
    controller->GetView()->MoveOutTiles();
    co_yield Commands::WaitForSeconds(2);

    const Engine::Handle<PopupBase> banner =
        &PopupManager::GetInstance().ShowPopup<PopupStageBanner>(OpenFlags::ClearStack, StageBannerData(Translate(LocShuffling)));
    co_yield Commands::WaitForSeconds(1);

    StoreLuggageInTrunks();   // RecreateTiles() shows it again
    // The level and the number of shuffles that the player has bought decide how easy the new order is.
    GameModel& model = *controller->GetModel();
    const int boughtCount = controller->GetPowerUpManager()->GetShuffle()->GetBoughtCount();
    const int levelIndex = controller->GetCurrentLevel()->absoluteLevelNumber - 1;
    co_yield model.ExecuteShuffle(levelIndex, boughtCount);   // finds the new order

    if (banner) banner->ClosePopup();
    PlaySpecialResult(model.GetLastShuffleResult());   // lets the tiles fly in
    controller->GetHints().HighlightNextGroup();       // if the player is using a hint, it highlights tiles that are free now
    controller->GetLevelEnd().PrepareOffers();         // the player may run out of moves again
}

// Trunks are tiles that contain luggage. A shuffle replaces all tiles on the screen. So this stores what is in the open trunks, and
// RecreateTiles() shows it again.
void PowerUpPlayback::StoreLuggageInTrunks() {
    trunkData.clear();
    for (const auto& trunk : controller->GetModel()->GetUncoveredTrunks()) {
        const auto view = controller->FindTileView<TrunkTileView>(*trunk);
        if (view) trunkData.emplace_back(trunk->GetBounds().position, view->GetData());
    }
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
    controller->GetView()->ReplaceToBoosterTilesAnimation(
        [self = Engine::Hold(this)] { self->OnBoosterTilesSwitched(); });
}

void PowerUpPlayback::OnBoosterTilesSwitched() {
    // Shuffling may have set different tiles free.
    controller->GetMoves().PlayUpdateBoardResult(controller->GetModel()->UpdateBoard());
    shuffleBlock = cameraUse = disabledPowerUps = nullptr;
    controller->CheckGameState();
}

// Called when the player uses the flashlight. It highlights all free tiles for the rest of the level.
void PowerUpPlayback::AddHighlightBoost() {
    highlightBlock = controller->BlockInput();   // ignores taps on tiles until the light has passed over the board
    controller->GetModel()->AddBooster(BoostTypes::HighlightPlayableTiles);
    controller->GetView()->ShowHighlightEffect([self = Engine::Hold(this)] { self->highlightBlock = nullptr; });
    controller->GetUndo().SetUndoUnavailable();   // after any power-up, the player can't undo earlier matches
}

}  // namespace Corvex::Zuzivaz
