#include "game/play/popups/entry/BoosterForVideo.h"

#include "engine/core/Random.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/ads/IAdProvider.h"
#include "game/board/content/LevelData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/play/popups/entry/TutorialChoice.h"
#include "game/state/events/PLBAdsSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/tutorials/FTUEManager.h"
#include "game/tutorials/PowerUpTutorials.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(BoosterForVideo)

namespace {

constexpr int defaultMinLevel = 6;

using Rules = ConfigurationDelta::Booster;

int GetMinLevel() {
    const auto isLevel = [](std::optional<int> level) { return level >= 0; };
    return FindConfigValue(ValueOf(&ConfigurationDelta::booster, &Rules::showFLAdsFTUEMinLevel), isLevel).value_or(defaultMinLevel);
}

// Contrary to its name, `showHLAdsWhenUseUp` means that boosters for videos are only offered during their tutorial. Events that
// define an order of boosters ignore this setting.
bool IsOnlyForTutorial() {
    return FindConfigValue(ValueOf(&ConfigurationDelta::booster, &Rules::showHLAdsWhenUseUp), IsTrue()).value_or(false);
}

PLBAdsSetting& GetSetting() { return GetPlayer().GetProgress().GetEvent<PLBAdsSetting>(); }

// What the event's configuration says about each of the `boosterKinds`, in the same order.
struct EventTerms {
    std::string_view name;   // name of the booster in the event's `order`
    int PLBAdsEvent::*weight;
};
constexpr EventTerms eventTerms[] = {
    {"Flashlight", &PLBAdsEvent::probFlashlight},
    {"Bomb", &PLBAdsEvent::probBomb},
    {"Dog", &PLBAdsEvent::probDog},
    {"Combo", &PLBAdsEvent::probCombo},
};
static_assert(std::size(eventTerms) == std::size(boosterKinds));

}  // namespace

void BoosterForVideo::Describe(Engine::Fields& fields) { AUTHORED(fields, boosters, button, rewardedAd, boosterIcon); }

void BoosterForVideo::OnCreate() {
    button->clicked.Add(this, &BoosterForVideo::OnClicked);
    rewardedAd->onStateChange.Add(this, &BoosterForVideo::Show);
}

void BoosterForVideo::Open(const LevelData& level) {
    hasTriedTutorial = isExplained = false;
    levelNumber = level.absoluteLevelNumber;
    isFarEnough = level.worldLevelIndex >= WorldLevelIndex{0, GetMinLevel()};
    canBeExplained = isFarEnough && TutorialChoice::CanKnowUndo(level);
    order.clear();
    if (const PLBAdsEvent* event = GetSetting().GetCurrentConfig()) {
        for (const std::string& name : event->order) {
            const auto found = std::ranges::find(eventTerms, name, &EventTerms::name);
            if (found != std::end(eventTerms)) order.push_back(&boosterKinds[found - std::begin(eventTerms)]);
        }
    }
    DataFramework::Get<Ads::IAdProvider>()->GetRewarded().LoadAd();
    for (const BoosterKind& kind : boosterKinds) {
        if (!order.empty()) GetPlayer().GetConsumables().*kind.isVideoWatched = GetSetting().IsWatched(levelNumber, kind.video);
    }
    SelectBoostersFromVideos(false);
    offered = Choose();
    Show();
}

void BoosterForVideo::SelectBoostersFromVideos(bool isNew) {
    for (const BoosterKind& kind : boosterKinds) {
        InterfaceBoost& slot = boosters->GetSlot(kind);
        if (slot.IsLocked() || !(GetPlayer().GetConsumables().*kind.isVideoWatched) || boosters->IsForced(slot)) continue;
        boosters->SelectForFree(slot, true);
        if (isNew) slot.ShowGift();
    }
}

// --- Choosing a booster

bool BoosterForVideo::IsNeeded(const BoosterKind& kind) const {
    const bool isUnlimited = GetPlayer().GetConsumables().GetUnlimitedTimeLeft(kind.unlimitedGood) > 0;
    return !isUnlimited && !boosters->IsForced(boosters->GetSlot(kind));
}

bool BoosterForVideo::CanOffer(const BoosterKind& kind) const {
    const InterfaceBoost& slot = boosters->GetSlot(kind);
    return !slot.IsLocked() && IsNeeded(kind) && slot.GetObject().IsActiveSelf();
}

