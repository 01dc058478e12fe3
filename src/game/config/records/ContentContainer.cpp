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

// Returns the cities in `from`. If `cityOverrider` has another version of a city for this player, returns that version.
ContentContainer::Cities ContentContainer::GetUpdated(CachedCities& cached, std::vector<City>& from) {
    if (cached) return *cached;
    cached.emplace();
    auto* document = FindConfiguration();
    for (City& city : from) {
        cached->push_back(&city);
        if (!document) continue;
        for (City& overrider : document->cityOverrider) {
            if (overrider.cityId != city.cityId || !overrider.FitsSegmentation()) continue;
            cached->back() = &overrider;
            break;
        }
    }
    return *cached;
}

ContentContainer::Cities ContentContainer::GetCities() { return GetUpdated(cachedCities, cities); }
ContentContainer::Cities ContentContainer::GetShortCities() { return GetUpdated(cachedShortCities, shortCities); }

ContentContainer::Cities ContentContainer::GetRunningCities(bool isShort) {
    if (cachedRunningCities) return *cachedRunningCities;
    const Cities all = GetCityList(isShort);
    if (all.empty()) return {};

    const std::int64_t now = Engine::Clock::GetUnixMilliseconds();
    cachedRunningCities.emplace();
    int startLevelIndex = 0;
    for (City* city : all) {
        // Cities may be announced without levels. They stay closed until a newer configuration has the levels.
        const bool isOpen = city->releaseTimestamp <= now && city->levelCount > 0;
        if (!isOpen || !city->FitsSegmentation()) continue;
        city->startLevelIndex = std::exchange(startLevelIndex, startLevelIndex + city->levelCount);
        cachedRunningCities->push_back(city);
    }
    return *cachedRunningCities;
}

void ContentContainer::ClearCachedRunningCities() {
    cachedCities.reset();
    cachedShortCities.reset();
    cachedRunningCities.reset();
}

std::span<TileSet> ContentContainer::GetValidTileSets() {
    if (std::exchange(hasDefaultTileSet, true)) return tileSets;
    const auto legacy = std::ranges::find(tileSets, 0, &TileSet::tileSetId);
    if (legacy != tileSets.end()) legacy->tileSetLocaTag = "Legacy";
    if (std::ranges::find(tileSets, defaultTileSetId, &TileSet::tileSetId) == tileSets.end()) {
        TileSet& basic = tileSets.emplace_back();
        basic.tileSetId = defaultTileSetId;
        basic.tileSetName = "Basic2";
        basic.tileSetLocaTag = "Basic";
    }
    return tileSets;
}

std::vector<TileSet*> ContentContainer::GetTileSets() {
    std::vector<TileSet*> fitting;
    for (TileSet& tileSet : GetValidTileSets()) {
        if (tileSet.FitsSegmentation()) fitting.push_back(&tileSet);
    }
    return fitting;
}

namespace {

const std::vector<int> noEntries;

const std::vector<int>& GetEntry(const std::vector<std::vector<int>>& lists, int index) {
    return 0 <= index && index < std::ssize(lists) ? lists[index] : noEntries;
}

}  // namespace

const std::vector<int>& City::GetCollectableIndicesForGate(int gateIndex) const {
    return GetEntry(GetCache().collectableIndicesPerGate, gateIndex);
}

const std::vector<int>& City::GetAcquirableCollectablesForLevel(int levelIndex) const {
    return GetEntry(GetCache().acquirableCollectablesPerLevel, levelIndex);
}

int City::GetRequiredAmountForCollectable(int collectableIndex) const {
    const auto& required = GetCache().requiredAmountPerCollectable;
    return 0 <= collectableIndex && collectableIndex < std::ssize(required) ? required[collectableIndex] : 0;
}

std::vector<int> City::GetCollectablesIndicesForGateNonCache(int gateIndex) const {
    int first = 0;
    for (int i = 0; i < gateIndex; ++i) first += gates[i].usedCollectablesAmount;
    std::vector<int> indices(gates.at(gateIndex).usedCollectablesAmount);
    std::iota(indices.begin(), indices.end(), first);
    return indices;
}

