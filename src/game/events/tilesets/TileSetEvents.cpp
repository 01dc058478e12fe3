#include "game/events/tilesets/TileSetEvents.h"

#include <algorithm>
#include <charconv>

#include "engine/core/Random.h"
#include "engine/scene/ComponentTypes.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/LevelFeatureRecords.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/events/DailyReset.h"
#include "game/foundation/extensions/GenericEnumerableExtensions.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/events/TileSetEventSetting.h"
#include "game/state/storage/CloudSync.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::Zuzivaz {

using namespace AnalyticsDataDispatching;
using Extension::GenericEnumerableExtensions;
using TileSet = ContentContainer::TileSet;
using TileSets = std::vector<const TileSet*>;

REGISTER_COMPONENT(TileSetEvents)

namespace {

constexpr int levelsPerDay = TileSetEventSetting::slots;
constexpr std::size_t minPoolSize = levelsPerDay + 1;
constexpr int levelsUntilHarder = 14;

// --- Available tile sets

bool IsAvailable(const TileSet& tileSet) {
    return tileSet.IsInsideDateRange() && (!tileSet.eventData || tileSet.eventData->obtainable) &&
           !GetPlayer().GetProgress().HasTileSet(tileSet.tileSetId);
}

// Each day, the game chooses random tile sets of which the player can win pieces. Returns true if this tile set must always be
// among those from which it chooses. This is the case for some seasonal tile sets, and if the player already has enough pieces,
// because the required number has been lowered.
bool AlwaysTakesPart(const TileSet& tileSet) {
    const bool isComplete = GetPlayer().GetProgress().GetTileSet(tileSet.tileSetId).GetCount() >= tileSet.GetGoal();
    const auto& season = tileSet.eventData ? tileSet.eventData->timedEventData : std::nullopt;
    return (season && season->isEnforced) || (tileSet.GetGoal() > 0 && isComplete);
}

// Each day, the game chooses three tile sets of which the player can win pieces. Returns the tile sets between which it chooses at
// random. Some of them always take part. If these are too few, random others are added.
TileSets GetPool(const TileSets& released) {
    TileSets pool, others;
    for (const TileSet* tileSet : released) {
        if (!IsAvailable(*tileSet)) continue;
        const bool canTakePart = tileSet->GetGoal() > 0;   // how many pieces players need; 0 if there are none to win
        if (AlwaysTakesPart(*tileSet)) {
            pool.push_back(tileSet);
        } else if (canTakePart) {
            others.push_back(tileSet);
        }
    }
    for (const TileSet* tileSet : GenericEnumerableExtensions::ToShuffledList(others)) {
        if (pool.size() >= minPoolSize) break;
        pool.push_back(tileSet);
    }
    return pool;
}

// --- Random choices

double GetWeight(const TileSet& tileSet) { return tileSet.eventData ? std::max(tileSet.eventData->weight, 0) : 0; }

// Chooses a random tile set from the pool, which mustn't be empty. Tile sets with a higher weight in the configuration are chosen
// more often.
const TileSet* ChooseRandomly(const TileSets& pool) {
    double weightOfAll = 0;
    for (const TileSet* tileSet : pool) weightOfAll += GetWeight(*tileSet);
    // Each tile set gets its chance, one after another, until one is chosen. This may take several rounds.
    while (true) {
        for (const TileSet* tileSet : pool) {
            // Without the first "+ 1", tile sets with the weight 0 would never be chosen. The second one makes sure that the chance
            // isn't more than 100 %.
            const double chance = (GetWeight(*tileSet) + 1) / (weightOfAll + 1);
            if (Engine::Random::Value() < chance) return tileSet;
        }
    }
}

// Returns how easy the levels for tile sets should be. They start easy and become harder.
float GetWinChance(int levelsPlayed) {
    if (levelsPlayed == 0) return 1;
    return levelsPlayed <= levelsUntilHarder ? 0.6f : 0.2f;
}

}  // namespace

bool TileSetEvents::HasTileSetsToWin() { return !GetPool(GetConfiguration().GetTileSets(/*releasedContentOnly=*/true)).empty(); }