const BoosterKind* BoosterForVideo::Choose() const {
    if (order.empty()) return GetSetting().GetCurrentConfig() ? ChooseAtRandom() : &boosterKinds[0];
    const auto next = std::ranges::find_if(order, [this](const BoosterKind* kind) {
        return CanOffer(*kind) && !GetSetting().IsWatched(levelNumber, kind->video);
    });
    return next != order.end() ? *next : nullptr;
}

const BoosterKind* BoosterForVideo::ChooseAtRandom() const {
    const PLBAdsEvent& event = *GetSetting().GetCurrentConfig();
    std::vector<const BoosterKind*> candidates;   // each booster appears as often as its weight says
    for (std::size_t i = 0; i < std::size(boosterKinds); ++i) {
        const int weight = std::max(event.*eventTerms[i].weight, 0);
        if (IsNeeded(boosterKinds[i])) candidates.insert(candidates.end(), weight, &boosterKinds[i]);
    }
    if (candidates.empty() || Engine::Random::Range(0, 100) < event.probNone) return nullptr;
    const BoosterKind* chosen = candidates[Engine::Random::Range(0, static_cast<int>(candidates.size()))];
    return chosen->IsIntroduced() ? chosen : &boosterKinds[0];
}

// If the event defines no order, the player has to use the last booster from a video before another one is offered.
bool BoosterForVideo::IsShown() const {
    if (!offered || !isFarEnough || !CanOffer(*offered)) return false;
    if (rewardedAd->GetAdLoadingState() != RewardedAdLaodingState::Loaded) return false;
    if (!order.empty() || isExplained) return true;
    const bool isWatched = std::ranges::any_of(
        boosterKinds, [](const BoosterKind& kind) { return GetPlayer().GetConsumables().*kind.isVideoWatched; });
    return !IsOnlyForTutorial() && !isWatched &&
           (GetSetting().GetCurrentConfig() || GetPlayer().GetConsumables().GetBoostAmount(offered->type) < 1);
}

void BoosterForVideo::Show() {
    const bool isShown = IsShown();
    button->GetObject().SetActive(isShown);
    if (isShown) {
        boosterIcon->SetSprite(boosters->GetSlot(*offered).GetBoosterIcon());
        rewardedAd->OnAdButtonReady(AdPlacement::MainMenu, offered->video);
    }
    if (hasTriedTutorial && !isExplained) StartFTUE();
}

bool BoosterForVideo::StartFTUE() {
    hasTriedTutorial = true;
    constexpr const char* subType = "FreeHighlightBoost";
    FTUEManager& tutorials = *FTUEManager::GetInstance();
    const auto first = std::ranges::find_if(boosterKinds, [this](const BoosterKind& kind) { return CanOffer(kind); });
    const bool isReady = canBeExplained && rewardedAd->GetAdLoadingState() == RewardedAdLaodingState::Loaded;
    isOverdue = isReady && first != std::end(boosterKinds) && tutorials.IsDue<RewardedVideoFTUE>(subType);
    const bool hasBegun = isOverdue && tutorials.TryStartFTUE<RewardedVideoFTUE>([&](RewardedVideoFTUE& tutorial) {
        isExplained = true;
        offered = &*first;
        Show();
        tutorial.clickTarget = button;
    }, subType);
    isOverdue &= !hasBegun;
    return hasBegun;
}

// --- Watching a video

void BoosterForVideo::OnClicked() {
    if (!offered) return;
    rewardedAd->OnAdButtonClicked(AdPlacement::MainMenu, offered->video);
    rewardedAd->StartAd(
        offered->video,
        [kind = offered, level = levelNumber] {
            GetPlayer().GetConsumables().*kind->isVideoWatched = true;
            GetSetting().AddWatched(level, kind->video);
        },
        [self = Hold(this)](bool isRewarded) {
            if (isRewarded) self->OnWatched();
        });
}

// If the player has closed the popup in the meantime, the booster is selected when the popup opens again.
void BoosterForVideo::OnWatched() {
    if (!IsActiveAndEnabled()) return;
    SelectBoostersFromVideos(true);
    if (!order.empty()) offered = Choose();
    Show();
}

}  // namespace Corvex::Zuzivaz
