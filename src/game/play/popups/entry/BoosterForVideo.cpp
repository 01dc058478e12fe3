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

constexpr int usualMinLevel = 6;

using Rules = ConfigurationDelta::Booster;

int GetMinLevel() {
    const auto isLevel = [](std::optional<int> level) { return level >= 0; };
    return FindConfigValue(ValueOf(&ConfigurationDelta::booster, &Rules::showFLAdsFTUEMinLevel), isLevel).value_or(usualMinLevel);
}

bool IsForLessonAlone() {
    return FindConfigValue(ValueOf(&ConfigurationDelta::booster, &Rules::showHLAdsWhenUseUp), IsTrue()).value_or(false);
}

PLBAdsSetting& GetSetting() { return GetPlayer().GetProgress().GetEvent<PLBAdsSetting>(); }

// What the calendar's event says about each of the `boosterKinds`, in their order.
struct EventTerms {
    std::string_view name;   // in the event's `order`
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
    isSeen = isExplained = false;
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
    TakeWatched(false);
    offered = Choose();
    Show();
}

void BoosterForVideo::TakeWatched(bool isNew) {
    for (const BoosterKind& kind : boosterKinds) {
        InterfaceBoost& slot = boosters->GetSlot(kind);
        if (slot.IsLocked() || !(GetPlayer().GetConsumables().*kind.isVideoWatched) || boosters->IsForced(slot)) continue;
        boosters->SelectForFree(slot, true);
        if (isNew) slot.ShowGift();
    }
}

// --- Which one it is

bool BoosterForVideo::IsNeeded(const BoosterKind& kind) const {
    return !boosters->IsForced(boosters->GetSlot(kind)) && (GetPlayer().GetConsumables().*kind.getUnlimitedTimeLeft)() <= 0;
}

bool BoosterForVideo::CanOffer(const BoosterKind& kind) const {
    const InterfaceBoost& slot = boosters->GetSlot(kind);
    return !slot.IsLocked() && IsNeeded(kind) && slot.GetObject().IsActiveSelf();
}

const BoosterKind* BoosterForVideo::Choose() const {
    if (order.empty()) return GetSetting().GetCurrentConfig() ? Draw() : &boosterKinds[0];
    const auto next = std::ranges::find_if(order, [this](const BoosterKind* kind) {
        return CanOffer(*kind) && !GetSetting().IsWatched(levelNumber, kind->video);
    });
    return next != order.end() ? *next : nullptr;
}

const BoosterKind* BoosterForVideo::Draw() const {
    const PLBAdsEvent& event = *GetSetting().GetCurrentConfig();
    std::vector<const BoosterKind*> lots;
    for (std::size_t i = 0; i < std::size(boosterKinds); ++i) {
        if (IsNeeded(boosterKinds[i])) lots.insert(lots.end(), std::max(event.*eventTerms[i].weight, 0), &boosterKinds[i]);
    }
    if (lots.empty() || Engine::Random::Range(0, 100) < event.probNone) return nullptr;
    const BoosterKind* drawn = lots[Engine::Random::Range(0, static_cast<int>(lots.size()))];
    return drawn->IsReached() ? drawn : &boosterKinds[0];
}

// Without an order there is one for each level that is played.
bool BoosterForVideo::IsShown() const {
    if (!offered || !isFarEnough || !CanOffer(*offered)) return false;
    if (rewardedAd->GetAdLoadingState() != RewardedAdLaodingState::Loaded) return false;
    if (!order.empty() || isExplained) return true;
    const bool isWatched = std::ranges::any_of(
        boosterKinds, [](const BoosterKind& kind) { return GetPlayer().GetConsumables().*kind.isVideoWatched; });
    return !IsForLessonAlone() && !isWatched &&
           (GetSetting().GetCurrentConfig() || GetPlayer().GetConsumables().GetBoostAmount(offered->type) < 1);
}

void BoosterForVideo::Show() {
    const bool isShown = IsShown();
    button->GetObject().SetActive(isShown);
    if (isShown) {
        boosterIcon->SetSprite(boosters->GetSlot(*offered).GetBoosterIcon());
        rewardedAd->OnAdButtonReady(AdPlacement::MainMenu, offered->video);
    }
    if (isSeen && !isExplained) StartFTUE();
}

bool BoosterForVideo::StartFTUE() {
    isSeen = true;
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

// --- Watching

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

// He may have left the popup meanwhile: then the booster waits for the next one.
void BoosterForVideo::OnWatched() {
    if (!IsActiveAndEnabled()) return;
    TakeWatched(true);
    if (!order.empty()) offered = Choose();
    Show();
}

}  // namespace Corvex::Zuzivaz
