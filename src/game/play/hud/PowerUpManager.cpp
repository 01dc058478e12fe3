#include "game/play/hud/PowerUpManager.h"

#include <algorithm>
#include <utility>

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/board/model/GameModel.h"
#include "game/events/EventManager.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/TimeHelper.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/play/GameController.h"
#include "game/play/controller/DartMode.h"
#include "game/play/hud/GameUIManager.h"
#include "game/play/popups/PopupPause.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/state/events/BoosterSaleSetting.h"
#include "game/state/events/BoostersQuickSalesSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/tutorials/FTUEManager.h"

namespace Corvex::Zuzivaz {

using Assertions::Assert;
using CommandLibrary::CommandList;
using CommandLibrary::Commands;
using Popup::OpenFlags;
using Popup::PopupManager;
using enum PowerUpState;

REGISTER_COMPONENT(PowerUpManager)

namespace {

constexpr double delayBetweenButtons = 0.1, delayBetweenRounds = 6;   // of the animations that call for attention
constexpr float disabledAlpha = 0.5f;
constexpr double fadeDuration = 0.3;
constexpr double secondsToStopTapping = 0.4;   // players need this time to notice that an animation is over

}  // namespace

void PowerUpManager::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, gameController, gameUI, pauseButton, bar, particles, animator);
}

// Finds the buttons of all power-ups.
void PowerUpManager::OnCreate() {
    ASSERT_PRESENT(gameController, gameUI);
    ASSERT_PRESENT(particles);
    powerUps = GetComponentsInChildren<PowerUpBase>(true);
    Assert::IsFalse(powerUps.empty(), "powerUps != null");
    for (const auto& powerUp : powerUps) {
        powerUpDict[powerUp->GetType()] = powerUp;
        const bool isAnimated = powerUp->CallsForAttention();   // while only a few matches are left
        if (isAnimated) attentionKinds.push_back(powerUp->GetType());
        const auto press = [this, powerUp] { OnPowerUpButtonPressed(*powerUp); };
        powerUp->GetComponent<Engine::Button>()->clicked.Add(*this, press);
    }
    pauseButton->clicked.Add(this, &PowerUpManager::OnPauseButtonPressed);
}

// When the player gets or uses a power-up, the buttons show the new numbers. The highlight needs an event of its own, because it
// counts as a booster: players can also use it before a level.
void PowerUpManager::OnStart() {
    UserConsumables& consumables = GetPlayer().GetConsumables();
    for (auto* changed : {&consumables.powerUpChanged, &consumables.BoostHighlightChanged()}) {
        changed->Add(*this, [this](Setting<>&) { ShowAmounts(); });
    }
}

void PowerUpManager::OnUpdate() {
    if (powerUpAnimationQueue) powerUpAnimationQueue->Update(Engine::Clock::GetDelta());
    FadeBar();
    // Taps speed up the start of a level, and close the texts of tutorials. Players often tap once too often, and this last tap
    // mustn't use a power-up.
    const bool isFastForward = Engine::Clock::GetScale() > TimeHelper::GetBaseScale();
    const FTUEBehaviour* tutorial = FTUEManager::GetInstance()->GetCurrent();
    const bool wasBlockedByTutorial = std::exchange(isBlockedByTutorial, tutorial && tutorial->isGameBlocked);
    const bool mayStillBeTapping = isFastForward || (wasBlockedByTutorial && !isBlockedByTutorial);
    if (mayStillBeTapping) ignoresTapsUntil = Engine::Clock::GetWatchedTime() + secondsToStopTapping;
}

// Lets the bar fade while it is disabled, and back afterwards.
void PowerUpManager::FadeBar() {
    bar->isInteractable = !disablers.IsHeld();
    const float goal = disablers.IsHeld() ? disabledAlpha : 1;
    const auto step = static_cast<float>(Engine::Clock::GetDelta() / fadeDuration) * (1 - disabledAlpha);
    bar->alpha += std::clamp(goal - bar->alpha, -step, step);
}

