#include <algorithm>

#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/JsonExtension.h"
#include "game/state/trees/UserProgress.h"
#include "game/words/UsualCity.h"

namespace Corvex {

using City = ContentContainer::City;

namespace {

// What a level gets that must have been won.
constexpr int repairedScore = 1000, repairedStars = 3, repairedWins = 1;

// A place beyond all lists would keep the map closed.
bool IsPossible(WorldLevelIndex place) {
    const bool isInCity =
        0 <= place.worldIndex && place.worldIndex < UsualCity::mostCities && place.levelIndex < UsualCity::mostLevels;
    return place.levelIndex >= 0 && (isInCity || place.worldIndex == WorldLevelIndex::endOfContentWorld);
}

}  // namespace

ProgressRepairData UserProgress::Repair() {
    ProgressRepairData data;
    data.progressBefore = TakeSnapshot();

    RepairPlace(data);

    std::vector<int> worldsRepaired;
    for (const City* city : GetConfiguration().GetCities(true)) {
        // For a while: its gates are others then.
        const bool isBehindItsEnd = (city->cityId == GetMaxWorld() && !GetMaxCity()) ||
                                    (city->cityId == GetOwnPlace().worldIndex && IsElsewhere());
        if (city->cityId > GetMaxWorld() || isBehindItsEnd) continue;
        const int countBefore = data.CountRepairs();
        RepairGates(*city, data);
        RepairLevels(*city, data);
        if (data.CountRepairs() > countBefore) worldsRepaired.push_back(city->cityId);
    }

    data.progressAfter = TakeSnapshot();
    data.worldsRepaired = Extension::JsonExtension::ToJson(worldsRepaired);
    return data;
}

void UserProgress::SetOwnPlace(WorldLevelIndex place) {
    ownWorld.SetValue(place.worldIndex);
    ownLevel.SetValue(place.levelIndex);
}

// What counted as won on the way to where he was meanwhile is no longer so.
void UserProgress::GoBack() {
    const WorldLevelIndex place = GetOwnPlace(), engaged = std::min(GetMaxEngaged(), place);
    for (WorldSetting& world : worlds) {
        if (world.GetWorldId() <= place.worldIndex) continue;
        for (LevelSetting& level : world.GetLevels()) level.Reset();
        world.GetCollection().Reset();
    }
    SetMaxWorld(place.worldIndex);
    SetMaxLevel(place.levelIndex);
    maxEngagedWorld.SetValue(engaged.worldIndex);
    maxEngagedIndex.SetValue(engaged.levelIndex);
    SetOwnPlace({});
}

void UserProgress::RepairPlace(ProgressRepairData& data) {
    if (!IsPossible(GetOwnPlace())) SetOwnPlace({});
    if (!IsPossible(GetMaxEngaged())) {   // its number alone tells how far he has been
        maxEngagedWorld.Reset();
        maxEngagedIndex.Reset();
    }

    const City* own = IsElsewhere() ? GetConfiguration().GetCity(GetOwnPlace().worldIndex) : nullptr;
    if (own && GetOwnPlace().levelIndex < own->levelCount) {
        GoBack();
        data.maxProgressRepaired = true;
    }

    WorldLevelIndex place = GetMax();
    if (!IsPossible(place) || std::max(place, WorldLevelIndex()) < GetMaxEngaged()) place = GetMaxEngaged();

    // A trial may have ended his city before that level: he goes on as far behind its end, if there is another one.
    const City* city = GetConfiguration().GetCity(place.worldIndex);
    const bool isBeyond = city && city->levelCount > 0 && place.levelIndex >= city->levelCount &&
                          GetConfiguration().GetNextCity(place.worldIndex);
    if (isBeyond) {
        if (!IsElsewhere()) SetOwnPlace(place);
        place = GetConfiguration().GetWorldLevelIndex(city->startLevelIndex + place.levelIndex);
    }

    if (place == GetMax()) return;
    SetMaxWorld(place.worldIndex);
    SetMaxLevel(place.levelIndex);
    data.maxProgressRepaired = true;
}

void UserProgress::RepairGates(const City& city, ProgressRepairData& data) {
    CollectionSetting& collection = GetWorld(city.cityId).GetCollection();
    int levelBehindLastGate = 0;
    for (int gate = 0; gate < city.GetGateCount(); ++gate) {
        const int gateLevel = city.GetLevelIndexForGate(gate);
        if (WorldLevelIndex{city.cityId, gateLevel} < GetMax()) {
            if (!collection.GetGateClaimed(gate)) {
                collection.SetGateClaimed(gate, true);
                ++data.gatesRepaired;
            }
            for (const int index : city.GetCollectablesIndicesForGateNonCache(gate)) {
                if (collection.GetCollectables()[index].GetClaimed()) continue;
                collection.ClaimCollectable(index, city);
                ++data.collectablesRepaired;
            }
        } else if (!collection.GetGateClaimed(gate) && collection.GetGateCollectables(city, gate) == 0) {
            // The levels won on the way to this gate have given nothing yet.
            for (int level = levelBehindLastGate; level < std::min(GetMaxLevel(), gateLevel); ++level) {
                for (const int index :
                     collection.GetCollectables(city, city.cityId, level, gate, {.newLevelUnlocked = true})) {
                    collection.IncreaseCollectableAmount(index, 1, city);
                }
            }
        }
        levelBehindLastGate = gateLevel;
    }
}

void UserProgress::RepairLevels(const City& city, ProgressRepairData& data) {
    for (int index = 0; index < city.levelCount; ++index) {
        LevelSetting& level = GetWorld(city.cityId).GetLevels()[index];
        const auto place = WorldLevelIndex{city.cityId, index} <=> GetMax();
        if (place < 0) {
            if (level.GetMaxScore() < 1) level.SetMaxScore(repairedScore), ++data.maxScoresRepaired;
            if (level.GetStarCount() < 1) level.SetStarCount(repairedStars), ++data.starCountsRepaired;
            if (level.GetWinCount() < 1) level.SetWinCount(repairedWins), ++data.winCountsRepaired;
        } else if (place > 0 && level.IsModified()) {
            level.Reset();
            ++data.levelAfterMaxProgressRepaired;
        }
    }
}

std::optional<ProgressRepairData::ProgressSnapshopt> UserProgress::TakeSnapshot() {
    try {
        WorldSetting& world = GetCurrentWorld();
        const bool isAtEnd = &world == &eocWorld;
        return {{
            .maxEngangedLevel = GetMaxEngagedLevel(),
            .goldenStars = GetStarCount(),
            .souvenirs = GetCollectablesCount(),
            .currentWorld = world.GetWorldId(),
            .currentLevel = isAtEnd ? eocWorld.GetEOCLevelIndex().GetValue() : world.GetCurrentLevel().GetIndex(),
        }};
    } catch (...) {
        Engine::Log::WriteException(std::current_exception(), "while looking at the player's progress");
        return {};
    }
}

}  // namespace Corvex
