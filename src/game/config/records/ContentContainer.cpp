#include "game/config/records/ContentContainer.h"

#include <algorithm>
#include <numeric>

#include "engine/core/Clock.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/LocalNow.h"
#include "game/foundation/extensions/Random.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex {

using City = ContentContainer::City;
using TileSet = ContentContainer::TileSet;
using Extension::LocalTime;

ContentContainer::ContentContainer() = default;
ContentContainer::~ContentContainer() = default;
ContentContainer::ContentContainer(ContentContainer&&) noexcept = default;
ContentContainer& ContentContainer::operator=(ContentContainer&&) noexcept = default;

// Returns the cities in `allCities`. If `cityOverrider` has another version of a city for this player, returns that version. The
// result is kept in `cached`, because each level asks for it.
ContentContainer::Cities ContentContainer::GetForPlayer(CachedCities& cached, std::vector<City>& allCities) {
    if (cached) return *cached;
    cached.emplace();
    auto* document = FindConfiguration();
    for (City& city : allCities) {
        cached->push_back(&city);
        if (!document) continue;
        for (City& replacement : document->cityOverrider) {
            if (replacement.cityId != city.cityId || !replacement.FitsSegmentation()) continue;
            cached->back() = &replacement;
            break;
        }
    }
    return *cached;
}

ContentContainer::Cities ContentContainer::GetCities() { return GetForPlayer(cachedCities, cities); }
ContentContainer::Cities ContentContainer::GetShortCities() { return GetForPlayer(cachedShortCities, shortCities); }

// Returns the cities in which this player can play now. Some cities open later, or are only for certain players. `isShort` is true
// for players who take part in an A/B test with shorter cities.
ContentContainer::Cities ContentContainer::GetRunningCities(bool isShort) {
    if (cachedRunningCities) return *cachedRunningCities;   // ClearCachedRunningCities() is called if `isShort` changes
    const Cities all = GetCityList(isShort);
    if (all.empty()) return {};

    const std::int64_t now = Engine::Clock::GetUnixMilliseconds();
    cachedRunningCities.emplace();
    int startLevelIndex = 0;   // the levels of all cities are numbered together
    for (City* city : all) {
        // Cities may be announced without levels. They stay closed until a newer configuration has the levels.
        const bool isOpen = city->releaseTimestamp <= now && city->levelCount > 0;
        if (!isOpen || !city->FitsSegmentation()) continue;
        city->startLevelIndex = startLevelIndex;
        startLevelIndex += city->levelCount;
        cachedRunningCities->push_back(city);
    }
    return *cachedRunningCities;
}

void ContentContainer::ClearCachedRunningCities() {
    cachedCities.reset();
    cachedShortCities.reset();
    cachedRunningCities.reset();
}

// A tile set is a set of pictures for the tiles on the board. Players can choose between several of them. Returns all tile sets in
// the configuration. The result always contains the default tile set, because the game uses it if another one is missing.
std::span<TileSet> ContentContainer::GetValidTileSets() {
    if (!areTileSetsPrepared) PrepareTileSets();
    return tileSets;
}

// A tile set is a set of pictures for the tiles on the board. Called once, before the game uses the tile sets of the configuration.
// Names the oldest one, and adds the default tile set if it is missing, because the game always needs it.
void ContentContainer::PrepareTileSets() {
    areTileSetsPrepared = true;
    constexpr int legacyTileSetId = 0;
    const auto legacy = std::ranges::find(tileSets, legacyTileSetId, &TileSet::tileSetId);
    if (legacy != tileSets.end()) legacy->tileSetLocaTag = "Legacy";   // selects the translated name that players see

    const bool hasDefault = std::ranges::find(tileSets, defaultTileSetId, &TileSet::tileSetId) != tileSets.end();
    if (hasDefault) return;
    TileSet& basic = tileSets.emplace_back();
    basic.tileSetId = defaultTileSetId;
    basic.tileSetName = "Basic2";
    basic.tileSetLocaTag = "Basic";
}

