#include "game/maps/MainScreenRewardView.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/audio/AudioController.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/maps/LevelReturn.h"
#include "game/maps/hud/InterfaceLandmarkUi.h"
#include "game/maps/hud/InterfaceTicketUi.h"
#include "game/play/popups/WinPUGiftSection.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using CommandLibrary::Ease;

REGISTER_COMPONENT(MainScreenRewardView)

namespace {

constexpr double fadeDuration = 0.5;
constexpr double betweenTiles = 0.2;
constexpr double waitForEachPiece = 0.05;   // until the currency bar counts up
constexpr int particlesOfGold = 35;

}  // namespace

const MainScreenRewardView::Source MainScreenRewardView::sources[] = {
    {RewardType::Gold, &MainScreenRewardView::CountGold},
    {RewardType::Star, &MainScreenRewardView::CountStars},
    {RewardType::Souvenir, &MainScreenRewardView::CountSouvenirs},
    {RewardType::BlueStar, &MainScreenRewardView::CountBlueStars},
};

int MainScreenRewardView::CountStars() const {
    return progress.isEOCLevel ? 0 : progress.starCountNew - progress.starCountOld;
}
int MainScreenRewardView::CountSouvenirs() const {
    return progress.isEOCLevel ? 0 : progress.missingSouvenireCountOld - progress.missingSouvenireCountNew;
}
int MainScreenRewardView::CountBlueStars() const {
    return progress.HasBlueStarProgress() && !progress.isEOCLevel ? progress.starCountNew - progress.blueStarCountOld : 0;
}

void MainScreenRewardView::Describe(Engine::Fields& fields) {
    AUTHORED(fields, rewardTemplate, rewardContainer, darkOverlayCanvas, bottomFadeCanvas, rewardContainerCanvas,
             skipButton);
}

void MainScreenRewardView::OnCreate() {
    Zuzivaz::WinPUGiftSection::goldWon.Add(this, &MainScreenRewardView::RefreshGoldWon);
    levelMap = GetComponentInParent<LevelMapBehaviour>();
    skipButton->clicked.Add(this, &MainScreenRewardView::OnSkipPressed);
}

void MainScreenRewardView::OnEnable() {
    darkOverlayCanvas->alpha = bottomFadeCanvas->alpha = 0;
    skipButton->GetObject().SetActive(false);
}

void MainScreenRewardView::PlayMainScreenRewardsAnimation(const ProgressStruct& newProgress,
                                                          std::function<void()> onComplete) {
    progress = newProgress;
    complete = std::move(onComplete);
    if (!interfaceCurrency) {
        interfaceCurrency = levelMap->GetMenuSceneRoot()->GetComponentInChildren<InterfaceCurrency>(true);
    }
    std::vector<Reward> rewards;
    for (const Source& source : sources) {
        if (const int count = (this->*source.count)(); count > 0) rewards.push_back(MakeReward(source.type, count));
    }
    if (goldToAdd > 0 && interfaceCurrency) {
        const int gold = DataFramework::Get<UserDataBehaviour>()->GetConsumables().GetGold();
        interfaceCurrency->HardSetCurrency(gold - goldToAdd, true);
    }
    goldToAdd = 0;
    if (rewards.empty()) return Complete();
    presentation = Commands::RunOn(Present(std::move(rewards)), *this);
}

void MainScreenRewardView::Complete() {
    if (const auto action = std::exchange(complete, nullptr)) action();
}

MainScreenRewardView::Reward MainScreenRewardView::MakeReward(RewardType type, int count) {
    const auto starsLand = [this] { levelMap->GetComponent<LevelReturn>()->ShowStarProgressAnimation(); };
    const auto& landmark = levelMap->GetLandmarkUi();
    const auto& ticket = levelMap->GetTicketUi();
    Reward reward{.type = type, .count = count};
    switch (type) {
        case RewardType::Gold:
            if (interfaceCurrency) reward.trailEnd = interfaceCurrency->GetArrivalPlace();
            reward.onFirstArrival = [this, count] { CountGoldUp(count); };
            break;
        case RewardType::Star:
            reward.trailEnd = landmark->GetTransform();
            reward.onArrival = [landmark] { landmark->AddStar(); };
            reward.onFirstArrival = [=] {
                starsLand();
                landmark->AnimateRewardTally(count);
            };
            break;
        case RewardType::Souvenir:
            reward.trailEnd = ticket->GetTransform();
            reward.onArrival = [ticket] { ticket->AddSouvenire(1); };
            reward.onFirstArrival = [=] { ticket->AnimateRewardTally(count); };
            break;
        default:
            reward.trailEnd = landmark->GetTransform();
            reward.onFirstArrival = [this] { levelMap->GetComponent<LevelReturn>()->ShowBlueStarProgressAnimation(); };
    }
    return reward;
}