// Each day, the player can win pieces of new tile sets in three extra levels. (A tile set is a collection of pictures for the
// tiles.) This function chooses a random tile set for each of these levels, and how hard the levels are. All three levels can have
// the same tile set.
TileSetEvents::TileSetEventsData TileSetEvents::DrawTileSets() {
    TileSetEventsData draw;
    const TileSets released = GetConfiguration().GetTileSets(/*releasedContentOnly=*/true);
    const TileSets pool = GetPool(released);   // empty if the player has nothing left to win
    for (int i = 0; i < levelsPerDay && !pool.empty(); ++i) draw.events.push_back(ChooseRandomly(pool));
    GenericEnumerableExtensions::Shuffle(draw.events);   // not really necessary, because the order is already random

    const int levelsPlayed = GetPlayer().GetProgress().GetTileSetEvent().GetLevelsPlayed();
    draw.winChance = GetWinChance(levelsPlayed);
    // New players get no hard level. For all others, one of the three levels is hard. `hardLevelWinChance` always has its default.
    const bool isExperienced = levelsPlayed > levelsUntilHarder;
    if (isExperienced) draw.hardLevelIndex = Engine::Random::Range(0, levelsPerDay);
    // Some tile sets are seasonal. When their season is over, the player loses the pieces that they have won.
    for (const TileSet* tileSet : released) {
        if (!tileSet->IsInsideDateRange()) draw.expiredEventIds.push_back(tileSet->tileSetId);
    }
    return draw;
}

// --- Daily draw

bool TileSetEvents::IsMinTileSetsEventLevelReached() {
    return GetPlayer().GetProgress().GetCurrentLevelIndex() >= GetConfiguration().ui.tileSetEvent.minLevel;
}

// Starts the daily draw of tile sets, and checks it again whenever the player's progress or the configuration changes.
Engine::Routine TileSetEvents::BeginWhenPlayerIsLoaded() {
    co_await Engine::Until{[] { return GetPlayer().IsInitialized(); }};
    GetPlayer().GetProgress().MaxLevelChanged().Add(this, &TileSetEvents::OnMaxLevelChanged);
    GetPlayer().GetCloudSync().serverProgressApplied.Add(this, &TileSetEvents::StartIfUnlocked);
    co_await Engine::NextFrame{};   // analytics starts after the player was loaded, and would miss a new draw
    StartIfUnlocked();
}

void TileSetEvents::OnMaxLevelChanged(Setting<>&) {
    if (!hasStarted) StartIfUnlocked();
}

// Each day, the player can win pieces of tile sets in three extra levels. This begins when they have reached a certain level of the
// game. Called at the start of the game, and when the player's progress changes.
void TileSetEvents::StartIfUnlocked() {
    UserProgress& progress = GetPlayer().GetProgress();
    if (!IsMinTileSetsEventLevelReached()) {
        progress.SetTileSetEventsSecondsLeft(0);   // when the player reaches that level, the first day begins at once
        return;
    }
    if (!hasStarted) progress.GetTileSets().changed.Add(this, &TileSetEvents::ReportNewTileSets);
    hasStarted = true;
    lastOwnedTileSets = progress.GetOwnedTileSets();   // ReportNewTileSets() reports those that are added later
    const bool isDayOver = progress.GetTileSetEventsSecondsLeft() <= 0;
    // Players who win all three levels get a gift. New levels wait until they have claimed it. StartNewDay() checks this again.
    const bool areNewLevelsWaiting = progress.GetTileSetEvent().GetCanBeUpdated();
    if (isDayOver || areNewLevelsWaiting) return StartNewDay();
    tileSetEventsReady = true;
    tileSetEventsUpdated();
}

void TileSetEvents::OnUpdate() {
    if (tileSetEventsReady && GetPlayer().GetProgress().GetTileSetEventsSecondsLeft() <= 0) StartNewDay();
}

void TileSetEvents::StartNewDay() {
    if (!IsMinTileSetsEventLevelReached()) return;
    GetPlayer().GetProgress().SetTileSetEventsSecondsLeft(GetSecondsToReset());
    TryReplaceLevels();
}

// Each day, the player can win pieces of tile sets in three extra levels. Replaces these levels by new ones, for example because a
// new day has begun.
void TileSetEvents::TryReplaceLevels() {
    TileSetEventSetting& event = GetPlayer().GetProgress().GetTileSetEvent();
    if (event.IsInLevel()) return;   // the player is playing one of the old levels, and keeps them for another day
    if (event.IsGiftClaimable()) {
        // The player has won all three levels, but hasn't claimed the gift for that. When they do, the game sees this flag, and
        // calls this function again.
        event.SetCanBeUpdated(true);
        GetPlayer().SyncWithServer();
        return;
    }
    ReplaceLevels(DrawTileSets());
}

