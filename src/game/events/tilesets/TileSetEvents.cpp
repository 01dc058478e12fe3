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
#include "game/foundation/extensions/LocalNow.h"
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

// Returns true for tile sets that take part in every draw. These are seasonal tile sets for which the configuration demands it, and
// tile sets for which the player already has enough stones because the goal has been lowered.
bool AlwaysTakesPart(const TileSet& tileSet) {
    const bool isComplete = GetPlayer().GetProgress().GetTileSet(tileSet.tileSetId).GetCount() >= tileSet.GetGoal();
    const auto& season = tileSet.eventData ? tileSet.eventData->timedEventData : std::nullopt;
    return (season && season->isEnforced) || (tileSet.GetGoal() > 0 && isComplete);
}

// Returns true from 60 days after the tile set's season until 60 days before the next one. The player then
// loses the stones that they have collected for the tile set. Because of the 60 days, nobody loses stones if
// the device's date is slightly wrong, or if a season is moved by a few days.
bool IsLongOver(const TileSet& tileSet) {
    if (!tileSet.IsSeasonal()) return false;
    constexpr std::chrono::days year(365), margin(60);
    const auto& season = *tileSet.eventData->timedEventData;
    auto sinceStart = Extension::GetLocalNow() - *season.GetStartDate();
    if (sinceStart < std::chrono::days(0)) sinceStart += year;   // this year's start is still to come, so count from last year's
    return sinceStart >= std::chrono::days(season.daysDuration) + margin && sinceStart < year - margin;
}

