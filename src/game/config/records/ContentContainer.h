#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/core/Record.h"
#include "game/config/segmentation/Segmentable.h"
#include "game/foundation/extensions/DateTimeExtension.h"

namespace Corvex {

struct IntArray;

// The plan of the world map: cities with their gates, souvenirs and landmarks, and the sets of faces on the tiles.
//
// Which cities a player sees is worked out once and kept, for every level asks. ClearCachedRunningCities has it worked
// out anew.
class ContentContainer {
public:
    class City;
    class TileSet;

    static constexpr int defaultTileSetId = 100;

    ContentContainer();
    ~ContentContainer();
    ContentContainer(ContentContainer&&) noexcept;
    ContentContainer& operator=(ContentContainer&&) noexcept;

    std::vector<City> cities;
    std::vector<City> shortCities;   // in their place while the player takes part in the test of short cities
    std::vector<TileSet> tileSets;

    using Cities = std::span<City* const>;

    Cities GetCities();          // overrides applied
    Cities GetShortCities();
    Cities GetCityList(bool isShort) { return isShort ? GetShortCities() : GetCities(); }
    Cities GetRunningCities(bool isShort);   // those released, one after another
    void ClearCachedRunningCities();

    std::span<TileSet> GetValidTileSets();      // with the default one
    std::vector<TileSet*> GetTileSets();        // those that fit the player

    FIELDS(cities, shortCities, tileSets)

private:
    using CachedCities = std::optional<std::vector<City*>>;

    static Cities GetUpdated(CachedCities& cached, std::vector<City>& from);

    CachedCities cachedCities, cachedShortCities, cachedRunningCities;
    bool hasDefaultTileSet = false;
};

class ContentContainer::City : public Segmentable {
public:
    static constexpr int collectablesPerLevel = 3;

    struct Gate {
        int levelNumber = 0;              // behind this level of the city, counted from 1
        int usedCollectablesAmount = 0;   // how many souvenirs it asks for…
        int requiredAmountPerCollectable = 0;   // …and how many of each
        std::vector<int> hitList;

        int GetLevelIndex() const { return levelNumber - 1; }
    };
    struct Landmark {
        std::string productId;   // the bundle that it gives
        int starsNeeded = 0;
    };

    int cityId = 0;
    std::string cityName;
    std::string cityLocaTag;
    std::int64_t releaseTimestamp = 0;
    int startLevelIndex = 0;   // over all cities
    int levelCount = 0;
    std::vector<Gate> gates;
    std::vector<Landmark> landmarks;

    int GetGateCount() const { return static_cast<int>(gates.size()); }
    int GetLevelNumberForGate(int gateIndex) const { return gates.at(gateIndex).levelNumber; }
    int GetLevelIndexForGate(int gateIndex) const { return gates.at(gateIndex).GetLevelIndex(); }
    const std::vector<int>& GetHitListForGate(int gateIndex) const { return gates.at(gateIndex).hitList; }

    // Souvenirs are numbered through the whole city. Which three a level can give is drawn once, the same everywhere.
    const std::vector<int>& GetCollectableIndicesForGate(int gateIndex) const;
    const std::vector<int>& GetAcquirableCollectablesForLevel(int levelIndex) const;   // none behind the last gate
    int GetRequiredAmountForCollectable(int collectableIndex) const;
    std::vector<int> GetCollectablesIndicesForGateNonCache(int gateIndex) const;

    std::string GetLocalizedName() const;

    FIELDS_AFTER(Segmentable, cityId, cityName, cityLocaTag, releaseTimestamp, startLevelIndex, levelCount, gates,
                 landmarks)

private:
    struct CityCache {
        std::vector<int> requiredAmountPerCollectable;
        std::vector<std::vector<int>> collectableIndicesPerGate;
        std::vector<std::vector<int>> acquirableCollectablesPerLevel;
    };

    const CityCache& GetCache() const;
    const std::vector<IntArray>* GetFixedCollectables(int gateIndex) const;
    void AddGate(CityCache& into, int gateIndex) const;

    mutable std::optional<CityCache> cache;
};

class ContentContainer::TileSet : public Segmentable {
public:
    struct TimeData {
        int month = 0, day = 0;
    };
    struct TimedEventData {
        std::optional<TimeData> start;   // each year anew
        int daysDuration = 0;
        bool isEnforced = false;

        std::optional<Extension::LocalTime> GetStartDate() const;
        std::optional<Extension::LocalTime> GetEndDate() const;
    };
    struct EventData {
        int goal = 0;
        int weight = 0;
        bool obtainable = false;
        std::optional<TimedEventData> timedEventData;
    };

    int tileSetId = 0;
    std::string tileSetName;
    std::string tileSetLocaTag;
    std::int64_t releaseTimestamp = 0;
    std::optional<EventData> eventData;

    int GetGoal() const { return eventData ? eventData->goal : 0; }
    bool IsSeasonal() const { return eventData && eventData->timedEventData && eventData->timedEventData->start; }
    bool IsInsideDateRange() const;
    std::optional<Extension::TimeSpan> GetTimeLeft() const;   // of its season
    std::string GetLocalizedName() const;

    FIELDS_AFTER(Segmentable, tileSetId, tileSetName, tileSetLocaTag, releaseTimestamp, eventData)
};

}  // namespace Corvex
