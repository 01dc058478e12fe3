#include "game/state/events/SuperBoosterSetting.h"

#include <algorithm>
#include <cctype>

#include "engine/core/Random.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/logging/Assert.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/BundleContents.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

using namespace AnalyticsDataDispatching;
using Assertions::Assert;

namespace {

constexpr const char* stormBundleId = "StormBooster";

bool AreSameName(std::string_view a, std::string_view b) {
    return std::ranges::equal(a, b, {}, [](unsigned char c) { return std::tolower(c); },
                              [](unsigned char c) { return std::tolower(c); });
}

}  // namespace

SuperBoosterSetting::SuperBoosterSetting(UserProgress& progress)
    : EventSettingOf(progress, "SuperBoosterEvent") {
    AddSyncedSettings(currentWins, activationIndex, winsAfterBoosterWasActivated, lastSeenWins, lastSeenActivationIndex,
                      currentBoosterType, hasSeenIntro, hasSeenActivation, isEventCompleted, boosterActivated,
                      showMenuProgress, usesRepeatedList, isUsedUp, showLosingProgress, endPopupPending, boosterIsActiveInLevel);
}

// Returns false if the configuration doesn't say how many wins the player needs to get a super booster.
bool SuperBoosterSetting::IsActive() const {
    const SuperBooster* event = IsConfigurableActive() && !IsEventCompleted() ? GetCurrentConfig() : nullptr;
    return event && !event->activationVsLevels.empty() &&
           GetUserProgress().GetCurrentLevelIndex() >= event->minLevel - 1;
}

// Returns how many levels the player has to win to get the next super booster. The configuration has a list of these numbers: for
// the first super booster, for the second one, and so on. Some events have another list. It is used after the first one, and
// repeats forever.
int SuperBoosterSetting::GetWinsToActivate() const {
    const SuperBooster* event = GetCurrentConfig();
    if (!event || event->activationVsLevels.empty()) return 0;
    const auto &firstList = event->activationVsLevels, &repeatedList = event->infiniteActivations;
    const std::size_t index = std::max(GetActivationIndex(), 0);   // the player's place in the current list
    const bool isFirstListOver = usesRepeatedList.GetValue() && !repeatedList.empty();
    if (isFirstListOver) return repeatedList[index % repeatedList.size()];
    return firstList[std::min(index, firstList.size() - 1)];
}

bool SuperBoosterSetting::IsActivatedForBooster(std::string_view name) const {
    return IsActive() && GetBoosterActivated() && AreSameName(GetCurrentConfig()->boosterType, name);
}

std::string SuperBoosterSetting::GetSuperBoosterName() const {
    const SuperBooster* event = GetCurrentConfig();
    return "Super" + (event ? event->boosterType : GetCurrentBoosterType());
}

// Starts a new event, in which the player has to win some levels to get a super booster.
void SuperBoosterSetting::Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) {
    const std::string& boosterType = GetOwn(event).boosterType;
    for (auto* number :
         {&currentWins, &activationIndex, &winsAfterBoosterWasActivated, &lastSeenWins, &lastSeenActivationIndex}) {
        number->Reset();
    }
    for (auto* flag : {&boosterActivated, &usesRepeatedList, &isUsedUp, &hasSeenIntro, &hasSeenActivation, &isEventCompleted,
                       &showLosingProgress}) {
        flag->Reset();
    }
    SetEndPopupPending(true);   // when this event ends, a popup has to announce that
    SetCurrentBoosterType(boosterType);
    GetUserProgress().SetLastSuperBoosterType(boosterType);
    EventSetting::Activate(event, placement, reason);
}

void SuperBoosterSetting::Deactivate(const CorvexConfigurable& event, Placements placement, const std::string& reason) {
    if (GetBoosterActivated()) UpdateStorms(false);
    EventSetting::Deactivate(event, placement, reason);
}

void SuperBoosterSetting::SetBoosterActivated(bool activated) {
    UpdateStorms(activated);
    boosterActivated.SetValue(activated);
}

// Called when the player earns or loses a super booster. In some events, this is a storm, which removes tiles from the board.
// Storms are saved with the player's other goods. So this function adds them there, or removes them.
void SuperBoosterSetting::UpdateStorms(bool activated) const {
    const bool isStorm = GetUserProgress().GetLastSuperBoosterType() == "Storm";
    if (!isStorm) return;
    UserDataBehaviour& player = GetPlayer();
    UserConsumables& goods = player.GetConsumables();
    if (!activated) {
        if (goods.IsStormBoosterActive()) goods.RemoveStorm();
        return;
    }
    auto storm = GetConfiguration().GetBundleById(stormBundleId);
    Assert::IsTrue(storm.has_value(), "The configuration has no bundle for the storm");
    if (!storm) return;
    BundleContents::RandomizeGoods(*storm, player);   // some bundles also contain random goods
    goods.UpdateVirtualGoods({ItemAction::Bonus, ItemReceivedReason::SuperBooster, ItemReceivedReasonGroup::SuperStarter}, &*storm);
}

// --- Levels

// A won level counts towards the next super booster. If the player has one, they lose it with the first level that they don't win.
void SuperBoosterSetting::HandleLevelQuit(LeaveLevelType leaveType, const Zuzivaz::LevelContext&, const Zuzivaz::LevelData&) {
    SetBoosterIsActiveInLevel(false);
    if (leaveType == LeaveLevelType::Win) {
        IncreaseCurrentWins();
    } else {
        RemoveBooster();
    }
}

