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
constexpr int lastLevelBeforeFirstGate = 19;   // index in the first city
constexpr int souvenirsPerWinAtFirstGate = 4;

// Players collect souvenirs by winning levels. In the first levels of the game, the souvenirs aren't random: a list says which of
// them the player gets for each win. There are several lists, so that not all players get the same. Returns this player's list.
//
// `chosenIndex` is saved, so that each player keeps their list. It is -1 before a list is chosen.
const std::vector<IntArray>& GetSouvenirsPerWin(Setting<int>& chosenIndex) {
    const auto& lists = DataFramework::Get<GameConfigBehaviour>()->GetGameParameters().parisFirstGateFixedHitLists;
    const int listCount = static_cast<int>(lists.size());
    const bool isChosen = 0 <= chosenIndex.GetValue() && chosenIndex.GetValue() < listCount;
    if (!isChosen) chosenIndex.SetValue(Engine::Random::Range(0, listCount));
    return lists.at(chosenIndex.GetValue()).array;
}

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

// Returns the first souvenir that isn't complete yet, or null.
CollectableSetting* CollectionSetting::GetFirstUnclaimedCollectable(const City& city) {
    for (int gate = 0; gate < city.GetGateCount(); ++gate) {
        for (const int index : city.GetCollectableIndicesForGate(gate)) {
            if (!collectables[index].GetClaimed()) return &collectables[index];
        }
    }
    return nullptr;
}

// Returns how many souvenirs the player has for this gate. Each copy counts.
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

// Adds copies of a souvenir to the player's collection. This can also be the goal of a small task.
void CollectionSetting::IncreaseCollectableAmount(int index, int amount, const City& city) {
    CollectableSetting& collectable = collectables[index];
    const int amountBefore = collectable.GetAmount();
    collectable.IncreaseAmount(amount, city.GetRequiredAmountForCollectable(index));
    MicroEventSetting::ProgressFor(MicroEvent::Goal::EarnSouvenirs, collectable.GetAmount() - amountBefore);
}

// Chooses the souvenirs that the player gets for a won level, in random order. `progress` says what the win has unlocked. If it has
// unlocked something, this was the player's furthest level.
std::vector<int> CollectionSetting::ChooseSouvenirs(const City& city, int worldIndex, int levelIndex, int gateIndex,
                                                    const ProgressStruct& progress) {
    const std::vector<int>& levelSouvenirs = city.GetAcquirableCollectablesForLevel(levelIndex);
    if (levelSouvenirs.empty()) return {};   // this level gives no souvenirs
    const bool isFirstGate = worldIndex == 0 && gateIndex == 0;
    const bool isFurthestLevel = progress.newLevelUnlocked || progress.closedGateReached;
    std::vector<int> chosen = isFirstGate ? ChooseForFirstGate(city, levelSouvenirs, isFurthestLevel)
                                          : DrawSouvenirs(city, levelSouvenirs, TakeCountForNextWin(city, gateIndex));
    return GenericEnumerableExtensions::Shuffle(chosen);
}

// Players collect souvenirs by winning levels, and need all souvenirs of a gate to open it. Chooses the souvenirs for a win while
// the first gate of the game is closed. `levelSouvenirs` are those that this level can give.
//
// Players should see the closed gate once. So there is one souvenir that they only get after they have reached it.
std::vector<int> CollectionSetting::ChooseForFirstGate(const City& city, const std::vector<int>& levelSouvenirs,
                                                       bool isFurthestLevel) {
    const bool hasReachedGate = world.GetLevels()[lastLevelBeforeFirstGate].GetMaxScore() > 0;
    if (hasReachedGate) return DrawSouvenirs(city, levelSouvenirs, souvenirsPerWinAtFirstGate);
    if (isFurthestLevel) return TakeFixedSouvenirs(city, levelSouvenirs);   // without the souvenir that they only get at the gate
    // The player has repeated a level. They get random souvenirs, but not the one for reaching the gate.
    std::vector<int> allowedSouvenirs = levelSouvenirs;
    std::erase(allowedSouvenirs, GetSouvenirForReachingGate());
    const int count = TakeCountForNextWin(city, /*gateIndex=*/0);   // the configuration lists how many each win gives
    return DrawSouvenirs(city, allowedSouvenirs, count);
}

// Chooses up to `count` random souvenirs from those that the player still needs.
std::vector<int> CollectionSetting::DrawSouvenirs(const City& city, const std::vector<int>& levelSouvenirs, int count) {
    std::vector<int> candidates;   // contains a souvenir several times if the player needs several copies
    for (const int souvenir : levelSouvenirs) candidates.insert(candidates.end(), CountMissing(city, souvenir), souvenir);
    std::vector<int> drawn;
    for (; count > 0 && !candidates.empty(); --count) drawn.push_back(GenericEnumerableExtensions::TakeRandom(candidates));
    return drawn;
}