// Returns the tile sets that this player can get. Some are only for certain groups of players.
std::vector<TileSet*> ContentContainer::GetTileSets() {
    std::vector<TileSet*> fitting;
    for (TileSet& tileSet : GetValidTileSets()) {
        if (tileSet.FitsSegmentation()) fitting.push_back(&tileSet);
    }
    return fitting;
}

namespace {

const std::vector<int> noEntries;

const std::vector<int>& GetListAt(const std::vector<std::vector<int>>& lists, int index) {
    return 0 <= index && index < std::ssize(lists) ? lists[index] : noEntries;
}

// Souvenirs are distributed to the levels of a city. `remaining` says for each souvenir in how many more levels it must appear.
// Returns those of the given souvenirs for which this number is highest. Leaves out souvenirs that are already distributed.
std::vector<int> FindMostNeeded(const std::vector<int>& souvenirs, const std::vector<int>& remaining) {
    int maxRemaining = 0;
    for (const int souvenir : souvenirs) maxRemaining = std::max(maxRemaining, remaining[souvenir]);
    if (maxRemaining == 0) return {};
    std::vector<int> mostNeeded;
    for (const int souvenir : souvenirs) {
        if (remaining[souvenir] == maxRemaining) mostNeeded.push_back(souvenir);
    }
    return mostNeeded;
}

}  // namespace

const std::vector<int>& City::GetCollectableIndicesForGate(int gateIndex) const {
    return GetListAt(GetCache().collectableIndicesPerGate, gateIndex);
}

const std::vector<int>& City::GetAcquirableCollectablesForLevel(int levelIndex) const {
    return GetListAt(GetCache().acquirableCollectablesPerLevel, levelIndex);
}

int City::GetRequiredAmountForCollectable(int collectableIndex) const {
    const auto& required = GetCache().requiredAmountPerCollectable;
    return 0 <= collectableIndex && collectableIndex < std::ssize(required) ? required[collectableIndex] : 0;
}

// Returns the souvenirs (collectables) that the player needs to open this gate. The souvenirs of a city are numbered from its first
// gate to its last. Calculates them each time, unlike GetCollectableIndicesForGate().
std::vector<int> City::CalculateCollectableIndicesForGate(int gateIndex) const {
    int first = 0;
    for (int i = 0; i < gateIndex; ++i) first += gates[i].usedCollectablesAmount;
    std::vector<int> indices(gates.at(gateIndex).usedCollectablesAmount);
    std::iota(indices.begin(), indices.end(), first);
    return indices;
}

std::string City::GetLocalizedName() const { return Translate("worldName_" + cityLocaTag); }

// Returns the fixed souvenirs for the levels before the first gate of the first city. They are only used as long as the
// configuration has no released city. In all other cases, returns null.
const std::vector<IntArray>* City::GetFixedCollectables(int gateIndex) const {
    const auto config = DataFramework::Find<GameConfigBehaviour>();
    if (cityId != 0 || gateIndex != 0 || !config || !config->GetGameConfiguration()->GetCities(true).empty()) return {};
    return &config->GetGameParameters().parisFirstGateFixedAcquiredCollectables;
}

// In each city, some levels are behind gates. To open a gate, the player must find certain souvenirs in the levels before it.
// Calculates once which souvenirs each gate needs, and which ones each level gives.
const City::CityCache& City::GetCache() const {
    if (!cache) {
        CityCache newCache;
        for (int gate = 0; gate < GetGateCount(); ++gate) AddGate(newCache, gate);
        cache = std::move(newCache);
    }
    return *cache;
}

