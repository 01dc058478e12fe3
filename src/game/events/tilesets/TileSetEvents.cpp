#include "game/events/tilesets/TileSetEvents.h"

#include <algorithm>
#include <charconv>
#include <cmath>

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

constexpr int slots = TileSetEventSetting::slots;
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
    if (sinceStart < std::chrono::days(0)) sinceStart += year;
    return sinceStart >= std::chrono::days(season.daysDuration) + margin && sinceStart < year - margin;
}

// Returns the tile sets that can be drawn: all that take part in every draw. If there are fewer than four, adds random tile sets.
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
        if (pool.size() > slots) break;
        pool.push_back(tileSet);
    }
    return pool;
}

// --- Random choices

double GetWeight(const TileSet& tileSet) { return tileSet.eventData ? std::max(tileSet.eventData->weight, 0) : 0; }

// Returns a random tile set. Tries one after another, each with a chance of (weight + 1) / (sum of all weights + 1), until one of
// them is drawn.
const TileSet* Draw(const TileSets& pool) {
    double sum = 0;
    for (const TileSet* tileSet : pool) sum += GetWeight(*tileSet);
    for (;;) {
        for (const TileSet* tileSet : pool) {
            if (std::floor(Engine::Random::Value() * (sum + 1)) <= GetWeight(*tileSet)) return tileSet;
        }
    }
}

float GetWinChance(int levelsPlayed) {
    if (levelsPlayed == 0) return 1;
    return levelsPlayed <= levelsUntilHarder ? 0.6f : 0.2f;
}

}  // namespace

TileSetEvents::TileSetEventsData TileSetEvents::GetTileSetEvents() {
    TileSetEventsData draw;
    const TileSets released = GetConfiguration().GetTileSets(true);
    const TileSets pool = GetPool(released);
    for (int i = 0; i < slots && !pool.empty(); ++i) draw.events.push_back(Draw(pool));
    GenericEnumerableExtensions::Shuffle(draw.events);

    const int played = GetPlayer().GetProgress().GetTileSetEvent().GetLevelsPlayed();
    draw.winChance = GetWinChance(played);
    if (played > levelsUntilHarder) draw.hardLevelIndex = Engine::Random::Range(0, slots);
    for (const TileSet* tileSet : released) {
        if (IsLongOver(*tileSet)) draw.expiredEventIds.push_back(tileSet->tileSetId);
    }
    return draw;
}

// --- Daily draw

bool TileSetEvents::IsMinTileSetsEventLevelReached() {
    return GetPlayer().GetProgress().GetCurrentLevelIndex() >= GetConfiguration().ui.tileSetEvent.minLevel;
}

Engine::Routine TileSetEvents::BeginWhenPlayerIsLoaded() {
    co_await Engine::Until{[] { return GetPlayer().IsInitialized(); }};
    GetPlayer().GetProgress().MaxLevelChanged().Add(this, &TileSetEvents::OnMaxLevelChanged);
    GetPlayer().GetCloudSync().serverProgressApplied.Add(this, &TileSetEvents::Check);
    DataFramework::Get<GameConfigBehaviour>()->documentsReplaced.Add(this, &TileSetEvents::OnDocumentsReplaced);
    co_await Engine::NextFrame{};
    Check();
}

void TileSetEvents::OnMaxLevelChanged(Setting<>&) {
    if (!hasStarted) Check();
}

// Draws again if the last draw was empty, because the configuration may have new tile sets now.
void TileSetEvents::OnDocumentsReplaced() {
    const TileSetEventSetting& event = GetPlayer().GetProgress().GetTileSetEvent();
    if (!tileSetEventsReady || event.IsInLevel() || event.HasLevels()) return;
    const TileSetEventsData draw = GetTileSetEvents();
    if (!draw.events.empty()) Store(draw);
}