void PowerUpManager::ShowAmounts() {
    for (const auto& powerUp : powerUps) powerUp->ShowStock();
}

// --- Start of a level

void PowerUpManager::ShowUndoOrHighlight(bool showUndo) {
    hasUndoInLevel = showUndo;
    GetUndo()->GetObject().SetActive(showUndo);
    GetHighlight()->GetObject().SetActive(!showUndo);
}

void PowerUpManager::Reset() {
    for (const auto& powerUp : powerUps) powerUp->Reset();
}

// Prepares the bar for a level. Sales of power-ups can begin with the level.
void PowerUpManager::InitPowerUps(const LevelData& level) {
    isMessageOpen = highlightApplied = false;
    UserProgress& progress = GetPlayer().GetProgress();
    const auto events = DataFramework::Get<EventManager>();
    Commands::RunOn(events->TryActivateEvent(progress.GetEvent<BoostersQuickSalesSetting>()), *this);
    Commands::RunOn(events->TryActivateEvent(progress.GetEvent<BoosterSaleSetting>()), *this);
    for (const auto& powerUp : powerUps) powerUp->Init(level);
}

bool PowerUpManager::IsInLevelFTUERunning() const {
    return std::ranges::any_of(attentionKinds, [this](SpecialType type) { return powerUpDict.at(type)->IsFTUEMode(); });
}

// --- Taps

// Opens the menu of the level, which stops the level's clock.
void PowerUpManager::OnPauseButtonPressed() {
    if (gameController->GetBlockInput() || gameController->blockPauseLevel) return;
    if (GetDart()->IsAiming()) return;   // the player has to throw the dart first, or put it away
    gameController->Pause();
    PausePUData data;
    data.gameController = gameController;
    PopupManager::GetInstance().ShowPopup<PopupPause>(OpenFlags::None, data);
}

// Power-ups help the player in a level. One of them undoes the last match, for example. Called when the player taps the button of a
// power-up. Uses it, or offers to sell more if the player has none left. If it can't be used, a message says why.
void PowerUpManager::OnPowerUpButtonPressed(PowerUpBase& powerUp) {
    if (gameController->GetBlockInput() || Engine::Clock::GetWatchedTime() < ignoresTapsUntil) return;
    // "FTUE" means a tutorial, which can block the button. The cooldown is the second after each use.
    if (powerUp.Has(BlockedByFTUE | BlockedByCooldown)) return;
    // After a tap on the dart, the player has to choose a tile for it. Until then, they can't use other power-ups. But a second tap
    // on the dart puts it away.
    if (GetDart()->IsAiming()) {
        const bool isSecondTapOnDart = powerUp.GetType() == SpecialType::Dart;
        if (isSecondTapOnDart) gameController->GetDart().End();
        return;
    }
    // The player can't undo a match while its tiles are still flying away.
    const bool isUndo = powerUp.GetType() == SpecialType::Undo;
    if (isUndo && powerUp.Has(UsableInLevel) && !gameController->CanUndo()) return UndoAfterFlight();
    if (powerUp.Has(NothingToUndo)) return;

    const bool isExplainedByTutorial = powerUp.IsFTUEMode();
    if (isExplainedByTutorial) return TriggerPowerUp(powerUp);   // it is free, so the player needn't have any
    if (!powerUp.Has(UsableInLevel)) {   // the message says in which level the power-up is introduced
        return ShowMessage(Translate(powerUp.GetLocStringNotUsed(), powerUp.GetIntroductionLevel()));
    }
    if (powerUp.GetAmount() > 0) return TriggerPowerUp(powerUp);
    const bool hasEffectNow = CheckUsable(powerUp);   // if not, shows a message instead of selling a useless power-up
    if (hasEffectNow) BuyPowerUp(powerUp);
}