// Adds the souvenirs that a gate needs, and the levels before it, in which the player can get them.
void City::AddGate(CityCache& cityCache, int gateIndex) const {
    const std::vector<int> souvenirs = CalculateCollectableIndicesForGate(gateIndex);
    cityCache.collectableIndicesPerGate.push_back(souvenirs);
    cityCache.requiredAmountPerCollectable.insert(cityCache.requiredAmountPerCollectable.end(), souvenirs.size(),
                                                  gates[gateIndex].requiredAmountPerCollectable);

    const int firstLevel = gateIndex == 0 ? 0 : gates[gateIndex - 1].levelNumber;
    const int levels = std::max(gates[gateIndex].levelNumber - firstLevel, 0);
    std::vector<std::vector<int>>& perLevel = cityCache.acquirableCollectablesPerLevel;
    if (souvenirs.empty()) {
        perLevel.resize(firstLevel + levels);
    } else if (const auto* fixed = GetFixedCollectables(gateIndex)) {   // null, except for the first gate in a special case
        for (const IntArray& ofLevel : *fixed) perLevel.push_back(ofLevel.array);
    } else {
        const int seed = cityId + 10000 * gateIndex;   // gives all players the same result
        for (auto& ofLevel : DistributeSouvenirs(souvenirs, levels, seed)) perLevel.push_back(std::move(ofLevel));
    }
}

// The player can find three different souvenirs in each level, or fewer if there aren't three. Decides which ones. The choice is
// random, but each souvenir appears in about the same number of levels. The same `seed` always gives the same result, so that all
// players find the same souvenirs. `souvenirs` must not be empty.
std::vector<std::vector<int>> City::DistributeSouvenirs(const std::vector<int>& souvenirs, int levels, int seed) {
    // In this function, a souvenir is an index in `souvenirs`. `remaining` says in how many more levels each souvenir must appear.
    const int count = static_cast<int>(souvenirs.size());
    std::vector<int> remaining(count);
    for (int i = 0; i < collectablesPerLevel * levels; ++i) ++remaining[i % count];

    Zuzivaz::Helper::Random random(seed);
    std::vector<std::vector<int>> perLevel(levels);
    for (std::vector<int>& ofLevel : perLevel) {
        std::vector<int> notInLevel(count);
        std::iota(notInLevel.begin(), notInLevel.end(), 0);
        while (std::ssize(ofLevel) < collectablesPerLevel) {
            const std::vector<int> candidates = FindMostNeeded(notInLevel, remaining);
            if (candidates.empty()) break;
            const int chosen = candidates[random.Next(static_cast<int>(candidates.size()))];
            --remaining[chosen];
            std::erase(notInLevel, chosen);
            ofLevel.push_back(souvenirs[chosen]);
        }
    }
    return perLevel;
}

// Some tile sets are only available in a season, which repeats each year. Returns the start of this year's season. If last year's
// season isn't over yet, returns last year's start.
std::optional<LocalTime> TileSet::TimedEventData::GetStartDate() const {
    if (!start) return {};
    const LocalTime now = Extension::GetLocalNow();
    const std::chrono::year_month_day today(std::chrono::floor<std::chrono::days>(now));
    const auto getStart = [&](std::chrono::year year) {
        return LocalTime(std::chrono::local_days(year / start->month / start->day));
    };
    const LocalTime lastYear = getStart(today.year() - std::chrono::years(1));
    return now < lastYear + std::chrono::days(daysDuration) ? lastYear : getStart(today.year());
}

std::optional<LocalTime> TileSet::TimedEventData::GetEndDate() const {
    const auto startDate = GetStartDate();
    return startDate ? std::optional(*startDate + std::chrono::days(daysDuration)) : std::nullopt;
}

// Returns true if the tile set is in season now, or has no season.
bool TileSet::IsInsideDateRange() const {
    if (!IsSeasonal()) return true;
    const LocalTime now = Extension::GetLocalNow();
    return eventData->timedEventData->GetStartDate() <= now && now < eventData->timedEventData->GetEndDate();
}

std::optional<Extension::TimeSpan> TileSet::GetTimeLeft() const {
    if (!IsSeasonal()) return {};
    return *eventData->timedEventData->GetEndDate() - Extension::GetLocalNow();
}

std::string TileSet::GetLocalizedName() const { return Translate("tileSet_" + tileSetLocaTag); }

}  // namespace Corvex

template const Engine::JsonType& Engine::GetJsonType<Corvex::ContentContainer>();
