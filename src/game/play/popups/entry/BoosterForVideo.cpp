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

void BoosterForVideo::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, boosters, button, rewardedAd, boosterIcon); }

void BoosterForVideo::OnCreate() {
    button->clicked.Add(this, &BoosterForVideo::OnClicked);
    rewardedAd->onStateChange.Add(this, &BoosterForVideo::Update);
}

// Called when the popup before a level opens. In this popup, players can watch a video to get a booster for the level. Selects the
// boosters that they have already got in this way, and offers another one.
void BoosterForVideo::Open(const LevelData& level) {
    isTutorialRequested = hasTutorialBegun = false;
    levelNumber = level.absoluteLevelNumber;
    // False in the first levels of the game, and at the Lantern Festival, whose `worldIndex` is negative.
    levelHasVideos = level.worldLevelIndex >= WorldLevelIndex{0, GetMinLevel()};
    // The tutorial about these videos usually offers a flashlight, so the flashlight must be a booster. For players who don't have
    // undo yet, it is a button below the board instead.
    const bool isFlashlightBooster = TutorialChoice::HasUndoIn(level);
    canStartTutorial = levelHasVideos && isFlashlightBooster;
    ReadEventOrder();
    DataFramework::Get<Ads::IAdProvider>()->GetRewarded().LoadAd();   // the player may want to watch a video soon

    // Some events offer all boosters one after another, each once per level. Boosters for other levels don't count then.
    const bool offersAllInOrder = !eventOrder.empty();
    if (offersAllInOrder) OnlyKeepBoostersForThisLevel();
    SelectBoostersFromVideos(/*isNew=*/false);
    offered = Choose();
    ShowButton();
}

// An event can define the order in which boosters are offered. Otherwise, `eventOrder` is empty.
void BoosterForVideo::ReadEventOrder() {
    eventOrder.clear();
    const PLBAdsEvent* event = GetSetting().GetCurrentConfig();
    if (!event) return;
    for (const std::string& name : event->order) {
        const auto found = std::ranges::find(eventTerms, name, &EventTerms::name);
        // eventTerms and boosterKinds list the boosters in the same order, so the index is the same.
        if (found != std::end(eventTerms)) eventOrder.push_back(&boosterKinds[found - std::begin(eventTerms)]);
    }
}

// If an event defines the order of the boosters, the player can get each of them once per level. They can then only use a booster
// in the level for which they have watched the video.
void BoosterForVideo::OnlyKeepBoostersForThisLevel() {
    for (const BoosterKind& kind : boosterKinds) {
        GetPlayer().GetConsumables().*kind.hasBoosterFromVideo = GetSetting().IsWatched(levelNumber, kind.video);
    }
}

