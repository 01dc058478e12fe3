#include <algorithm>
#include <span>
#include <string>

#include "engine/core/Clock.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/config/ports/IPlayerFacts.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

using City = GameConfigurationWrapper::City;
using TileSet = GameConfigurationWrapper::TileSet;

namespace {

// Levels are numbered across all cities.
int GetLastLevelIndex(const City& city) { return city.startLevelIndex + city.levelCount - 1; }

const City* GetFirst(GameConfigurationWrapper::Cities cities, auto&& isWanted) {
    const auto found = std::ranges::find_if(cities, isWanted);
    return found != cities.end() ? *found : nullptr;
}

}  // namespace

// Returns the cities in the order of the journey. Players in an A/B test get shorter versions of them.
GameConfigurationWrapper::Cities GameConfigurationWrapper::GetCities(bool releasedContentOnly) {
    if (!contentContainer) return {};
    const bool isShort = IPlayerFacts::Get().PlaysShortCities();
    return releasedContentOnly ? contentContainer->GetRunningCities(isShort) : contentContainer->GetCityList(isShort);
}

const City* GameConfigurationWrapper::GetCity(int cityId) {
    return GetFirst(GetCities(/*releasedContentOnly=*/true), [=](const City* city) { return city->cityId == cityId; });
}

const City* GameConfigurationWrapper::GetCityOrNext(int cityId) {
    return GetFirst(GetCities(/*releasedContentOnly=*/true), [=](const City* city) { return city->cityId >= cityId; });
}

// Returns the city after this one, or null after the last city. If `cityId` doesn't exist, the next existing city takes its place,
// as in GetCityOrNext().
const City* GameConfigurationWrapper::GetNextCity(int cityId) {
    const Cities cities = GetCities(/*releasedContentOnly=*/true);
    const auto city = std::ranges::find_if(cities, [=](const City* each) { return each->cityId >= cityId; });
    return city != cities.end() && city + 1 != cities.end() ? city[1] : nullptr;
}

const City* GameConfigurationWrapper::GetPreviousCity(int cityId) {
    const Cities cities = GetCities(/*releasedContentOnly=*/true);
    const auto city = std::ranges::find(cities, cityId, &City::cityId);
    return city != cities.end() && city != cities.begin() ? city[-1] : nullptr;
}

const City* GameConfigurationWrapper::GetLastCity(bool releasedContentOnly) {
    const Cities cities = GetCities(releasedContentOnly);
    return cities.empty() ? nullptr : cities.back();
}

// Returns the city that will be released next, or null if no more cities are announced.
const City* GameConfigurationWrapper::GetFirstUnreleasedCity() {
    const std::int64_t now = Engine::Clock::GetUnixMilliseconds();
    const City* earliest = nullptr;
    for (const City* city : GetCities(/*releasedContentOnly=*/false)) {
        if (city->releaseTimestamp <= now) continue;
        if (!earliest || city->releaseTimestamp < earliest->releaseTimestamp) earliest = city;
    }
    return earliest;
}

bool GameConfigurationWrapper::HasCity(int cityIndex) {
    return 0 <= cityIndex && cityIndex < std::ssize(GetCities(/*releasedContentOnly=*/false));
}

// Returns -1 if there is no such city. The Lantern Festival after the last city has its own id.
int GameConfigurationWrapper::GetCityId(const std::string& cityName) {
    if (cityName == endOfContentName) return WorldLevelIndex::endOfContentWorld;
    const auto hasName = [&](const City* city) { return city->cityName == cityName; };
    const City* city = GetFirst(GetCities(/*releasedContentOnly=*/false), hasName);
    return city ? city->cityId : -1;
}

// Returns the name under which the city's content is found. It isn't shown to the player.
std::string GameConfigurationWrapper::GetCityName(int cityId) {
    if (cityId == WorldLevelIndex::endOfContentWorld) return endOfContentName;
    const City* city = GetCity(cityId);
    const bool hasName = city && !city->cityName.empty();
    Assertions::Assert::IsTrue(hasName, std::to_string(cityId));
    return IPlayerFacts::Get().GetTestedCityName(hasName ? city->cityName : "Unknown");   // an A/B test may replace the city
}

std::string GameConfigurationWrapper::GetNextCityName(int cityId) {
    const City* city = GetNextCity(cityId);
    return city && !city->cityName.empty() ? city->cityName : endOfContentName;
}

