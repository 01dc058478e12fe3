#include "game/maps/MainScreenRewardView.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Layout.h"
#include "game/audio/AudioController.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/maps/StarLanding.h"
#include "game/maps/hud/InterfaceLandmarkUi.h"
#include "game/maps/hud/InterfaceTicketUi.h"
#include "game/play/popups/WinPUGiftSection.h"
#include "game/popups/rewards/RewardedButton.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"

namespace Corvex {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using CommandLibrary::Ease;

REGISTER_COMPONENT(MainScreenRewardView)

namespace {

constexpr double fadeDuration = 0.5, maxCountingDelay = 0.5;
constexpr double betweenTiles = 0.2;
constexpr double delayPerPiece = 0.05;   // seconds by which each flying piece delays the gold counter
constexpr int particlesOfGold = 35;
constexpr int maxTallyFrames = 180;
constexpr float volumeOfTile = 0.6f;

void PlayLandingSound() { AudioController::GetInstance().PlayAudio(SoundEffectType::MainScreenReward_AdditionalLand); }

}  // namespace

void MainScreenRewardView::Describe(Engine::Fields& fields) {
    AUTHORED(fields, rewardTemplate, rewardContainer, darkOverlayCanvas, bottomFadeCanvas, rewardContainerCanvas,
             skipButton);
}

void MainScreenRewardView::OnCreate() {
    Zuzivaz::WinPUGiftSection::goldWon.Add(this, &MainScreenRewardView::RefreshGoldWon);
    levelMap = GetComponentInParent<LevelMapBehaviour>();
    interfaceCurrency = levelMap->GetMenuUi()->GetGoldCounter();
    skipButton->clicked.Add(this, &MainScreenRewardView::OnSkipPressed);
}

void MainScreenRewardView::OnEnable() {
    darkOverlayCanvas->alpha = bottomFadeCanvas->alpha = 0;
    skipButton->GetObject().SetActive(false);
}

// Shows how the rewards of a won level fly to their counters on the map. Calls onComplete() at the end, even if there are no
// rewards, or the animation fails.
void MainScreenRewardView::PlayMainScreenRewardsAnimation(const ProgressStruct& newProgress,
                                                          std::function<void()> onComplete) {
    progress = newProgress;
    complete = std::move(onComplete);
    auto rewards = TakeRewards();
    if (rewards.empty()) return Complete();
    presentation = Commands::RunOn(Commands::Try(Present(std::move(rewards)), [this] { Complete(); }), *this);
}

void MainScreenRewardView::Complete() {
    if (const auto action = std::exchange(complete, nullptr)) action();
}

// Returns what the player has won in the last level: gold, stars, souvenirs, and rewards that count for an event. Each event has a
// button on the map, which knows how many of its rewards are new. Buttons without new rewards show that at once.
std::vector<MainScreenRewardView::Reward> MainScreenRewardView::TakeRewards() {
    std::vector<Reward> rewards;
    const int gold = std::min(GetGoldAmountWon(), GetPlayer().GetConsumables().GetGold());   // some of it may already be spent
    if (gold > 0) rewards.push_back(MakeGold(gold));
    // Stars lead to landmarks, and souvenirs open gates. The Lantern Festival after the last city has neither.
    const bool isCityLevel = !progress.isEOCLevel;
    const int stars = progress.starCountNew - progress.starCountOld;
    const int souvenirs = progress.missingSouvenireCountOld - progress.missingSouvenireCountNew;
    if (stars > 0 && isCityLevel) rewards.push_back(MakeStars(stars));
    if (souvenirs > 0 && isCityLevel) rewards.push_back(MakeSouvenirs(souvenirs));
    rewardedButtons.clear();
    for (const auto& button : GetButtons()) {
        const int count = button->TakeNewRewardCount(progress);   // some buttons only report each reward once
        if (count > 0) {
            rewards.push_back(MakeReward(button, count));
            rewardedButtons.push_back(button);
        } else {
            button->AnimateButtonNoRewardsWon();
        }
    }
    return rewards;
}

MainScreenRewardView::Buttons MainScreenRewardView::GetButtons() const {
    return levelMap->GetComponentsInChildren<RewardedButton>();
}

void MainScreenRewardView::UpdateButtonStatesNoRewardsWon() {
    for (const auto& button : GetButtons()) button->AnimateButtonNoRewardsWon();
}

void MainScreenRewardView::RefreshGoldWon(int goldObtained) {
    goldToAdd += goldObtained;
    if (interfaceCurrency) uncountedGold = interfaceCurrency->Hold(goldToAdd);
}

// The player already has the stars and souvenirs that they have won, but the counters on the map must not include them before they
// have flown there. Takes a token for each star and souvenir. The counters leave it out until its token is destroyed.
void MainScreenRewardView::KeepUncounted(const ProgressStruct& newProgress) {
    const auto& starCounter = InterfaceLandmarkUi::GetInstance();
    for (int i = newProgress.starCountOld; i < newProgress.starCountNew; ++i) {
        uncountedStars.push_back(starCounter->Hold(/*count=*/1));
    }
    const auto& souvenirCounter = InterfaceTicketUi::GetInstance();
    for (int i = newProgress.missingSouvenireCountNew; i < newProgress.missingSouvenireCountOld; ++i) {
        uncountedSouvenirs.push_back(souvenirCounter->Hold(/*count=*/1));
    }
}

void MainScreenRewardView::Land() {
    LandGold();
    uncountedStars.clear();
    uncountedSouvenirs.clear();
}

void MainScreenRewardView::LandGold() {
    goldToAdd = 0;
    uncountedGold = nullptr;
}

// New souvenirs fly to a counter on the map. The counter leaves out each souvenir as long as a token for it exists. Returns one of
// these tokens. The caller destroys it when the souvenir should be counted.
CommandLibrary::Token MainScreenRewardView::TakeTokenOfSouvenir() {
    if (uncountedSouvenirs.empty()) return nullptr;
    CommandLibrary::Token token = std::move(uncountedSouvenirs.back());
    uncountedSouvenirs.pop_back();
    return token;
}

// Describes how gold flies to its counter after a won level, piece by piece.
MainScreenRewardView::Reward MainScreenRewardView::MakeGold(int count) {
    Reward reward{.type = RewardType::Gold, .count = count};
    if (!interfaceCurrency) return reward;
    reward.trailEnd = interfaceCurrency->GetArrivalPlace();
    // When the first piece arrives, the others are still flying. The counter waits a little for them before it counts up.
    const double secondsForOtherPieces = std::min(count * delayPerPiece, maxCountingDelay);
    reward.onFirstArrival = [this, secondsForOtherPieces] { CountGoldUp(secondsForOtherPieces); };
    reward.onSkip = [this] { CountGoldUp(delayPerPiece); };   // nothing flies, so the counter starts almost at once
    return reward;
}

// Describes how new stars fly to their counter after a won level. The player already has them, but the counter leaves out one star
// for each token in `uncountedStars`. So destroying a token counts a star. The button of the level shows the new stars, too.
MainScreenRewardView::Reward MainScreenRewardView::MakeStars(int count) {
    const auto& counter = InterfaceLandmarkUi::GetInstance();
    const auto starsOnButton = levelMap->GetComponent<StarLanding>();
    const auto showOnButton = [=] { starsOnButton->LandGolden(); };
    if (!counter->IsShown()) {   // the player has all landmarks of this city, so the stars fly to the button of the level instead
        return {.type = RewardType::Star,
                .count = count,
                .trailEnd = starsOnButton->GetPlaceOfFirstStar(),
                .onFirstArrival = showOnButton,
                .onSkip = showOnButton};
    }
    const auto showHowManyAreNew = [=] { counter->AnimateRewardTally(count); };
    const auto countNext = [=, this] {
        if (!uncountedStars.empty()) uncountedStars.pop_back();
        counter->AddStar();   // only plays an animation
    };
    const auto countAllAtOnce = [=, this] {
        showOnButton();
        showHowManyAreNew();
        uncountedStars.clear();
        counter->AnimateButtonShine();
    };
    return {.type = RewardType::Star,
            .count = count,
            .trailEnd = counter->GetTransform(),
            .onArrival = countNext,
            .onFirstArrival = showOnButton,
            .onLastArrival = showHowManyAreNew,
            .onSkip = countAllAtOnce};
}

// Describes how new souvenirs fly to their counter after a won level. The player already has them, but the counter leaves out one
// souvenir for each token in `uncountedSouvenirs`. So destroying a token counts a souvenir.
MainScreenRewardView::Reward MainScreenRewardView::MakeSouvenirs(int count) {
    const auto& counter = InterfaceTicketUi::GetInstance();
    const auto showHowManyAreNew = [=] { counter->AnimateRewardTally(count); };
    const auto countNext = [=, this] { counter->AddSouvenir(TakeTokenOfSouvenir()); };   // destroys the token after an animation
    const auto countAllAtOnce = [=, this] {
        PlayLandingSound();
        showHowManyAreNew();
        uncountedSouvenirs.clear();
        counter->AnimateButtonShine();
    };
    return {.type = RewardType::Souvenir,
            .count = count,
            .trailEnd = counter->GetTransform(),
            .onArrival = countNext,
            .onFirstArrival = PlayLandingSound,
            .onLastArrival = showHowManyAreNew,
            .onSkip = countAllAtOnce};
}

// Describes how rewards that count for an event or a tournament fly to its button on the map. After the last one, the
// button shows their number (the tally). Blue stars also land on the button of the level.
MainScreenRewardView::Reward MainScreenRewardView::MakeReward(const Engine::Handle<RewardedButton>& button, int count) {
    const RewardType type = button->GetRewardType();
    const auto land = [=, this] {
        if (type == RewardType::BlueStar) {
            levelMap->GetComponent<StarLanding>()->LandBlue();
        } else {
            PlayLandingSound();
        }
    };
    const auto tally = [=] { button->AnimateRewardTally(count); };
    const auto skip = [=] {
        land();
        button->AnimateButtonRewardsSkip(count);
    };
    return {.type = type,
            .count = count,
            .trailEnd = button->GetTransform(),
            .onArrival = [button] { button->AnimateButtonWithRewards(); },
            .onFirstArrival = land,
            .onLastArrival = tally,
            .onSkip = skip};
}

// Called when the gold that the player has won arrives at its counter. From now on, the counter includes it.
void MainScreenRewardView::CountGoldUp(double delay) {
    LandGold();
    if (!interfaceCurrency) return;
    interfaceCurrency->OnCurrencyChanged(delay, /*playSound=*/true);   // starts to count up after the delay
    interfaceCurrency->EmitParticles(particlesOfGold);
    if (!interfaceCurrency->IsCounting()) PlayLandingSound();   // while the counter is counting, it plays its own sound
}

// Shows the rewards of a won level in two groups: first gold and stars, then all others. The second group appears while the last
// rewards of the first group are still flying to their counters.
CommandEnumerator MainScreenRewardView::Present(std::vector<Reward> rewards) {
    const auto others = std::ranges::stable_partition(rewards, [](const Reward& reward) {
        return reward.type == RewardType::Gold || reward.type == RewardType::Star;
    });
    const std::vector<Reward> main(rewards.begin(), others.begin()), additional(others.begin(), others.end());
    shownRewards = rewards;   // in the order in which PresentGroup() adds their tiles
    skipButton->GetObject().SetActive(true);
    darkOverlayCanvas->GetObject().SetActive(true);
    Commands::RunOn(Commands::AlphaTo(bottomFadeCanvas, 1, fadeDuration), *this);
    if (!main.empty()) co_yield PresentGroup(main);
    if (!additional.empty()) co_yield PresentGroup(additional);
    Commands::RunOn(Commands::AlphaTo(bottomFadeCanvas, 0, fadeDuration), *this);
    co_yield Commands::WaitWhile([this] {
        return !std::ranges::all_of(tiles, [](const auto& tile) { return tile->TrailAnimationHasFinished(); });
    });
    skipButton->GetObject().SetActive(false);
    darkOverlayCanvas->GetObject().SetActive(false);
    DestroyTiles();
    Complete();
}

// Shows several rewards as a row of tiles, from which they fly to their counters. Ends as soon as they have all left their tiles,
// so that the next group can follow.
CommandEnumerator MainScreenRewardView::PresentGroup(std::vector<Reward> group) {
    Commands::RunOn(Commands::AlphaTo(darkOverlayCanvas, 1, fadeDuration / 2, Ease::InSin()), *this);
    co_yield Commands::WaitForSeconds(betweenTiles);
    const Tiles newTiles = AddTiles(group);
    for (const auto& tile : newTiles) {
        tile->PlayAnimation();
        // The tiles of gold and stars are the main tiles.
        AudioController::GetInstance().PlayAudio(tile->IsMain() ? SoundEffectType::MainScreenReward_StarCoinsVar
                                                                : SoundEffectType::MainScreenReward_AdditionalVar,
                                                 /*pitch=*/1, /*index=*/0, volumeOfTile);
        co_yield Commands::WaitForSeconds(betweenTiles);
    }
    const auto hasStarted = [](const auto& tile) { return tile->TrailAnimationHasStarted(); };
    const auto isEmpty = [](const auto& tile) { return tile->IsEmpty(); };
    co_yield Commands::WaitWhile([=] { return !std::ranges::any_of(newTiles, hasStarted); });
    Commands::RunOn(Commands::AlphaTo(darkOverlayCanvas, 0, fadeDuration, Ease::InSin()), *this);
    co_yield Commands::WaitWhile([=] { return !std::ranges::all_of(newTiles, isEmpty); });
    // Take the tiles out of the row, to make room for the next group. They can't be destroyed yet, because they move the rewards
    // that are still flying.
    for (const auto& tile : newTiles) tile->GetTransform().SetParent(&GetTransform());
    isTrailActive = false;   // the next group plays the sound of flying rewards again
}

// After a won level, the rewards appear in a row on the map, each on a tile, and then fly to their counters. Adds the tiles for the
// rewards in `group`. They stay invisible until the caller starts their animation.
MainScreenRewardView::Tiles MainScreenRewardView::AddTiles(const std::vector<Reward>& group) {
    Tiles newTiles;
    for (const Reward& reward : group) newTiles.push_back(AddTile(reward));
    // If there are too many tiles for the screen, make all of them smaller.
    const float rowWidth = rewardContainer->GetComponent<Engine::LayoutGroup>()->GetPreferredSize().x;
    const float availableWidth = rewardContainer->GetRect().size.x;
    const float scale = std::min(1.0f, availableWidth / rowWidth);
    rewardContainer->SetLocalScale(Engine::Vector3(scale));
    return newTiles;
}

// Creates the tile that shows a reward of a won level. The reward later flies from this tile to its counter.
MainScreenRewardItem& MainScreenRewardView::AddTile(const Reward& reward) {
    MainScreenRewardItem& tile = Engine::SceneObject::Instantiate(rewardTemplate, rewardContainer.Get());
    tile.Setup(reward);
    tile.trailBegins = [this] { OnTrailBegins(); };
    tile.GetObject().SetActive(true);
    tiles.push_back(tile);
    return tile;
}

// Called when a reward begins to fly to its counter. Several do so at nearly the same time, so only the first makes a sound.
void MainScreenRewardView::OnTrailBegins() {
    if (isTrailActive) return;
    isTrailActive = true;
    AudioController::GetInstance().PlayAudio(SoundEffectType::MainScreenReward_AdditionalFly);
}

void MainScreenRewardView::DestroyTiles() {
    for (const auto& tile : tiles) tile->GetObject().DestroyImmediately();   // so that no more pieces arrive in this frame
    tiles.clear();
    isTrailActive = false;
}

// Stops the animation, and adds all remaining rewards to their counters.
void MainScreenRewardView::OnSkipPressed() {
    if (!presentation.IsRunning()) return;
    StopAllRoutines();
    presentation = Commands::RunOn(Skip(), *this);
}

// Called when the player has skipped the animation of their rewards. Adds the rewards that haven't arrived yet to their counters.
CommandEnumerator MainScreenRewardView::Skip() {
    skipButton->GetObject().SetActive(false);
    std::vector<Reward> remaining;
    for (std::size_t i = 0; i < shownRewards.size(); ++i) {
        const bool hasTile = i < tiles.size();   // tiles are in the order of the rewards, but the last ones may not exist yet
        if (!hasTile || !tiles[i]->TrailAnimationHasFinished()) remaining.push_back(shownRewards[i]);
    }
    DestroyTiles();
    co_yield Commands::Parallel(Commands::AlphaTo(darkOverlayCanvas, 0, 0.2), Commands::AlphaTo(bottomFadeCanvas, 0, 0.2));
    darkOverlayCanvas->GetObject().SetActive(false);
    for (const Reward& reward : remaining) {
        if (reward.onSkip) reward.onSkip();
        co_yield Commands::WaitForSeconds(0.15);
    }
    const auto isMoving = [](const auto& button) { return button && !button->AnimationFinished(); };
    co_yield Commands::WaitWhile([=, this] { return std::ranges::any_of(rewardedButtons, isMoving); }, maxTallyFrames);
    for (const auto& button : rewardedButtons) {
        if (button) button->AnimateButtonShine();
    }
    Complete();
}

}  // namespace Corvex