// Called when the player taps the undo button while the tiles of their last match are still flying to it. Repeats the tap when the
// tiles have arrived, unless the player makes another match first, or a popup or a tutorial opens. Does nothing if there is no match
// to undo.
void PowerUpManager::UndoAfterFlight() {
    const int matchesBefore = gameController->GetModel()->GetMatchesDone();
    const auto isSameMatch = [=, this] { return gameController->GetModel()->GetMatchesDone() == matchesBefore; };
    const auto mustWait = [=, this] { return isSameMatch() && !gameController->CanUndo(); };
    const auto tapAgain = [=, this] {
        const bool isPlayerBusy = PopupManager::GetInstance().IsPlayerBusy();   // for example, the tutorial about undo may have begun
        if (isSameMatch() && gameController->CanUndo() && !isPlayerBusy) OnPowerUpButtonPressed(*GetUndo());
    };
    lateUndo.Stop();   // the player may have tapped several times
    lateUndo = Commands::RunOn(Commands::Sequence(Commands::WaitWhile(mustWait), Commands::Do(tapAgain)), *this);
}

bool PowerUpManager::CheckUsable(const PowerUpBase& powerUp) {
    const bool canUse = gameController->CanUse(powerUp.GetType());
    if (!canUse) ShowMessage(Translate(powerUp.GetLocStringNotPossible()));
    return canUse;
}

// Shows why a power-up can't be used. The level's clock stands still until the player closes the message.
void PowerUpManager::ShowMessage(const std::string& message) {
    if (isMessageOpen || message.empty()) return;
    isMessageOpen = true;
    MessageData data;
    data.uniqueMessage = message;
    data.messageType = PopupMessageType::Notice;
    gameController->FreezeTime();
    data.afterClose = [self = Engine::Handle(this)] {
        if (!self) return;
        self->isMessageOpen = false;
        self->gameController->UnfreezeTime();
    };
    PopupManager::GetInstance().ShowPopup<PopupMessage>(OpenFlags::None, data);
}

// Uses a power-up. Called when the player taps one that they own, or that a tutorial gives them for free. Also called when they
// have just bought one during the level.
void PowerUpManager::TriggerPowerUp(PowerUpBase& powerUp) {
    const SpecialType type = powerUp.GetType();
    const bool isFree = powerUp.IsFTUEMode();   // "FTUE" means a tutorial
    if (!isFree && !CheckUsable(powerUp)) return;   // it would have no effect now, and a message has told the player

    // Takes the power-up from the player. The dart is an exception: the player first has to aim it, and may change their mind. So
    // SpendDart() takes the dart when they throw it.
    const bool isDart = type == SpecialType::Dart;
    if (isDart) isDartFree = isFree;
    const bool mustTakeNow = !isFree && !isDart;
    if (mustTakeNow && !TryConsumePowerUp(type)) return BuyPowerUp(powerUp);   // the player has none, so offer one

    if (type == SpecialType::HighlightBoost) {
        highlightApplied = true;   // the highlight can only be used once in each level
        GetHighlight()->SetActivated(false);
    }
    powerUpUsed({type});          // an event
    StopHighlightPowerup(type);   // the button may be wobbling, to remind the player of this power-up
    powerUp.UsePowerUp();         // only updates the button
    powerUp.Cooldown(/*seconds=*/1);
    ShowBurst(powerUp);
    gameController->OnSpecialButtonClicked(type);   // lets the power-up take effect
    if (type == SpecialType::Undo) animator->Play("UndoPressed");
}

void PowerUpManager::SpendDart() {
    if (!std::exchange(isDartFree, false)) TryConsumePowerUp(SpecialType::Dart);
}