// Returns the tile sets that can be drawn today: all that take part in every draw. If there are fewer than `minPoolSize`, adds
// random ones. A tile set's goal is the number of stones that the player has to collect for it. Without a goal, it can't be
// collected.
TileSets GetPool(const TileSets& released) {
    TileSets pool, others;
    for (const TileSet* tileSet : released) {
        if (!IsAvailable(*tileSet)) continue;
        if (AlwaysTakesPart(*tileSet)) {
            pool.push_back(tileSet);
        } else if (tileSet->GetGoal() > 0) {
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

// Returns a random tile set from the pool, which mustn't be empty. Tries one after another until one is drawn, so those at the
// start of the pool are preferred. The configured weight determines the chance. Adding 1 gives tile sets with the weight 0 a
// chance, too.
const TileSet* Draw(const TileSets& pool) {
    double sum = 0;
    for (const TileSet* tileSet : pool) sum += GetWeight(*tileSet);
    while (true) {
        for (const TileSet* tileSet : pool) {
            const bool isDrawn = Engine::Random::Value() * (sum + 1) < GetWeight(*tileSet) + 1;
            if (isDrawn) return tileSet;
        }
    }
}

// Returns how easy the levels for tile sets should be. They start easy and become harder.
float GetWinChance(int levelsPlayed) {
    if (levelsPlayed == 0) return 1;
    return levelsPlayed <= levelsUntilHarder ? 0.6f : 0.2f;
}

}  // namespace

// Chooses the tile sets for which the player can collect stones (pieces of a tile set) today, and how hard their three levels are.
// The same tile set can be drawn several times.
TileSetEvents::TileSetEventsData TileSetEvents::DrawTileSets() {
    TileSetEventsData draw;
    const TileSets released = GetConfiguration().GetTileSets(/*releasedContentOnly=*/true);
    const TileSets pool = GetPool(released);
    for (int i = 0; i < levelsPerDay && !pool.empty(); ++i) draw.events.push_back(Draw(pool));
    GenericEnumerableExtensions::Shuffle(draw.events);   // doesn't change the chances

    const int levelsPlayed = GetPlayer().GetProgress().GetTileSetEvent().GetLevelsPlayed();
    draw.winChance = GetWinChance(levelsPlayed);
    if (levelsPlayed > levelsUntilHarder) draw.hardLevelIndex = Engine::Random::Range(0, levelsPerDay);
    // ReplaceLevels() takes away what the player has collected for tile sets whose season is long over.
    for (const TileSet* tileSet : released) {
        if (IsLongOver(*tileSet)) draw.expiredEventIds.push_back(tileSet->tileSetId);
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
    DataFramework::Get<GameConfigBehaviour>()->documentsReplaced.Add(this, &TileSetEvents::OnDocumentsReplaced);
    co_await Engine::NextFrame{};   // analytics starts after the player was loaded, and would miss a new draw
    StartIfUnlocked();
}

void TileSetEvents::OnMaxLevelChanged(Setting<>&) {
    if (!hasStarted) StartIfUnlocked();
}

// Called when the game has a new configuration. If the last random choice found no tile sets, chooses again, because there may be
// new ones now.
void TileSetEvents::OnDocumentsReplaced() {
    const TileSetEventSetting& event = GetPlayer().GetProgress().GetTileSetEvent();
    if (!tileSetEventsReady || event.IsInLevel() || event.HasLevels()) return;
    const TileSetEventsData draw = DrawTileSets();
    if (!draw.events.empty()) ReplaceLevels(draw);
}

// Starts the daily draws. Each of them chooses three tile sets for which the player can collect stones. Draws at once if the day of
// the last draw is over. If the player hasn't reached the required level, sets the time until the next draw to 0, so that the first
// draw happens as soon as they reach it.
void TileSetEvents::StartIfUnlocked() {
    if (!IsMinTileSetsEventLevelReached()) return GetPlayer().GetProgress().SetTileSetEventsSecondsLeft(0);
    if (!hasStarted) GetPlayer().GetProgress().GetTileSets().changed.Add(this, &TileSetEvents::ReportNewTileSets);
    hasStarted = true;
    lastOwnedTileSets = GetPlayer().GetProgress().GetOwnedTileSets();   // ReportNewTileSets() reports those that are added later
    const bool isDayOver = GetPlayer().GetProgress().GetTileSetEventsSecondsLeft() <= 0;
    // The last draw may have been postponed until the player claims a gift. StartNewDay() then checks again whether they have.
    const bool isDrawWaiting = GetPlayer().GetProgress().GetTileSetEvent().GetCanBeUpdated();
    if (isDayOver || isDrawWaiting) return StartNewDay();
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

// Draws new tile sets, and three new levels for them. If the player has won the last three levels, they first have to claim their
// gift. Until then, the setting CanBeUpdated remembers that a draw is due. Players who are in one of the old levels keep
// them for another day.
void TileSetEvents::TryReplaceLevels() {
    TileSetEventSetting& event = GetPlayer().GetProgress().GetTileSetEvent();
    if (event.IsInLevel()) return;
    if (!event.IsGiftClaimable()) return ReplaceLevels(DrawTileSets());
    event.SetCanBeUpdated(true);
    GetPlayer().SyncWithServer();
}

// The player collects stones to get a tile set. If they haven't got it, and its season is long over, they lose these stones.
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
        GetPlayer().GetProgress().GetTileSet(tileSet.tileSetId).UpdateData(tileSet);
    }
    event.SetGiftClaimed(false);
    event.SetLevelsPlayedInSession(0);
}

// Tells analytics which tile sets were chosen at random for today's three levels.
void TileSetEvents::ReportDraw(const TileSetEventsData& draw) {
    AnalyticsTileSetEventData record;
    record.SetFirstTileSetId(draw.events[0]->tileSetId).SetSecondTileSetId(draw.events[1]->tileSetId);
    record.SetThirdTileSetId(draw.events[2]->tileSetId).SetHardLevelIndex(draw.hardLevelIndex);
    record.SetWinProbability(draw.winChance).SetHardLevelWinProbability(draw.hardLevelWinChance);
    DataFramework::Get<AnalyticsDataDispatcher>()->FireTileSetEventStarted(record);
}

// Replaces the three levels in which the player collects stones for tile sets. If the draw is empty, there are no such levels until
// the next draw.
void TileSetEvents::ReplaceLevels(const TileSetEventsData& draw) {
    TileSetEventSetting& event = GetPlayer().GetProgress().GetTileSetEvent();
    hasReplacedLevels = true;
    event.SetCanBeUpdated(false);   // no draw is waiting any more
    event.SetCachedLevelWorldLevelIndex({});   // the game chooses the next level when the player starts it
    for (int slot = 0; slot < levelsPerDay; ++slot) event.ResetTileSetId(slot);
    if (!draw.events.empty()) {
        RemoveStones(draw.expiredEventIds);
        SaveDraw(draw);
        GetPlayer().GetSettings().ResetTilesetLevel();   // at the moment, the game doesn't read this level
        ReportDraw(draw);
    }
    tileSetEventsReady = true;
    tileSetEventsUpdated();
    GetPlayer().SyncWithServer();
}

// Tells analytics about tile sets that the player has got since the last call. Called whenever one of the player's tile sets
// changes. Their IDs are keys of the saved data. They are always numbers, unless the data is damaged.
void TileSetEvents::ReportNewTileSets(Setting<>&) {
    const std::vector<std::string> ownedBefore = std::exchange(lastOwnedTileSets, GetPlayer().GetProgress().GetOwnedTileSets());
    for (const std::string& id : lastOwnedTileSets) {
        const bool isNew = std::ranges::find(ownedBefore, id) == ownedBefore.end();
        int number = 0;
        const bool isNumber = std::from_chars(id.data(), id.data() + id.size(), number).ec == std::errc();
        if (!isNew || !isNumber) continue;
        DataFramework::Get<AnalyticsDataDispatcher>()->FireTileSetClaimed(AnalyticsTileSetData().SetId(number));
    }
}

}  // namespace Corvex::Zuzivaz
