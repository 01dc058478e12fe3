#include "game/state/trees/CollectionSetting.h"

#include "engine/core/Random.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/GenericEnumerableExtensions.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/state/liveops/MicroEventsSetting.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

using Assertions::Assert;
using Extension::GenericEnumerableExtensions;

namespace {

constexpr int gateLimit = 3;
// At the first gate of the game, fixed lists determine the souvenirs until the player has won the level with the index
// `lastGuidedLevel`. After that, each win gives `copiesAfterGuide` souvenirs.
constexpr int lastGuidedLevel = 19;
constexpr int copiesAfterGuide = 4;

}  // namespace

CollectionSetting::CollectionSetting(WorldSetting& world) : world(world) {
    SetName("collection");
    AddSyncedSettings(collectables, gateClaimed, secondGateClaimed, nextWorldClaimed);
    AddSettings(gateListPos, fixedHitListPos, fixedHitList);
}

int CollectionSetting::GetTotalCollactableCount() const {
    int count = 0;
    for (auto& collectable : collectables) count += collectable.GetAmount();
    return count;
}

int CollectionSetting::GetClaimedCollectableCount() const {
    return static_cast<int>(std::ranges::count_if(collectables, &CollectableSetting::GetClaimed));
}

CollectableSetting* CollectionSetting::GetFirstUnclaimedCollectable(const City& city) {
    for (int gate = 0; gate < city.GetGateCount(); ++gate) {
        for (const int index : city.GetCollectableIndicesForGate(gate)) {
            if (!collectables[index].GetClaimed()) return &collectables[index];
        }
    }
    return nullptr;
}

int CollectionSetting::GetGateCollectables(const City& city, int index) {
    int count = 0;
    for (const int collectable : city.GetCollectableIndicesForGate(index)) {
        count += collectables[collectable].GetAmount();
    }
    return count;
}

void CollectionSetting::ClaimCollectable(int index, const City& city) {
    IncreaseCollectableAmount(index, city.GetRequiredAmountForCollectable(index), city);
}

void CollectionSetting::IncreaseCollectableAmount(int index, int amount, const City& city) {
    CollectableSetting& collectable = collectables[index];
    const int before = collectable.GetAmount();
    collectable.IncreaseAmount(amount, city.GetRequiredAmountForCollectable(index));
    MicroEventSetting::ProgressFor(MicroEvent::Goal::EarnSouvenirs, collectable.GetAmount() - before);
}

std::vector<int> CollectionSetting::GetCollectables(const City& city, int worldIndex, int levelIndex, int gateIndex,
                                                    const ProgressStruct& progress) {
    const bool isFirstGate = worldIndex == 0 && gateIndex == 0;
    const bool isGuided = isFirstGate && world.GetLevels()[lastGuidedLevel].GetMaxScore() <= 0;
    const int skipped = DataFramework::Get<GameConfigBehaviour>()->GetGameParameters().parisFirstGateSkippedSouvenirIndex;
    const auto getMissing = [&](int index) {
        if (collectables[index].GetClaimed() || (isGuided && index == skipped)) return 0;
        return city.GetRequiredAmountForCollectable(index) - collectables[index].GetAmount();
    };
    const std::vector<int>& acquirable = city.GetAcquirableCollectablesForLevel(levelIndex);
    std::vector<int> found;
    if (acquirable.empty()) return found;   // there are no souvenirs in this level

    if (isGuided && (progress.newLevelUnlocked || progress.closedGateReached)) {
        for (const int place : ProgressFixedHitList(city)) {
            if (place < std::ssize(acquirable) && getMissing(acquirable[place]) > 0) found.push_back(acquirable[place]);
        }
    } else {
        std::vector<int> needed;
        for (const int index : acquirable) needed.insert(needed.end(), std::max(0, getMissing(index)), index);
        int count = isFirstGate && !isGuided ? copiesAfterGuide : ProgressHitList(city, gateIndex);
        for (; count > 0 && !needed.empty(); --count) found.push_back(GenericEnumerableExtensions::TakeRandom(needed));
    }
    return GenericEnumerableExtensions::Shuffle(found);
}

int CollectionSetting::TakePosition(Setting<int>& position, int length) {
    length = std::max(1, length);
    const int taken = std::max(0, position.GetValue()) % length;
    position.SetValue((taken + 1) % length);
    return taken;
}

// Returns the number of souvenirs for a won level. If the configuration has no list for the gate, returns 1, so that the
// level's gifts still work.
int CollectionSetting::ProgressHitList(const City& city, int gateIndex) {
    if (gateIndex >= city.GetGateCount() || city.GetHitListForGate(gateIndex).empty()) return 1;
    const auto& hitList = city.GetHitListForGate(gateIndex);
    return hitList.at(TakePosition(gateListPos, static_cast<int>(hitList.size())));
}

const std::vector<int>& CollectionSetting::ProgressFixedHitList(const City& city) {
    const auto& lists = DataFramework::Get<GameConfigBehaviour>()->GetGameParameters().parisFirstGateFixedHitLists;
    const int count = static_cast<int>(lists.size());
    // Choose again if the list is missing from the current configuration.
    const bool isChosen = 0 <= fixedHitList.GetValue() && fixedHitList.GetValue() < count;
    if (!isChosen) fixedHitList.SetValue(Engine::Random::Range(0, count));
    const auto& hitList = lists.at(fixedHitList.GetValue()).array;
    const std::size_t length = std::min(hitList.size(), city.GetHitListForGate(0).size());
    return hitList.at(TakePosition(fixedHitListPos, static_cast<int>(length))).array;
}

bool CollectionSetting::GetGateClaimed(int index) const {
    Assert::IsTrue(index >= 0 && index < gateLimit, "index >= 0 && index <= 2");
    const auto* city = world.GetCity();
    const bool isOnlyGate = city && city->GetGateCount() == 1;   // the only gate also leads to the next city
    switch (index) {
        case 0: return isOnlyGate ? GetNextWorldClaimed() : GetFirstGateClaimed();
        case 1: return GetSecondGateClaimed();
        case 2: return GetNextWorldClaimed();
        default: return false;
    }
}

ProgressStruct CollectionSetting::SetGateClaimed(int index, bool silent) {
    Assert::IsFalse(GetGateClaimed(index));
    const auto* city = world.GetCity();
    const bool isOnlyGate = index == 0 && city && city->GetGateCount() == 1;
    if (index == 0) SetFirstGateClaimed(true);
    if (index == 1 || isOnlyGate) SetSecondGateClaimed(true);
    if (index == 2 || isOnlyGate) SetNextWorldClaimed(true);

    ProgressStruct progress{.hasGateProgress = true, .unlockedGateIndex = index};
    if (!silent) progress.ApplyLevelProgress(world.GetUserProgress().UnlockNextLevelOrWorld());
    return progress;
}

int CollectionSetting::GetCurrentGateIndex(const City& city) const {
    for (int gate = 0; gate < city.GetGateCount(); ++gate) {
        if (!GetGateClaimed(gate)) return gate;
    }
    return -1;
}

bool CollectionSetting::GateClaimable(const City& city, int index) {
    if (GetGateClaimed(index)) return false;
    return std::ranges::all_of(city.GetCollectableIndicesForGate(index),
                               [&](int each) { return collectables[each].GetClaimed(); });
}

}  // namespace Corvex
