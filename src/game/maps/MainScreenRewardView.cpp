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
#include "game/maps/city/LevelButton.h"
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

constexpr double fadeDuration = 0.5;
constexpr double betweenTiles = 0.2;
constexpr double waitForEachPiece = 0.05;   // seconds by which each flying piece delays the gold counter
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

std::vector<MainScreenRewardView::Reward> MainScreenRewardView::TakeRewards() {
    std::vector<Reward> rewards;
    const int gold = std::min(GetGoldAmountWon(), GetPlayer().GetConsumables().GetGold());   // some of it may already be spent
    if (gold > 0) rewards.push_back(MakeGold(gold));
    const int stars = progress.starCountNew - progress.starCountOld;
    const int souvenirs = progress.missingSouvenireCountOld - progress.missingSouvenireCountNew;
    if (stars > 0 && !progress.isEOCLevel) rewards.push_back(MakeStars(stars));
    if (souvenirs > 0 && !progress.isEOCLevel) rewards.push_back(MakeSouvenirs(souvenirs));
    rewardedButtons.clear();
    for (const auto& button : GetButtons()) {
        const int count = button->CountRewards(progress);
        if (count <= 0) {
            button->AnimateButtonNoRewardsWon();
            continue;
        }
        rewards.push_back(MakeReward(button, count));
        rewardedButtons.push_back(button);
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
    if (interfaceCurrency) gold = interfaceCurrency->Hold(goldToAdd);
}

void MainScreenRewardView::Hold(const ProgressStruct& newProgress) {
    for (int i = newProgress.starCountOld; i < newProgress.starCountNew; ++i) {
        stars.push_back(InterfaceLandmarkUi::GetInstance()->Hold(1));
    }
    for (int i = newProgress.missingSouvenireCountNew; i < newProgress.missingSouvenireCountOld; ++i) {
        souvenirs.push_back(InterfaceTicketUi::GetInstance()->Hold(1));
    }
}

void MainScreenRewardView::Land() {
    LandGold();
    stars.clear();
    souvenirs.clear();
}

void MainScreenRewardView::LandGold() {
    goldToAdd = 0;
    gold = nullptr;
}

CommandLibrary::Token MainScreenRewardView::Take(std::vector<CommandLibrary::Token>& onHold) {
    if (onHold.empty()) return nullptr;
    const CommandLibrary::Token one = std::move(onHold.back());
    onHold.pop_back();
    return one;
}

MainScreenRewardView::Reward MainScreenRewardView::MakeGold(int count) {
    Reward reward{.type = RewardType::Gold, .count = count};
    if (!interfaceCurrency) return reward;
    reward.trailEnd = interfaceCurrency->GetArrivalPlace();
    reward.onFirstArrival = [this, count] { CountGoldUp(count); };
    reward.onSkip = [this] { CountGoldUp(1); };
    return reward;
}

MainScreenRewardView::Reward MainScreenRewardView::MakeStars(int count) {
    const auto& widget = InterfaceLandmarkUi::GetInstance();
    const auto landing = levelMap->GetComponent<StarLanding>();
    const auto button = widget->IsShown() ? nullptr : landing->GetButton();   // the widget is hidden after the last landmark
    const auto land = [=] { landing->LandGolden(); };
    const auto tally = [=] { widget->AnimateRewardTally(count); };
    const auto skip = [=, this] {
        land();
        tally();
        stars.clear();
        widget->AnimateButtonShine();
    };
    const auto arrive = [=, this] {
        Take(stars);
        widget->AddStar();
    };
    return {RewardType::Star, count, button ? button->GetTransform() : widget->GetTransform(), arrive, land, tally, skip};
}

MainScreenRewardView::Reward MainScreenRewardView::MakeSouvenirs(int count) {
    const auto& widget = InterfaceTicketUi::GetInstance();
    const auto tally = [=] { widget->AnimateRewardTally(count); };
    const auto skip = [=, this] {
        PlayLandingSound();
        tally();
        souvenirs.clear();
        widget->AnimateButtonShine();
    };
    const auto arrive = [=, this] { widget->AddSouvenire(Take(souvenirs)); };
    return {RewardType::Souvenir, count, widget->GetTransform(), arrive, PlayLandingSound, tally, skip};
}

MainScreenRewardView::Reward MainScreenRewardView::MakeReward(const Engine::Handle<RewardedButton>& button, int count) {
    const RewardType type = button->GetRewardType();
    const auto land = [=, this] {
        type == RewardType::BlueStar ? levelMap->GetComponent<StarLanding>()->LandBlue() : PlayLandingSound();
    };
    const auto tally = [=] { button->AnimateRewardTally(count); };
    const auto skip = [=] {
        land();
        button->AnimateButtonRewardsSkip(count);
    };
    return {type, count, button->GetTransform(), [button] { button->AnimateButtonWithRewards(); }, land, tally, skip};
}

void MainScreenRewardView::CountGoldUp(int pieces) {
    LandGold();
    if (!interfaceCurrency) return;
    interfaceCurrency->OnCurrencyChanged(std::min(pieces * waitForEachPiece, fadeDuration), true);
    interfaceCurrency->EmitParticles(particlesOfGold);
    if (!interfaceCurrency->IsCounting()) PlayLandingSound();   // while the counter is counting, it plays its own sound
}

// Shows gold and stars, and then all other rewards. The second group appears while the
// last pieces of the first group are still flying.
CommandEnumerator MainScreenRewardView::Present(std::vector<Reward> rewards) {
    const auto others = std::ranges::stable_partition(rewards, [](const Reward& reward) {
        return reward.type == RewardType::Gold || reward.type == RewardType::Star;
    });
    const std::vector<Reward> main(rewards.begin(), others.begin()), additional(others.begin(), others.end());
    shownRewards = rewards;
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

CommandEnumerator MainScreenRewardView::PresentGroup(std::vector<Reward> group) {
    Commands::RunOn(Commands::AlphaTo(darkOverlayCanvas, 1, fadeDuration / 2, Ease::InSin()), *this);
    co_yield Commands::WaitForSeconds(betweenTiles);
    const Tiles own = AddTiles(group);
    for (const auto& tile : own) {
        tile->PlayAnimation();
        AudioController::GetInstance().PlayAudio(tile->IsMain() ? SoundEffectType::MainScreenReward_StarCoinsVar
                                                                : SoundEffectType::MainScreenReward_AdditionalVar,
                                                 1, 0, volumeOfTile);
        co_yield Commands::WaitForSeconds(betweenTiles);
    }
    const auto hasStarted = [](const auto& tile) { return tile->TrailAnimationHasStarted(); };
    const auto isEmpty = [](const auto& tile) { return tile->IsEmpty(); };
    co_yield Commands::WaitWhile([=] { return !std::ranges::any_of(own, hasStarted); });
    Commands::RunOn(Commands::AlphaTo(darkOverlayCanvas, 0, fadeDuration, Ease::InSin()), *this);
    co_yield Commands::WaitWhile([=] { return !std::ranges::all_of(own, isEmpty); });
    for (const auto& tile : own) tile->GetTransform().SetParent(&GetTransform());   // makes room for the next group
    isTrailActive = false;
}

// Creates the tiles, which stay invisible until PlayAnimation(). If there are too many for the screen, makes them smaller.
MainScreenRewardView::Tiles MainScreenRewardView::AddTiles(const std::vector<Reward>& group) {
    Tiles own;
    for (const Reward& reward : group) {
        MainScreenRewardItem& tile = Engine::SceneObject::Instantiate(rewardTemplate, rewardContainer.Get());
        tile.Setup(reward);
        tile.trailBegins = [this] {
            if (std::exchange(isTrailActive, true)) return;
            AudioController::GetInstance().PlayAudio(SoundEffectType::MainScreenReward_AdditionalFly);
        };
        tile.GetObject().SetActive(true);
        own.push_back(tile);
        tiles.push_back(tile);
    }
    const float width = rewardContainer->GetComponent<Engine::LayoutGroup>()->GetPreferredSize().x;
    rewardContainer->SetLocalScale(Engine::Vector3(std::min(1.0f, rewardContainer->GetRect().size.x / width)));
    return own;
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

CommandEnumerator MainScreenRewardView::Skip() {
    skipButton->GetObject().SetActive(false);
    std::vector<Reward> waiting;
    for (std::size_t i = 0; i < shownRewards.size(); ++i) {
        if (i >= tiles.size() || !tiles[i]->TrailAnimationHasFinished()) waiting.push_back(shownRewards[i]);
    }
    DestroyTiles();
    co_yield Commands::Parallel(Commands::AlphaTo(darkOverlayCanvas, 0, 0.2), Commands::AlphaTo(bottomFadeCanvas, 0, 0.2));
    darkOverlayCanvas->GetObject().SetActive(false);
    for (const Reward& reward : waiting) {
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
