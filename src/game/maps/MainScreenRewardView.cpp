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
    LIST_FIELDS(fields, rewardTemplate, rewardContainer, darkOverlayCanvas, bottomFadeCanvas, rewardContainerCanvas, skipButton);
}

void MainScreenRewardView::OnCreate() {
    // The popup after a won level contains gifts. If these give the player gold, it later flies to the counter on the map.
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
    const auto onError = [this] { Complete(); };   // without an error, Present() calls Complete()
    presentation = Commands::RunOn(Commands::Try(Present(std::move(rewards)), onError), *this);
}

void MainScreenRewardView::Complete() {
    if (const auto action = std::exchange(complete, nullptr)) action();
}

// Returns what the player has won in the last level, with the counters to which it flies: gold, stars, souvenirs, and rewards that
// count for events.
std::vector<MainScreenRewardView::Reward> MainScreenRewardView::TakeRewards() {
    std::vector<Reward> rewards;
    const int gold = std::min(GetGoldAmountWon(), GetPlayer().GetConsumables().GetGold());   // some of it may already be spent
    if (gold > 0) rewards.push_back(MakeGold(gold));
    const bool isCityLevel = !progress.isEOCLevel;   // the Lantern Festival after the last city counts no stars and souvenirs
    const int stars = progress.starCountNew - progress.starCountOld;
    const int souvenirs = progress.missingSouvenireCountOld - progress.missingSouvenireCountNew;
    if (stars > 0 && isCityLevel) rewards.push_back(MakeStars(stars));
    if (souvenirs > 0 && isCityLevel) rewards.push_back(MakeSouvenirs(souvenirs));
    TakeRewardsOfEvents(rewards);
    return rewards;
}