std::string City::GetLocalizedName() const { return Translate("worldName_" + cityLocaTag); }

// Returns the fixed souvenirs for the first gate of the first city. They are only a fallback for configurations without released
// cities. In all other cases, returns null.
const std::vector<IntArray>* City::GetFixedCollectables(int gateIndex) const {
    const auto config = DataFramework::Find<GameConfigBehaviour>();
    if (cityId != 0 || gateIndex != 0 || !config || !config->GetGameConfiguration()->GetCities(true).empty()) return {};
    return &config->GetGameParameters().parisFirstGateFixedAcquiredCollectables;
}

const City::CityCache& City::GetCache() const {
    if (!cache) {
        CityCache fresh;
        for (int gate = 0; gate < GetGateCount(); ++gate) AddGate(fresh, gate);
        cache = std::move(fresh);
    }
    return *cache;
}

// Distributes the souvenirs of a gate among the levels before it. Each level can give three different souvenirs, or
// fewer if the gate has fewer. All souvenirs appear equally often.
void City::AddGate(CityCache& into, int gateIndex) const {
    const std::vector<int> souvenirs = GetCollectablesIndicesForGateNonCache(gateIndex);
    into.collectableIndicesPerGate.push_back(souvenirs);
    into.requiredAmountPerCollectable.insert(into.requiredAmountPerCollectable.end(), souvenirs.size(),
                                             gates[gateIndex].requiredAmountPerCollectable);

    const int firstLevel = gateIndex == 0 ? 0 : gates[gateIndex - 1].levelNumber;
    const int levels = std::max(gates[gateIndex].levelNumber - firstLevel, 0);
    const int count = static_cast<int>(souvenirs.size());
    if (count == 0) {
        into.acquirableCollectablesPerLevel.resize(firstLevel + levels);
        return;
    }
    std::vector<int> left(count);   // how often each souvenir still has to appear
    for (int i = 0; i < collectablesPerLevel * levels; ++i) ++left[i % count];

    if (const auto* fixed = GetFixedCollectables(gateIndex)) {
        for (const IntArray& given : *fixed) into.acquirableCollectablesPerLevel.push_back(given.array);
        return;
    }

    Zuzivaz::Helper::Random random(cityId + 10000 * gateIndex);
    for (int level = 0; level < levels; ++level) {
        std::vector<int>& given = into.acquirableCollectablesPerLevel.emplace_back();
        std::vector<int> open(count);
        std::iota(open.begin(), open.end(), 0);
        while (std::ssize(given) < collectablesPerLevel && !open.empty()) {
            const int most = left[*std::ranges::max_element(open, {}, [&](int i) { return left[i]; })];
            if (most == 0) break;
            std::vector<int> candidates;
            std::ranges::copy_if(open, std::back_inserter(candidates), [&](int i) { return left[i] == most; });
            const int pick = candidates[random.Next(static_cast<int>(candidates.size()))];
            --left[pick];
            std::erase(open, pick);
            given.push_back(souvenirs[pick]);
        }
    }
}

// Returns the start of this year's season. If last year's season isn't over yet, returns last year's start.
std::optional<LocalTime> TileSet::TimedEventData::GetStartDate() const {
    if (!start) return {};
    const LocalTime now = Extension::GetLocalNow();
    const std::chrono::year_month_day today(std::chrono::floor<std::chrono::days>(now));
    const auto getStart = [&](std::chrono::year year) {
        return LocalTime(std::chrono::local_days(year / start->month / start->day));
    };
    const LocalTime last = getStart(today.year() - std::chrono::years(1));
    return now < last + std::chrono::days(daysDuration) ? last : getStart(today.year());
}

std::optional<LocalTime> TileSet::TimedEventData::GetEndDate() const {
    const auto startDate = GetStartDate();
    return startDate ? std::optional(*startDate + std::chrono::days(daysDuration)) : std::nullopt;
}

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
