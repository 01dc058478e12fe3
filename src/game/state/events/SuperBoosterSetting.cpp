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

// Returns how many wins the player needs to get the super booster the next time. The configuration lists these numbers for the
// first activations. It can have a second list, which is used after that, and is repeated forever. ActivationIndex is the player's
// position in the current list. It increases when they lose the super booster.
int SuperBoosterSetting::GetWinsToActivate() const {
    const SuperBooster* event = GetCurrentConfig();
    if (!event || event->activationVsLevels.empty()) return 0;
    const std::size_t index = std::max(GetActivationIndex(), 0);
    const auto& repeatedWins = event->infiniteActivations;
    if (usesRepeatedList.GetValue() && !repeatedWins.empty()) return repeatedWins[index % repeatedWins.size()];
    return event->activationVsLevels[std::min(index, event->activationVsLevels.size() - 1)];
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

void SuperBoosterSetting::ResumeRun(const CorvexConfigurable& event) {
    EventSetting::ResumeRun(event);
    GetUserProgress().SetLastSuperBoosterType(GetCurrentBoosterType());
    if (GetBoosterActivated()) UpdateStorms(true);
}

void SuperBoosterSetting::SetBoosterActivated(bool activated) {
    UpdateStorms(activated);
    boosterActivated.SetValue(activated);
}

// The super booster can be a storm, which removes tiles from the board. In that case, the player gets some storms when the super
// booster is activated, and loses them when it ends. Does nothing for other super boosters.
void SuperBoosterSetting::UpdateStorms(bool activated) const {
    if (GetUserProgress().GetLastSuperBoosterType() != "Storm") return;
    UserDataBehaviour& player = GetPlayer();
    if (!activated) {
        if (player.GetConsumables().IsStormBoosterActive()) player.GetConsumables().RemoveStorm();
        return;
    }
    auto storm = GetConfiguration().GetBundleById(stormBundleId);
    Assert::IsTrue(storm.has_value(), "The configuration has no bundle for the storm");
    if (!storm) return;
    BundleContents::RandomizeGoods(*storm, player);
    // In analytics, super boosters belong to the group `SuperStarter`.
    player.GetConsumables().UpdateVirtualGoods(
        {ItemAction::Bonus, ItemReceivedReason::SuperBooster, ItemReceivedReasonGroup::SuperStarter}, &*storm);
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

// Counts a win towards the next super booster. While the player has a super booster, counts the wins with it instead.
void SuperBoosterSetting::IncreaseCurrentWins() {
    requireVisualUpdate = false;
    if (!IsActive()) return;
    if (GetBoosterActivated()) {
        winsAfterBoosterWasActivated.SetValue(winsAfterBoosterWasActivated.GetValue() + 1);
        return;
    }
    if (!HasActivationsLeft()) return;
    SetCurrentWins(GetCurrentWins() + 1);
    SetHasNewsForMap(true);   // the map shows the number of wins
    if (GetCurrentWins() < GetWinsToActivate()) return;
    SetBoosterActivated(true);
    requireVisualUpdate = true;   // the map shows the new super booster
    TrackEventBoosterActivated(true);
}

// Takes the super booster from the player, because they haven't won a level. The configuration lists how many wins they need to
// earn it the first time, the second time, and so on. Some events have another list for later, which repeats forever.
void SuperBoosterSetting::RemoveBooster() {
    if (!GetBoosterActivated()) return;
    SetBoosterActivated(false);
    showLosingProgress.SetValue(true);
    SetHasSeenActivation(false);
    SetActivationIndex(GetActivationIndex() + 1);
    const SuperBooster* event = GetCurrentConfig();
    const bool isUnlimited = usesRepeatedList.GetValue();
    const bool wasLastActivation = event && !isUnlimited && GetActivationIndex() >= std::ssize(event->activationVsLevels);
    if (wasLastActivation) ContinueAfterLastActivation(*event);
    SetCurrentWins(0);
    winsAfterBoosterWasActivated.SetValue(0);
    TrackEventBoosterActivated(false);   // reports the new ActivationIndex, which is 0 again if a second list has begun
}

// The configuration has a list with the number of wins that the player needs for each super booster. After the end of this list,
// some events use a second list, which is repeated forever. In other events, the player can't earn another super booster.
void SuperBoosterSetting::ContinueAfterLastActivation(const SuperBooster& event) {
    const bool hasSecondList = !event.infiniteActivations.empty();
    if (hasSecondList) {
        usesRepeatedList.SetValue(true);
        SetActivationIndex(0);   // starts with the first entry of the second list
    } else {
        isUsedUp.SetValue(true);
        requireVisualUpdate = true;   // makes the map end the event for this player
    }
}

void SuperBoosterSetting::HandleUnfinishedLevel() {
    if (GetBoosterActivated() && GetBoosterIsActiveInLevel()) RemoveBooster();
    SetBoosterIsActiveInLevel(false);
}

// Called when a level starts. Returns by how much the level should increase the player's chance to win, and saves that the super
// booster is used in this level. The bonus depends on the number of wins with the super booster, and on chance.
float SuperBoosterSetting::DrawDifficultyModifier() {
    if (!IsActive() || !GetBoosterActivated()) return 0;
    SetBoosterIsActiveInLevel(true);
    const auto& bonusSteps = GetCurrentConfig()->difficulty;   // by rising number of wins
    const int wins = winsAfterBoosterWasActivated.GetValue();
    if (bonusSteps.empty() || wins < bonusSteps.front().wins) return 0;
    const auto hasReached = [&](const SuperBooster::DifficultySettings& step) { return wins >= step.wins; };
    const auto lastReached = std::ranges::find_if(bonusSteps.rbegin(), bonusSteps.rend(), hasReached);
    const bool isLucky = Engine::Random::Range(0.f, 1.f) <= lastReached->chance;
    return isLucky ? lastReached->winrate : 0;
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
    requireVisualUpdate = false;   // the map has no change to show any more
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