// Returns how many copies of a souvenir the player still needs.
int CollectionSetting::CountMissing(const City& city, int souvenir) {
    if (collectables[souvenir].GetClaimed()) return 0;
    return std::max(0, city.GetRequiredAmountForCollectable(souvenir) - collectables[souvenir].GetAmount());
}

// Returns a souvenir that players only get after they have reached the first gate of the game. Without it, the gate stays closed.
int CollectionSetting::GetSouvenirForReachingGate() {
    return DataFramework::Get<GameConfigBehaviour>()->GetGameParameters().parisFirstGateSkippedSouvenirIndex;
}

// Returns a position in a list of this length, and moves it to the next entry. After the last entry, it starts again.
int CollectionSetting::TakeNextPosition(Setting<int>& position, int length) {
    length = std::max(1, length);
    const int current = std::max(0, position.GetValue()) % length;
    position.SetValue((current + 1) % length);
    return current;
}

// Each gate has a "hit list", which says how many souvenirs the player gets for each win. Returns the number for this win, so the
// next call returns the next number. If the configuration has no list for the gate, returns 1, so that the level's gifts still
// work.
int CollectionSetting::TakeCountForNextWin(const City& city, int gateIndex) {
    if (gateIndex >= city.GetGateCount() || city.GetHitListForGate(gateIndex).empty()) return 1;
    const auto& hitList = city.GetHitListForGate(gateIndex);
    return hitList.at(TakeNextPosition(gateListPos, static_cast<int>(hitList.size())));
}

// Players collect souvenirs by winning levels, and need them to open gates. Before the first gate of the game, the souvenirs aren't
// random. A list says for each win which souvenirs of the level the player gets, for example the first and the third. Returns the
// souvenirs for the next win in the list.
std::vector<int> CollectionSetting::TakeFixedSouvenirs(const City& city, const std::vector<int>& levelSouvenirs) {
    const auto& wins = GetSouvenirsPerWin(fixedHitList);
    // After its last entry, the list starts again. The gate has another list, for random souvenirs, whose length limits this one.
    const std::size_t usedLength = std::min(wins.size(), city.GetHitListForGate(0).size());
    const int win = TakeNextPosition(fixedHitListPos, static_cast<int>(usedLength));

    std::vector<int> souvenirs;
    for (const int place : wins.at(win).array) {
        if (place >= std::ssize(levelSouvenirs)) continue;   // this level has fewer souvenirs
        const int souvenir = levelSouvenirs[place];
        const bool isOnlyForReachingGate = souvenir == GetSouvenirForReachingGate();
        if (isOnlyForReachingGate) continue;   // keeps the gate closed until the player has reached it
        if (CountMissing(city, souvenir) > 0) souvenirs.push_back(souvenir);
    }
    return souvenirs;
}

// Returns true if the player has opened this gate. A city has three gates, or only one. The last gate leads to the next city.
bool CollectionSetting::GetGateClaimed(int index) const {
    Assert::IsTrue(index >= 0 && index < gateLimit, "index >= 0 && index <= 2");
    const auto* city = world.GetCity();
    const bool isOnlyGate = city && city->GetGateCount() == 1;
    switch (index) {
        case 0: return isOnlyGate ? GetNextWorldClaimed() : GetFirstGateClaimed();
        case 1: return GetSecondGateClaimed();
        case 2: return GetNextWorldClaimed();
        default: return false;
    }
}

// Opens a gate, and unlocks the level or the city behind it. Returns these changes, so that the map can show them. If `gateOnly` is
// set, only the gate itself changes.
ProgressStruct CollectionSetting::SetGateClaimed(int index, bool gateOnly) {
    Assert::IsFalse(GetGateClaimed(index));
    const auto* city = world.GetCity();
    // Most cities have three gates, so the game saves three flags for each city. The last one also means that the player may go on
    // to the next city. If there is only one gate, it leads there, so opening it sets all flags.
    const bool isOnlyGate = index == 0 && city && city->GetGateCount() == 1;
    if (index == 0) SetFirstGateClaimed(true);
    if (index == 1 || isOnlyGate) SetSecondGateClaimed(true);
    if (index == 2 || isOnlyGate) SetNextWorldClaimed(true);

    ProgressStruct progress{.hasGateProgress = true, .unlockedGateIndex = index};
    if (!gateOnly) progress.ApplyLevelProgress(world.GetUserProgress().UnlockBehindGate());
    return progress;
}

// Returns the first closed gate, or -1 if the player has opened all gates of the city.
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