void MainScreenRewardView::CountGoldUp(int pieces) {
    if (!interfaceCurrency) return;
    interfaceCurrency->OnCurrencyChanged(std::min(pieces * waitForEachPiece, fadeDuration), true);
    interfaceCurrency->EmitParticles(particlesOfGold);
}

CommandEnumerator MainScreenRewardView::Present(std::vector<Reward> rewards) {
    waitingRewards = rewards;
    skipButton->GetObject().SetActive(true);
    darkOverlayCanvas->GetObject().SetActive(true);
    Commands::RunOn(Commands::AlphaTo(bottomFadeCanvas, 1, fadeDuration), *this);
    const auto others = std::ranges::stable_partition(rewards, [](const Reward& reward) {
        return reward.type == RewardType::Gold || reward.type == RewardType::Star;
    });
    const std::vector<Reward> additional(others.begin(), others.end());
    rewards.erase(others.begin(), rewards.end());
    if (!rewards.empty()) co_yield PresentGroup(rewards);
    if (!additional.empty()) co_yield PresentGroup(additional);
    skipButton->GetObject().SetActive(false);
    co_yield Commands::AlphaTo(bottomFadeCanvas, 0, fadeDuration / 2);
    darkOverlayCanvas->GetObject().SetActive(false);
    Complete();
}

CommandEnumerator MainScreenRewardView::PresentGroup(std::vector<Reward> group) {
    Commands::RunOn(Commands::AlphaTo(darkOverlayCanvas, 1, fadeDuration / 2, Ease::InSin()), *this);
    co_yield Commands::WaitForSeconds(betweenTiles);
    for (const Reward& reward : group) {
        MainScreenRewardItem& tile = Engine::SceneObject::Instantiate(rewardTemplate, rewardContainer.Get());
        tile.GetObject().SetLayerOfTree(GetObject().GetLayer());
        tile.Setup(reward);
        tile.trailBegins = [this] {
            if (std::exchange(isTrailActive, true)) return;
            AudioController::GetInstance().PlayAudio(SoundEffectType::MainScreenReward_AdditionalFly);
        };
        tile.GetObject().SetActive(true);
        tile.PlayAnimation();
        tiles.push_back(tile);
        co_yield Commands::WaitForSeconds(betweenTiles);
    }
    const auto hasStarted = [](const auto& tile) { return tile->TrailAnimationHasStarted(); };
    const auto hasFinished = [](const auto& tile) { return tile->TrailAnimationHasFinished(); };
    co_yield Commands::WaitWhile([=, this] { return !std::ranges::any_of(tiles, hasStarted); });
    Commands::RunOn(Commands::AlphaTo(darkOverlayCanvas, 0, fadeDuration, Ease::InSin()), *this);
    co_yield Commands::WaitWhile([=, this] { return !std::ranges::all_of(tiles, hasFinished); });
    co_yield Commands::WaitForSeconds(betweenTiles);
    waitingRewards.erase(waitingRewards.begin(), waitingRewards.begin() + std::ssize(group));
    DestroyTiles();
}

void MainScreenRewardView::DestroyTiles() {
    for (const auto& tile : tiles) tile->GetObject().Destroy();
    tiles.clear();
    isTrailActive = false;
}

// Whatever still flies or waits is counted at once.
void MainScreenRewardView::OnSkipPressed() {
    if (!presentation.IsRunning()) return;
    StopAllRoutines();
    presentation = Commands::RunOn(Skip(), *this);
}

CommandEnumerator MainScreenRewardView::Skip() {
    skipButton->GetObject().SetActive(false);
    DestroyTiles();
    co_yield Commands::Parallel(Commands::AlphaTo(darkOverlayCanvas, 0, 0.2), Commands::AlphaTo(bottomFadeCanvas, 0, 0.2));
    darkOverlayCanvas->GetObject().SetActive(false);
    for (const Reward& reward : std::exchange(waitingRewards, {})) {
        ShowAtOnce(reward);
        co_yield Commands::WaitForSeconds(0.15);
    }
    Complete();
}

void MainScreenRewardView::ShowAtOnce(const Reward& reward) {
    const auto settle = [&](const auto& widget) {
        widget->AnimateRewardTally(reward.count);
        widget->SetBlockForcedUpdate(false);
        widget->AnimateButtonShine();
    };
    switch (reward.type) {
        case RewardType::Gold: return CountGoldUp(1);
        case RewardType::Souvenir: return settle(levelMap->GetTicketUi());
        case RewardType::Star:
            settle(levelMap->GetLandmarkUi());
            return levelMap->GetComponent<LevelReturn>()->ShowStarProgressAnimation();
        default: levelMap->GetComponent<LevelReturn>()->ShowBlueStarProgressAnimation();
    }
}

}  // namespace Corvex