// Called while the event is running. Returns true if the player can still earn a super booster. The configuration has a list with
// one entry for each time.
bool SuperBoosterSetting::HasActivationsLeft() const {
    const bool isUnlimited = usesRepeatedList.GetValue();
    // When the player has lost the last super booster, the map ends the event for them. But if they win more levels before they see
    // the map, they can earn one more.
    const auto maxActivations = std::ssize(GetCurrentConfig()->activationVsLevels) + 1;
    return isUnlimited || GetActivationIndex() < maxActivations;
}

// Called when the player has won a level. In this event, they earn a super booster by winning several levels. They keep it until
// they lose a level, and each win with it can make the next levels easier. So these wins are counted separately.
void SuperBoosterSetting::IncreaseCurrentWins() {
    requireVisualUpdate = false;   // becomes true below if the map has news: the player has earned a super booster with this win
    if (!IsActive()) return;
    if (GetBoosterActivated()) {
        winsAfterBoosterWasActivated.SetValue(winsAfterBoosterWasActivated.GetValue() + 1);
        return;
    }
    if (!HasActivationsLeft()) return;   // the player has had the super booster as often as the event allows
    SetCurrentWins(GetCurrentWins() + 1);
    SetHasNewsForMap(true);   // a button on the map shows how many wins are missing
    const bool hasEarnedBooster = GetCurrentWins() >= GetWinsToActivate();
    if (!hasEarnedBooster) return;
    SetBoosterActivated(true);
    requireVisualUpdate = true;
    TrackEventBoosterActivated(true);
}

// Called when the player hasn't won a level. If they have a super booster, they lose it, and have to win several levels to earn it
// again.
void SuperBoosterSetting::RemoveBooster() {
    if (!GetBoosterActivated()) return;
    SetBoosterActivated(false);
    showLosingProgress.SetValue(true);   // the screen after a lost level shows what the player has lost
    SetHasSeenActivation(false);   // a popup has to show the next super booster
    // The configuration has a list of how many wins the player needs: for the first super booster, for the second one, and so on.
    SetActivationIndex(GetActivationIndex() + 1);   // the player's place in this list
    const SuperBooster* event = GetCurrentConfig();
    const bool isInRepeatedList = usesRepeatedList.GetValue();   // some events have another list, which never ends
    const bool isListOver = event && !isInRepeatedList && GetActivationIndex() >= std::ssize(event->activationVsLevels);
    if (isListOver) ContinueAfterLastActivation(*event);
    SetCurrentWins(0);
    winsAfterBoosterWasActivated.SetValue(0);
    TrackEventBoosterActivated(false);
}

// In this event, the player earns a super booster several times. The configuration has a list of how many wins they need each time.
// Called at the end of this list. Some events then use another list, which repeats forever. In all others, the player can't earn
// the super booster again.
void SuperBoosterSetting::ContinueAfterLastActivation(const SuperBooster& event) {
    const bool hasRepeatedList = !event.infiniteActivations.empty();
    if (hasRepeatedList) {
        usesRepeatedList.SetValue(true);
        SetActivationIndex(0);   // the player's place in the new list
    } else {
        isUsedUp.SetValue(true);   // the map then tells the player that the event is over for them
        requireVisualUpdate = true;
    }
}

void SuperBoosterSetting::HandleUnfinishedLevel() {
    if (GetBoosterActivated() && GetBoosterIsActiveInLevel()) RemoveBooster();
    SetBoosterIsActiveInLevel(false);
}

// Called when a level starts. While the player has a super booster, the game makes some levels easier. How often, and how much,
// depends on how many levels they have already won with it. Returns by how much this level increases the player's chance to win.
float SuperBoosterSetting::DrawDifficultyModifier() {
    if (!IsActive() || !GetBoosterActivated()) return 0;
    SetBoosterIsActiveInLevel(true);   // if the game is closed during the level, the player loses the super booster
    const auto& bonuses = GetCurrentConfig()->difficulty;   // sorted by the number of wins that they require
    const int wins = winsAfterBoosterWasActivated.GetValue();
    if (bonuses.empty() || wins < bonuses.front().wins) return 0;
    SuperBooster::DifficultySettings reachedBonus;
    for (const auto& bonus : bonuses) {
        if (wins >= bonus.wins) reachedBonus = bonus;
    }
    const bool isLevelEasier = Engine::Random::Range(0.f, 1.f) <= reachedBonus.chance;
    return isLevelEasier ? reachedBonus.winrate : 0;
}

// --- End of the event

void SuperBoosterSetting::RequestEndPopupIfOver() {
    if (!TryValidate()) SetEndPopupPending(true);
}

// Ends the event for this player, because they can't earn the super booster again.
void SuperBoosterSetting::EndForPlayer() {
    isEventCompleted.SetValue(true);
    SetEndPopupPending(false);
    SetBoosterActivated(false);
    requireVisualUpdate = false;
}

// Called when the player has seen their progress. Marks it as seen.
void SuperBoosterSetting::MarkProgressAsSeen() {
    lastSeenWins.SetValue(GetCurrentWins());
    lastSeenActivationIndex.SetValue(GetActivationIndex());
}

// Reports to analytics that the player has got a super booster, or lost it.
void SuperBoosterSetting::TrackEventBoosterActivated(bool activated) {
    const SuperBooster* event = GetCurrentConfig();
    if (!event) return;
    AdditionalData entries;
    entries["eventProgression.superBooster.Activated"] = AnalyticsDataEntry<bool>{activated};
    const int earlierActivations = GetActivationIndex();   // an active super booster only counts when the player has lost it
    entries["eventProgression.superBooster.TimesActivated"] = AnalyticsDataEntry<int>{earlierActivations};
    entries["eventProgression.superBooster.BoosterType"] = AnalyticsDataEntry<std::string>{event->boosterType};
    ReportProgress(*event, /*placement=*/{}, "SuperBooster", entries);
}

}  // namespace Corvex
