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

// The content of the world map: cities with their gates, souvenirs and landmarks. Also contains the tile sets.
//
// The list of cities that the player sees is cached, because each level needs it. If it may have changed, call
// ClearCachedRunningCities().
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
    std::vector<City> shortCities;   // used instead of `cities` in the A/B test with short cities
    std::vector<TileSet> tileSets;

    using Cities = std::span<City* const>;

    Cities GetCities();          // some cities are replaced for certain players
    Cities GetShortCities();
    Cities GetCityList(bool isShort) { return isShort ? GetShortCities() : GetCities(); }
    Cities GetRunningCities(bool isShort);   // only released cities, with updated startLevelIndex
    void ClearCachedRunningCities();

    std::span<TileSet> GetValidTileSets();      // adds the default tile set if it is missing
    std::vector<TileSet*> GetTileSets();        // only tile sets that fit the player

    FIELDS(cities, shortCities, tileSets)

private:
    using CachedCities = std::optional<std::vector<City*>>;

    static Cities GetForPlayer(CachedCities& cached, std::vector<City>& allCities);
    void PrepareTileSets();

    CachedCities cachedCities, cachedShortCities, cachedRunningCities;
    bool areTileSetsPrepared = false;
};

class ContentContainer::City : public Segmentable {
public:
    static constexpr int collectablesPerLevel = 3;

    struct Gate {
        int levelNumber = 0;              // the gate comes directly after this level; the city's first level is 1
        int usedCollectablesAmount = 0;   // how many different souvenirs the gate needs
        int requiredAmountPerCollectable = 0;   // how many copies of each souvenir
        std::vector<int> hitList;   // how many souvenirs the first win gives, the second win, and so on; then starts again

        int GetLevelIndex() const { return levelNumber - 1; }
    };
    struct Landmark {
        std::string productId;   // the bundle that the player gets
        int starsNeeded = 0;
    };

    int cityId = 0;
    std::string cityName;
    std::string cityLocaTag;
    std::int64_t releaseTimestamp = 0;
    int startLevelIndex = 0;   // across all cities
    int levelCount = 0;
    std::vector<Gate> gates;
    std::vector<Landmark> landmarks;

    int GetGateCount() const { return static_cast<int>(gates.size()); }
    int GetLevelNumberForGate(int gateIndex) const { return gates.at(gateIndex).levelNumber; }
    int GetLevelIndexForGate(int gateIndex) const { return gates.at(gateIndex).GetLevelIndex(); }
    const std::vector<int>& GetHitListForGate(int gateIndex) const { return gates.at(gateIndex).hitList; }

    // Each souvenir has an index that is unique in the city. A level can give up to three different souvenirs. They are
    // chosen at random, but they are the same for all players.
    const std::vector<int>& GetCollectableIndicesForGate(int gateIndex) const;
    const std::vector<int>& GetAcquirableCollectablesForLevel(int levelIndex) const;   // empty after the last gate
    int GetRequiredAmountForCollectable(int collectableIndex) const;
    std::vector<int> CalculateCollectableIndicesForGate(int gateIndex) const;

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
    static std::vector<std::vector<int>> DistributeSouvenirs(const std::vector<int>& souvenirs, int levels, int seed);

    mutable std::optional<CityCache> cache;
};

class ContentContainer::TileSet : public Segmentable {
public:
    struct TimeData {
        int month = 0, day = 0;
    };
    struct TimedEventData {
        std::optional<TimeData> start;   // repeats each year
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
    std::optional<Extension::TimeSpan> GetTimeLeft() const;   // until the end of the tile set's season
    std::string GetLocalizedName() const;

    FIELDS_AFTER(Segmentable, tileSetId, tileSetName, tileSetLocaTag, releaseTimestamp, eventData)
};

}  // namespace Corvex