// Selects all boosters that the player has got for videos, and hasn't used yet. If `isNew` is true, the slots show an animation.
void BoosterForVideo::SelectBoostersFromVideos(bool isNew) {
    for (const BoosterKind& kind : boosterKinds) {
        InterfaceBoost& slot = boosters->GetSlot(kind);
        const bool hasBooster = GetPlayer().GetConsumables().*kind.hasBoosterFromVideo;
        const bool isSelectedForFree = boosters->IsForced(slot);   // already, for example because of a lucky streak
        if (!hasBooster || slot.IsLocked() || isSelectedForFree) continue;
        boosters->SelectForFree(slot, /*isFromVideo=*/true);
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

// Before a level, players can watch a video to get a booster. Chooses this booster, or returns null if there is none.
const BoosterKind* BoosterForVideo::Choose() const {
    const bool offersAllInOrder = !eventOrder.empty();   // some events offer all boosters one after another, each once per level
    if (offersAllInOrder) return FindNextInOrder();
    const bool isEventRunning = GetSetting().GetCurrentConfig() != nullptr;
    return isEventRunning ? ChooseAtRandom() : &flashlight;
}

// During some events, players can watch a video for each booster, one after another. Returns the next booster, or null if there is
// none left for this level.
const BoosterKind* BoosterForVideo::FindNextInOrder() const {
    for (const BoosterKind* kind : eventOrder) {
        if (CanOffer(*kind) && !GetSetting().IsWatched(levelNumber, kind->video)) return kind;
    }
    return nullptr;
}

// Before a level, players can watch a video to get a booster. During an event, the booster is random, and sometimes there is none.
const BoosterKind* BoosterForVideo::ChooseAtRandom() const {
    const PLBAdsEvent& event = *GetSetting().GetCurrentConfig();
    std::vector<const BoosterKind*> candidates;   // each booster appears as often as the event's weight for it says
    for (std::size_t i = 0; i < std::size(boosterKinds); ++i) {
        const auto weightField = eventTerms[i].weight;   // eventTerms has the same order as boosterKinds
        const int weight = std::max(event.*weightField, 0);   // the configuration may contain a negative number
        if (IsNeeded(boosterKinds[i])) candidates.insert(candidates.end(), weight, &boosterKinds[i]);
    }
    if (candidates.empty() || Engine::Random::Range(0, 100) < event.probNone) return nullptr;   // probNone is a percentage
    const BoosterKind* chosen = candidates[Engine::Random::Range(0, static_cast<int>(candidates.size()))];
    return chosen->IsIntroduced() ? chosen : &flashlight;   // players who don't know the booster yet get a flashlight instead
}

// Before a level, players can watch a video to get the booster in `offered`. Tells whether the button for that is visible now.
bool BoosterForVideo::IsShown() const {
    if (!levelHasVideos || !offered || !CanOffer(*offered)) return false;
    const bool isVideoLoaded = rewardedAd->GetAdLoadingState() == RewardedAdLaodingState::Loaded;
    if (!isVideoLoaded) return false;
    if (hasTutorialBegun) return true;   // the tutorial points at the button
    // Some events offer all boosters one after another, even if the player already has enough of them.
    const bool offersAllInOrder = !eventOrder.empty();
    return offersAllInOrder || NeedsBooster();
}

// Returns true if the player has so few boosters that they may watch a video to get the one in `offered`.
bool BoosterForVideo::NeedsBooster() const {
    if (IsOnlyForTutorial()) return false;   // the configuration can limit these videos to their tutorial
    for (const BoosterKind& kind : boosterKinds) {
        const bool hasUnusedBooster = GetPlayer().GetConsumables().*kind.hasBoosterFromVideo;
        if (hasUnusedBooster) return false;   // the player first has to use the booster that they got for an earlier video
    }
    const bool isEventRunning = GetSetting().GetCurrentConfig() != nullptr;
    if (isEventRunning) return true;   // players then get boosters for videos even if they have some
    return GetPlayer().GetConsumables().GetBoostAmount(offered->type) < 1;
}

// Called when a video has been loaded or is no longer available, and after a video.
void BoosterForVideo::Update() {
    ShowButton();
    if (isTutorialRequested && !hasTutorialBegun) StartFTUE();   // it may have been waiting for a video
}

// Shows the button if the player can watch a video now. Otherwise, hides it.
void BoosterForVideo::ShowButton() {
    const bool isShown = IsShown();
    button->GetObject().SetActive(isShown);
    if (isShown) {
        boosterIcon->SetSprite(boosters->GetSlot(*offered).GetBoosterIcon());
        // For analytics. There is no AdPlacement for popups before a level.
        rewardedAd->ReportButtonShown(AdPlacement::MainMenu, offered->video);
    }
}

// Before a level, players can watch a video to get a booster. Starts the tutorial about that, if the player hasn't seen it yet.
// Returns true if the tutorial has started.
bool BoosterForVideo::StartFTUE() {
    isTutorialRequested = true;
    constexpr const char* subType = "FreeHighlightBoost";   // the name is fixed, although the tutorial can offer any booster
    FTUEManager& tutorials = *FTUEManager::GetInstance();
    if (!canStartTutorial || !tutorials.IsDue<RewardedVideoFTUE>(subType)) return false;
    const bool isVideoLoaded = rewardedAd->GetAdLoadingState() == RewardedAdLaodingState::Loaded;
    if (!isVideoLoaded) return false;   // Update() sees isTutorialRequested, and tries again when a video has been loaded
    // Choose() may have offered nothing, because that is random during an event. But the tutorial needs a booster.
    const auto firstUsable = std::ranges::find_if(boosterKinds, [this](const BoosterKind& kind) { return CanOffer(kind); });
    if (firstUsable == std::end(boosterKinds)) return false;

    const auto prepareTutorial = [&](RewardedVideoFTUE& tutorial) {
        hasTutorialBegun = true;
        offered = &*firstUsable;
        ShowButton();   // the tutorial points at this button
        tutorial.clickTarget = button;
    };
    return tutorials.TryStartFTUE<RewardedVideoFTUE>(prepareTutorial, subType);
}

// --- Watching a video

// Starts the video. The first callback runs as soon as the player has earned the booster. The second one runs after the video.
void BoosterForVideo::OnClicked() {
    if (!offered || rewardedAd->IsLoadingAd()) return;
    rewardedAd->ReportButtonClick(AdPlacement::MainMenu, offered->video);
    rewardedAd->StartAd(
        offered->video,
        [kind = offered, level = levelNumber] {
            bool& hasBoosterFromVideo = GetPlayer().GetConsumables().*kind->hasBoosterFromVideo;   // each kind has its own variable
            hasBoosterFromVideo = true;
            GetSetting().AddWatched(level, kind->video);
        },
        [self = Hold(this)](bool isRewarded) {   // keeps this object valid, even if the popup is destroyed during the video
            if (isRewarded) self->OnWatched();
        });
}

// The player has watched a video before a level, and has got a booster for it. Selects the booster for this level.
void BoosterForVideo::OnWatched() {
    if (!IsActiveAndEnabled()) return;   // the popup was closed, and selects the booster when it opens again
    SelectBoostersFromVideos(/*isNew=*/true);
    // Some events offer all boosters one after another, so there may be another one now.
    const bool offersAllInOrder = !eventOrder.empty();
    if (offersAllInOrder) offered = Choose();
    Update();   // hides the button if the player can't watch another video
}

}  // namespace Corvex::Zuzivaz