// If the player hasn't reached the required level, sets the time until the next draw to 0.
// The first draw then happens as soon as they reach it.
void TileSetEvents::Check() {
    if (!IsMinTileSetsEventLevelReached()) return GetPlayer().GetProgress().SetTileSetEventsSecondsLeft(0);
    if (!std::exchange(hasStarted, true)) {
        GetPlayer().GetProgress().GetTileSets().changed.Add(this, &TileSetEvents::OnTileSetsChanged);
    }
    owned = GetPlayer().GetProgress().GetOwnedTileSets();
    if (GetPlayer().GetProgress().GetTileSetEventsSecondsLeft() <= 0 ||
        GetPlayer().GetProgress().GetTileSetEvent().GetCanBeUpdated()) {
        return Expire();
    }
    tileSetEventsReady = true;
    tileSetEventsUpdated();
}

void TileSetEvents::OnUpdate() {
    if (tileSetEventsReady && GetPlayer().GetProgress().GetTileSetEventsSecondsLeft() <= 0) Expire();
}

void TileSetEvents::Expire() {
    if (!IsMinTileSetsEventLevelReached()) return;
    GetPlayer().GetProgress().SetTileSetEventsSecondsLeft(GetSecondsToReset());
    TryReplaceLevels();
}

void TileSetEvents::TryReplaceLevels() {
    TileSetEventSetting& event = GetPlayer().GetProgress().GetTileSetEvent();
    if (event.IsInLevel()) return;
    if (!event.IsGiftClaimable()) return Store(GetTileSetEvents());
    event.SetCanBeUpdated(true);
    GetPlayer().SyncWithServer();
}

void TileSetEvents::Store(const TileSetEventsData& draw) {
    TileSetEventSetting& event = GetPlayer().GetProgress().GetTileSetEvent();
    receivedTileSetResponse = true;
    event.SetCanBeUpdated(false);
    event.SetCachedLevelWorldLevelIndex({});
    for (int slot = 0; slot < slots; ++slot) event.ResetTileSetId(slot);
    if (!draw.events.empty()) {
        event.SetWinChance(draw.winChance);
        event.SetHardLevelWinChance(draw.hardLevelWinChance);
        event.SetHardLevelIndex(draw.hardLevelIndex);
        for (const int id : draw.expiredEventIds) {
            if (!GetPlayer().GetProgress().HasTileSet(id)) GetPlayer().GetProgress().GetTileSet(id).ResetEvent();
        }
        for (int slot = 0; slot < slots; ++slot) {
            event.SetTileSetId(slot, draw.events[slot]->tileSetId);
            event.SetTileSetWon(slot, false);
            GetPlayer().GetProgress().GetTileSet(draw.events[slot]->tileSetId).UpdateData(*draw.events[slot]);
        }
        GetPlayer().GetSettings().ResetTilesetLevel();
        event.SetGiftClaimed(false);
        event.SetLevelsPlayedInSession(0);
        AnalyticsTileSetEventData record;
        record.SetFirstTileSetId(event.GetTileSetId(0)).SetSecondTileSetId(event.GetTileSetId(1));
        record.SetThirdTileSetId(event.GetTileSetId(2)).SetHardLevelIndex(draw.hardLevelIndex);
        record.SetWinProbability(draw.winChance).SetHardLevelWinProbability(draw.hardLevelWinChance);
        DataFramework::Get<AnalyticsDataDispatcher>()->FireTileSetEventStarted(record);
    }
    tileSetEventsReady = true;
    tileSetEventsUpdated();
    GetPlayer().SyncWithServer();
}

void TileSetEvents::OnTileSetsChanged(Setting<>&) {
    const std::vector<std::string> before = std::exchange(owned, GetPlayer().GetProgress().GetOwnedTileSets());
    for (const std::string& id : owned) {
        int number = 0;
        const bool isNumber = std::from_chars(id.data(), id.data() + id.size(), number).ec == std::errc();
        if (!isNumber || std::ranges::find(before, id) != before.end()) continue;
        DataFramework::Get<AnalyticsDataDispatcher>()->FireTileSetClaimed(AnalyticsTileSetData().SetId(number));
    }
}

}  // namespace Corvex::Zuzivaz