// The player collects stones to get a tile set. If they haven't got it, and its season is over, they lose these stones.
void TileSetEvents::RemoveStones(const std::vector<int>& expiredTileSets) {
    for (const int id : expiredTileSets) {
        TileSetSetting& expired = GetPlayer().GetProgress().GetTileSet(id);
        if (!expired.GetOwned()) expired.ResetEvent();
    }
}

// Saves which tile sets were drawn, and how hard their levels are. The player hasn't played these levels yet.
void TileSetEvents::SaveDraw(const TileSetEventsData& draw) {
    TileSetEventSetting& event = GetPlayer().GetProgress().GetTileSetEvent();
    event.SetWinChance(draw.winChance);
    event.SetHardLevelWinChance(draw.hardLevelWinChance);
    event.SetHardLevelIndex(draw.hardLevelIndex);
    for (int slot = 0; slot < levelsPerDay; ++slot) {
        const TileSet& tileSet = *draw.events[slot];
        event.SetTileSetId(slot, tileSet.tileSetId);
        event.SetTileSetWon(slot, false);
        // Only has an effect on the tile set with the ID 0. All players own it, even if this wasn't saved yet.
        GetPlayer().GetProgress().GetTileSet(tileSet.tileSetId).UpdateData(tileSet);
    }
    event.SetGiftClaimed(false);
    event.SetLevelsPlayedInSession(0);   // how many of these three levels the player has played
}

// Each day, the player can win pieces of tile sets in three extra levels. Tells analytics which tile sets the game has chosen at
// random for today's levels, and how hard these levels are. One of them can be harder than the others.
void TileSetEvents::ReportDraw(const TileSetEventsData& draw) {
    AnalyticsTileSetEventData record;
    record.SetFirstTileSetId(draw.events[0]->tileSetId).SetSecondTileSetId(draw.events[1]->tileSetId);
    record.SetThirdTileSetId(draw.events[2]->tileSetId).SetHardLevelIndex(draw.hardLevelIndex);
    record.SetWinProbability(draw.winChance).SetHardLevelWinProbability(draw.hardLevelWinChance);
    DataFramework::Get<AnalyticsDataDispatcher>()->FireTileSetEventStarted(record);
}

// Each day, the player can win pieces of tile sets in three extra levels. Replaces these levels by new ones. `newLevels` contains a
// tile set for each of them. If the player has no tile set left to win, it is empty, and there are no such levels.
void TileSetEvents::ReplaceLevels(const TileSetEventsData& newLevels) {
    TileSetEventSetting& event = GetPlayer().GetProgress().GetTileSetEvent();
    hasReplacedLevels = true;
    event.SetCanBeUpdated(false);   // this flag means that new levels are waiting, which is over now
    event.SetCachedLevelWorldLevelIndex({});   // when the player starts a level, the game chooses a new board for it
    for (int slot = 0; slot < levelsPerDay; ++slot) event.ResetTileSetId(slot);
    if (!newLevels.events.empty()) {
        RemoveStones(newLevels.expiredEventIds);
        SaveDraw(newLevels);
        GetPlayer().GetSettings().ResetTilesetLevel();   // the game doesn't use this value at the moment
        ReportDraw(newLevels);
    }
    tileSetEventsReady = true;
    tileSetEventsUpdated();
    GetPlayer().SyncWithServer();
}

// Called when one of the player's tile sets changes, for example because they have won a piece of it. Tells analytics if the player
// has got a complete tile set since the last call.
void TileSetEvents::ReportNewTileSets(Setting<>&) {
    const std::vector<std::string> ownedBefore = lastOwnedTileSets;
    lastOwnedTileSets = GetPlayer().GetProgress().GetOwnedTileSets();
    for (const std::string& id : lastOwnedTileSets) {
        const bool isNew = std::ranges::find(ownedBefore, id) == ownedBefore.end();
        int number = 0;   // analytics expects the ID as a number
        const bool isNumber = std::from_chars(id.data(), id.data() + id.size(), number).ec == std::errc();
        if (!isNew || !isNumber) continue;   // the ID can only be something else if the saved data is damaged
        DataFramework::Get<AnalyticsDataDispatcher>()->FireTileSetClaimed(AnalyticsTileSetData().SetId(number));
    }
}

}  // namespace Corvex::Zuzivaz