// Each event has a button on the map, which counts the rewards for this event. Adds those that the player has won in the last level
// to `rewards`.
void MainScreenRewardView::TakeRewardsOfEvents(std::vector<Reward>& rewards) {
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

// Called before the map shows how new stars and souvenirs fly to their counters. The player already has them, but the counters must
// not include them before they arrive. So this function gets a token from the counter for each of them. The counter leaves the star
// or souvenir out until the token is destroyed.
void MainScreenRewardView::KeepUncounted(const ProgressStruct& newProgress) {
    const auto& starCounter = InterfaceLandmarkUi::GetInstance();   // players need the stars for landmarks
    const int newStars = newProgress.starCountNew - newProgress.starCountOld;
    for (int i = 0; i < newStars; ++i) {
        uncountedStars.push_back(starCounter->Hold(/*count=*/1));
    }
    const auto& souvenirCounter = InterfaceTicketUi::GetInstance();   // players need the souvenirs for the ticket to the next gate
    const int newSouvenirs = newProgress.missingSouvenireCountOld - newProgress.missingSouvenireCountNew;
    for (int i = 0; i < newSouvenirs; ++i) {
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

// After a won level, new souvenirs fly to their counter. The counter leaves out each souvenir as long as a token for it exists.
// Called when a souvenir arrives. Returns its token, which the caller destroys to count the souvenir.
CommandLibrary::Token MainScreenRewardView::TakeTokenOfSouvenir() {
    if (uncountedSouvenirs.empty()) return nullptr;   // all are counted already
    CommandLibrary::Token token = std::move(uncountedSouvenirs.back());
    uncountedSouvenirs.pop_back();
    return token;
}

// Describes how gold flies to its counter after a won level, one piece after another.
MainScreenRewardView::Reward MainScreenRewardView::MakeGold(int count) {
    Reward reward{.type = RewardType::Gold, .count = count};
    if (!interfaceCurrency) return reward;   // there is no counter for gold
    reward.trailEnd = interfaceCurrency->GetArrivalPlace();
    // The counter counts all gold at once. When the first piece arrives, it waits a little for the others, and then counts up.
    const double secondsForOtherPieces = std::min(count * delayPerPiece, maxCountingDelay);
    reward.onFirstArrival = [this, secondsForOtherPieces] { CountGoldUp(secondsForOtherPieces); };
    reward.onSkip = [this] { CountGoldUp(delayPerPiece); };   // nothing flies, so the counter starts almost at once
    return reward;
}

// After a won level, new stars fly to the counter of the next landmark, which is a building that players get for their stars. If
// they already have all landmarks of this city, there is no such counter, and the stars fly to the button of the level.
MainScreenRewardView::Reward MainScreenRewardView::MakeStars(int count) {
    const bool hasCounter = InterfaceLandmarkUi::GetInstance()->IsShown();
    return hasCounter ? MakeStarsForCounter(count) : MakeStarsForLevelButton(count);
}

// Describes how new stars fly to the button of the won level. They appear there one by one, as soon as the first one arrives.
MainScreenRewardView::Reward MainScreenRewardView::MakeStarsForLevelButton(int count) {
    const auto starsOnButton = levelMap->GetComponent<StarLanding>();
    const auto showOnButton = [=] { starsOnButton->LandGolden(); };
    return {.type = RewardType::Star,
            .count = count,
            .trailEnd = starsOnButton->GetPlaceOfFirstStar(),
            .onFirstArrival = showOnButton,
            .onSkip = showOnButton};
}

// Describes how new stars fly to their counter after a won level. The player already has them, so the counter would include them at
// once. To prevent that, `uncountedStars` contains a token for each new star. The counter leaves the star out until its token is
// destroyed. When the first star arrives, the new stars also appear on the button of the level.
MainScreenRewardView::Reward MainScreenRewardView::MakeStarsForCounter(int count) {
    const auto& counter = InterfaceLandmarkUi::GetInstance();
    const auto showOnButton = [starsOnButton = levelMap->GetComponent<StarLanding>()] { starsOnButton->LandGolden(); };
    const auto showHowManyAreNew = [=] { counter->AnimateRewardTally(count); };   // for example "+3"
    const auto countNext = [=, this] {
        if (!uncountedStars.empty()) uncountedStars.pop_back();   // destroys a token
        counter->AddStar();                                       // only plays an animation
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

// Describes how new souvenirs fly to their counter after a won level. The player already has them, so the counter would include
// them at once. To prevent that, `uncountedSouvenirs` contains a token for each new souvenir. The counter leaves the souvenir out
// until its token is destroyed.
MainScreenRewardView::Reward MainScreenRewardView::MakeSouvenirs(int count) {
    const auto& counter = InterfaceTicketUi::GetInstance();
    const auto showHowManyAreNew = [=] { counter->AnimateRewardTally(count); };   // for example "+3"
    const auto countNext = [=, this] {
        counter->AddSouvenir(TakeTokenOfSouvenir());   // plays an animation, and then destroys the token
    };
    const auto countAllAtOnce = [=, this] {
        PlayLandingSound();
        showHowManyAreNew();
        uncountedSouvenirs.clear();   // destroys the tokens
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

// Describes how rewards that count for an event or a tournament fly to its button on the map after a won level.
MainScreenRewardView::Reward MainScreenRewardView::MakeReward(const Engine::Handle<RewardedButton>& button, int count) {
    const RewardType type = button->GetRewardType();
    const auto showLanding = [=, this] {
        if (type == RewardType::BlueStar) {
            levelMap->GetComponent<StarLanding>()->LandBlue();   // blue stars also appear on the button of the level, with a sound
        } else {
            PlayLandingSound();
        }
    };
    const auto showHowManyAreNew = [=] { button->AnimateRewardTally(count); };   // for example "+3"
    const auto showAllAtOnce = [=] {
        showLanding();
        button->AnimateButtonRewardsSkip(count);
    };
    return {.type = type,
            .count = count,
            .trailEnd = button->GetTransform(),
            .onArrival = [button] { button->AnimateButtonWithRewards(); },
            .onFirstArrival = showLanding,
            .onLastArrival = showHowManyAreNew,
            .onSkip = showAllAtOnce};
}

// After a won level, gold flies to its counter, which leaves the gold out until then. Called when the gold arrives. The counter
// starts to count up after `delay` seconds.
void MainScreenRewardView::CountGoldUp(double delay) {
    LandGold();   // from now on, the counter includes the gold
    if (!interfaceCurrency) return;
    interfaceCurrency->OnCurrencyChanged(delay, /*playSound=*/true);   // counts up to the player's new amount
    interfaceCurrency->EmitParticles(particlesOfGold);
    if (!interfaceCurrency->IsCounting()) PlayLandingSound();   // while the counter is counting, it plays its own sound
}

// Shows how the rewards of a won level appear on the darkened map, and fly to their counters. First come gold and stars, then all
// others. The player can skip this.
CommandEnumerator MainScreenRewardView::Present(std::vector<Reward> rewards) {
    std::vector<Reward> goldAndStars, others;
    for (const Reward& reward : rewards) {
        if (reward.type == RewardType::Gold || reward.type == RewardType::Star) {
            goldAndStars.push_back(reward);
        } else {
            others.push_back(reward);
        }
    }
    // Skip() needs all rewards in the order in which they appear.
    shownRewards = goldAndStars;
    shownRewards.insert(shownRewards.end(), others.begin(), others.end());
    skipButton->GetObject().SetActive(true);
    darkOverlayCanvas->GetObject().SetActive(true);   // PresentGroup() darkens the map with it
    Commands::RunOn(Commands::AlphaTo(bottomFadeCanvas, 1, fadeDuration), *this);   // a dark band behind the row of rewards
    if (!goldAndStars.empty()) co_yield PresentGroup(goldAndStars);   // ends when the last reward takes off
    if (!others.empty()) co_yield PresentGroup(others);
    Commands::RunOn(Commands::AlphaTo(bottomFadeCanvas, 0, fadeDuration), *this);
    // Wait until all rewards have arrived.
    co_yield Commands::WaitWhile([this] {
        return !std::ranges::all_of(tiles, [](const auto& tile) { return tile->TrailAnimationHasFinished(); });
    });
    skipButton->GetObject().SetActive(false);
    darkOverlayCanvas->GetObject().SetActive(false);
    DestroyTiles();
    Complete();
}

namespace {

// Called when a reward of a won level appears on the map. Plays its sound: gold and stars, the main rewards, have their own.
void PlayTileSound(const MainScreenRewardItem& tile) {
    const SoundEffectType sound = tile.IsMain() ? SoundEffectType::MainScreenReward_StarCoinsVar
                                                : SoundEffectType::MainScreenReward_AdditionalVar;
    AudioController::GetInstance().PlayAudio(sound, /*pitch=*/1, /*clipIndex=*/0, volumeOfTile);
}

}  // namespace

// Shows several rewards of a won level. Each appears on a tile. The tiles form a row, from which the rewards fly to their counters.
// Ends as soon as all rewards have left the row, so that the next group can follow while they are still flying.
CommandEnumerator MainScreenRewardView::PresentGroup(std::vector<Reward> group) {
    Commands::RunOn(Commands::AlphaTo(darkOverlayCanvas, 1, fadeDuration / 2, Ease::InSin()), *this);   // darkens the map
    co_yield Commands::WaitForSeconds(betweenTiles);
    const Tiles row = AddTiles(group);
    for (const auto& tile : row) {
        tile->PlayAnimation();   // shows the tile, and then lets the reward fly
        PlayTileSound(*tile);
        co_yield Commands::WaitForSeconds(betweenTiles);
    }
    const auto hasStarted = [](const auto& tile) { return tile->TrailAnimationHasStarted(); };
    const auto isEmpty = [](const auto& tile) { return tile->IsEmpty(); };
    co_yield Commands::WaitWhile([=] { return !std::ranges::any_of(row, hasStarted); });
    Commands::RunOn(Commands::AlphaTo(darkOverlayCanvas, 0, fadeDuration, Ease::InSin()), *this);
    co_yield Commands::WaitWhile([=] { return !std::ranges::all_of(row, isEmpty); });
    // The next group needs the row. So give the empty tiles another parent. Don't destroy them yet: each tile moves its rewards
    // until these have arrived.
    for (const auto& tile : row) tile->GetTransform().SetParent(&GetTransform());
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

// After a won level, rewards appear on tiles, and fly to their counters. Returns the rewards that haven't arrived yet.
std::vector<MainScreenRewardView::Reward> MainScreenRewardView::FindRemainingRewards() const {
    std::vector<Reward> remaining;
    for (std::size_t i = 0; i < shownRewards.size(); ++i) {
        const bool hasTile = i < tiles.size();   // tiles are in the order of the rewards, but the last ones may not exist yet
        const bool hasArrived = hasTile && tiles[i]->TrailAnimationHasFinished();
        if (!hasArrived) remaining.push_back(shownRewards[i]);
    }
    return remaining;
}

// After a won level, the map shows how the rewards fly to their counters. Called when the player skips this. Adds the rewards that
// haven't arrived yet to their counters, one after another.
CommandEnumerator MainScreenRewardView::Skip() {
    skipButton->GetObject().SetActive(false);
    const std::vector<Reward> remaining = FindRemainingRewards();
    DestroyTiles();   // also ends the flight of the rewards
    co_yield Commands::Parallel(Commands::AlphaTo(darkOverlayCanvas, 0, 0.2), Commands::AlphaTo(bottomFadeCanvas, 0, 0.2));
    darkOverlayCanvas->GetObject().SetActive(false);
    for (const Reward& reward : remaining) {
        if (reward.onSkip) reward.onSkip();   // counts the reward
        co_yield Commands::WaitForSeconds(0.15);
    }
    // The buttons of events show how many new rewards they have got. Wait for this animation, and then let them shine.
    const auto isMoving = [](const auto& button) { return button && !button->AnimationFinished(); };
    co_yield Commands::WaitWhile([=, this] { return std::ranges::any_of(rewardedButtons, isMoving); }, maxTallyFrames);
    for (const auto& button : rewardedButtons) {
        if (button) button->AnimateButtonShine();
    }
    Complete();   // lets the map show what comes next
}

}  // namespace Corvex