// Takes one power-up from the player's stock. Returns false if there is none. The highlight can only be used once in each level.
bool PowerUpManager::TryConsumePowerUp(SpecialType type) {
    if (type == SpecialType::HighlightBoost && highlightApplied) return false;
    UserConsumables& consumables = GetPlayer().GetConsumables();
    if (consumables.GetPowerUpAmount(type) < 1) return false;

    using namespace AnalyticsDataDispatching;
    const bool areFewMatchesLeft = powerUpAnimationQueue.has_value();   // only then, the power-ups call for attention
    // "Watermarks" are fireflies on tiles. Players collect them for a small task, a micro event ("ME").
    AnalyticsItemReceivedData record(ItemAction::Use, ItemReceivedReason::ConsumePowerup,
                                     ItemReceivedReasonGroup::ConsumePowerup);
    record.SetTilesLeft(std::ssize(gameController->GetModel()->GetAvailableTiles()))
        .SetMEWatermarksInLevel(GetWatermarksInLevel())
        .SetIsLowPossibleMatch(areFewMatchesLeft);
    const UserConsumables::Goods debits = {{*UserConsumables::GetPowerUpGoodType(type), 1}};
    consumables.UpdateVirtualGoods(std::move(record), /*bundle=*/nullptr, debits);
    return true;
}

std::optional<int> PowerUpManager::GetWatermarksInLevel() const {
    const int count = gameController->GetModel()->GetLevelWatermarkCount();
    return count >= 1 ? std::optional(count) : std::nullopt;
}

// Lets stars fly out of a button. All buttons share one emitter, which moves to the button for the moment in which the stars
// appear.
void PowerUpManager::ShowBurst(PowerUpBase& powerUp) {
    const auto moveUnder = [this](Engine::Transform& parent) {
        particles->GetTransform().SetParent(&parent, false);
        particles->GetTransform().SetLocalPosition({0, 0, 0});
    };
    moveUnder(powerUp.GetTransform());
    particles->Emit(100);
    moveUnder(GetTransform());
}

// --- Undo

// The undo button shows the two tiles of the match that the player can undo next (`result`). Called when this is another match than
// before. If there is none, `enable` is false. With `doAnimation`, the tiles land on the button, or shrink and disappear.
void PowerUpManager::UpdateUndoEnabled(bool enable, bool doAnimation, const std::shared_ptr<const TileSetData>& setData,
                                       const std::shared_ptr<MatchResult>& result) {
    const auto undo = GetUndo();
    const bool isIntroducedLater = GetPlayer().GetProgress().GetCurrentLevelNumber() < undo->GetIntroductionLevel();
    if (!hasUndoInLevel || isIntroducedLater) return;

    const bool hasShownTiles = undo->IsEnabled();   // those of another match
    if (doAnimation && enable) {
        // In "TilesFlyToUndoSecond", the new tiles push the old ones away.
        animator->Play(hasShownTiles ? "TilesFlyToUndoSecond" : "TilesFlyToUndo");
    } else if (doAnimation && hasShownTiles) {
        animator->Play("UndoInactive");
    }
    animator->SetBool("StopUndoAnimation", !enable);   // tiles that are still landing disappear at once
    undo->SetEnabled(enable);
    undo->SetUndoTile(enable, doAnimation, setData, result);
    UpdateActivePowerUpAnimation();   // the animations that remind the player of power-ups only include undo while it is enabled
}

// --- Animations that call for attention

void PowerUpManager::Freeze(bool freeze) {
    for (const SpecialType type : attentionKinds) powerUpDict.at(type)->Freeze(freeze);
}

void PowerUpManager::HighlightPowerup(SpecialType type) {
    if (powerUpAnimationQueue) return;
    powerUpDict.at(type)->Wobble(3, [this, type] { gameController->OnWobbleFinished(type); });
}

void PowerUpManager::StopHighlightPowerup(SpecialType type) {
    if (!powerUpAnimationQueue) powerUpDict.at(type)->StopWobble();
}

void PowerUpManager::UpdatePrices() {
    for (const auto& powerUp : powerUps) powerUp->UpdatePrice();
}

std::vector<SpecialType> PowerUpManager::GetActivePowerUps() const {
    std::vector<SpecialType> kinds = attentionKinds;
    if (!GetUndo()->IsEnabled()) std::erase(kinds, SpecialType::Undo);
    return kinds;
}