// Converts a level in a city to its index across all cities, starting at 0. After the last city, returns the last level.
int GameConfigurationWrapper::GetAbsoluteLevelIndex(WorldLevelIndex index) {
    const City* last = GetLastCity(/*releasedContentOnly=*/true);
    if (index.worldIndex < 0 || !last) return 0;
    if (index.worldIndex > last->cityId) return GetLastLevelIndex(*last);

    const City& city = *GetCityOrNext(index.worldIndex);   // some cities don't exist for all players; the next one replaces them
    return city.startLevelIndex + std::clamp(index.levelIndex, 0, std::max(city.levelCount - 1, 0));
}

int GameConfigurationWrapper::GetLastAbsoluteLevelIndex(bool releasedContentOnly) {
    const City* last = GetLastCity(releasedContentOnly);
    return last ? GetLastLevelIndex(*last) : 0;
}

// Converts an index across all cities to the level's city and its index there. After the last city, returns the last level.
WorldLevelIndex GameConfigurationWrapper::GetWorldLevelIndex(int absoluteLevelIndex) {
    if (absoluteLevelIndex < 0) return {};
    for (const City* city : GetCities(/*releasedContentOnly=*/true)) {
        if (absoluteLevelIndex <= GetLastLevelIndex(*city)) return {city->cityId, absoluteLevelIndex - city->startLevelIndex};
    }
    const City* last = GetLastCity(/*releasedContentOnly=*/true);
    return last ? WorldLevelIndex{last->cityId, last->levelCount - 1} : WorldLevelIndex();
}

// Returns all tile sets, or only those that are available for this player now.
std::vector<const TileSet*> GameConfigurationWrapper::GetTileSets(bool releasedContentOnly) {
    std::vector<const TileSet*> tileSets;
    if (!contentContainer) return tileSets;
    const std::int64_t now = Engine::Clock::GetUnixMilliseconds();
    for (const TileSet& tileSet : contentContainer->GetValidTileSets()) {
        const bool isReleased = tileSet.releaseTimestamp <= now && tileSet.FitsSegmentation();
        if (!releasedContentOnly || isReleased) tileSets.push_back(&tileSet);
    }
    return tileSets;
}

// Returns null if the configuration has no such tile set.
const TileSet* GameConfigurationWrapper::GetTileSet(int tileSetId) {
    if (!contentContainer) return nullptr;
    const std::span<TileSet> tileSets = contentContainer->GetValidTileSets();
    const auto found = std::ranges::find(tileSets, tileSetId, &TileSet::tileSetId);
    return found != tileSets.end() ? &*found : nullptr;
}

int GameConfigurationWrapper::GetTileSetId(const std::string& tileSetName) {
    if (!contentContainer) return -1;
    const std::span<TileSet> tileSets = contentContainer->GetValidTileSets();
    const auto found = std::ranges::find(tileSets, tileSetName, &TileSet::tileSetName);
    return found != tileSets.end() ? found->tileSetId : -1;
}

std::string GameConfigurationWrapper::GetTileSetName(int tileSetId) {
    const TileSet* tileSet = GetTileSet(tileSetId);
    return tileSet ? tileSet->tileSetName : std::string();
}

int GameConfigurationWrapper::GetSelectedCityId() { return IPlayerFacts::Get().GetSelectedCity(); }

// Returns `tileSetId`, or the ID of the default tile set if the configuration doesn't have a tile set with this ID.
static int GetKnownOrDefault(GameConfigurationWrapper& document, int tileSetId) {
    return document.HasTileSet(tileSetId) ? tileSetId : ContentContainer::defaultTileSetId;
}

const TileSet* GameConfigurationWrapper::GetSelectedTileSet() {
    return GetTileSet(GetKnownOrDefault(*this, IPlayerFacts::Get().GetSelectedTileSet()));
}
std::string GameConfigurationWrapper::GetTileSetNameOfNextLevel() {
    return GetTileSetName(GetKnownOrDefault(*this, IPlayerFacts::Get().GetSelectedTileSet()));
}
const TileSet* GameConfigurationWrapper::GetUserSelectedTileSet() {
    return GetTileSet(GetKnownOrDefault(*this, IPlayerFacts::Get().GetUserSelectedTileSet()));
}
std::string GameConfigurationWrapper::GetChosenTileSetName() {
    return GetTileSetName(GetKnownOrDefault(*this, IPlayerFacts::Get().GetUserSelectedTileSet()));
}

}  // namespace Corvex