CommandLibrary::CommandDelegate PowerUpManager::WaitWhilePaused() const {
    return Commands::WaitWhile([this] { return gameController->IsPaused(); });
}

// If the player can only make a few more matches, power-ups could help them. So the buttons of the power-ups light up, and then
// beat every few seconds. Called when the number of possible matches may have changed, to start or stop these animations. A
// tutorial passes `isForced`, to show them at once.
void PowerUpManager::AnimateActivePowerUps(bool areFewMatchesLeft, float delay, bool isForced) {
    if (!areFewMatchesLeft) {
        StopHighlighting();
        mustLightUp = true;   // the next time, the buttons have to light up again before they beat
        return;
    }
    const bool isAlreadyRunning = powerUpAnimationQueue.has_value();
    if (isAlreadyRunning) return;
    powerUpAnimationQueue.emplace();
    animatingWithUndo = GetUndo()->IsEnabled();   // if this changes, UpdateActivePowerUpAnimation() restarts the animations
    if (!isForced) {
        const auto wait = Commands::WaitForSecondsIfAny(delay);
        powerUpAnimationQueue->Enqueue(WaitWhilePaused(), wait, WaitWhilePaused());   // the player can pause again during the delay
    }
    EnqueueLightUp(GetActivePowerUps());
    EnqueueBeats(GetActivePowerUps());
}

void PowerUpManager::StopHighlighting() {
    powerUpAnimationQueue.reset();
    for (const SpecialType type : attentionKinds) powerUpDict.at(type)->Highlight(false);
}

// If the player can only make a few more matches, the buttons of the power-ups light up, and then beat every few seconds. The undo
// button only joins in while there is a match to undo. Called when this may have changed. If it has, the animations start again,
// with the right buttons.
void PowerUpManager::UpdateActivePowerUpAnimation() {
    const bool isRunning = powerUpAnimationQueue.has_value();
    const bool canUndo = GetUndo()->IsEnabled();
    if (!isRunning || canUndo == animatingWithUndo) return;
    StopHighlighting();
    animatingWithUndo = canUndo;
    const auto startAgain = [this, kinds = GetActivePowerUps()] {
        if (mustLightUp) EnqueueLightUp(kinds);   // the buttons were interrupted before all of them had lit up
        EnqueueBeats(kinds);
    };
    const double delay = canUndo ? 1 : 0;   // if undo has become possible, the tiles of a match first land on its button
    powerUpAnimationQueue.emplace();
    powerUpAnimationQueue->Enqueue(Commands::WaitForSecondsIfAny(delay), WaitWhilePaused(), Commands::Do(startAgain));
}

// Only a few matches are left, so the buttons of the power-ups call for attention: they light up, one after another. This only
// happens once. After that, they beat every few seconds.
void PowerUpManager::EnqueueLightUp(const std::vector<SpecialType>& kinds) {
    const auto highlight = [this](SpecialType type) {
        return Commands::Do([this, type] { powerUpDict.at(type)->Highlight(true); });
    };
    powerUpAnimationQueue->Enqueue(
        Commands::ForEachParallelWithDelay(kinds, highlight, delayBetweenButtons),
        Commands::Do([this] { mustLightUp = false; }));   // if the animations start again, they begin with the beats
}

// Lets the buttons beat, one after another, and again every few seconds.
void PowerUpManager::EnqueueBeats(const std::vector<SpecialType>& kinds) {
    const auto beat = [this](SpecialType type) { return Commands::Do([this, type] { powerUpDict.at(type)->Beat(); }); };
    powerUpAnimationQueue->Enqueue(Commands::RepeatForever(
        WaitWhilePaused(), Commands::ForEachParallelWithDelay(kinds, beat, delayBetweenButtons),
        Commands::WaitForSeconds(delayBetweenRounds)));
}

}  // namespace Corvex::Zuzivaz
