#pragma once

#include <string>
#include <vector>

#include "game/config/segmentation/TierType.h"
#include "game/words/WorldLevelIndex.h"

namespace Corvex {

struct SegmentationData;

// Gives the configuration access to the player's state. The default implementations describe a new player. They are used in
// programs without a DataFramework, such as tools.
class IPlayerFacts {
public:
    static IPlayerFacts& Get();
    virtual ~IPlayerFacts() = default;

    virtual bool IsLoaded() const { return false; }
    virtual bool Fits(const SegmentationData& rule) const;   // by default, only checks the version of the game

    virtual WorldLevelIndex GetMax() const { return {}; }   // the furthest unlocked level
    virtual int GetMaxEngagedLevel() const { return 0; }    // the highest level number that was ever started, from 1
    virtual bool IsAtEndOfCurrentContent() const { return false; }
    virtual bool IsAdOriented() const { return false; }
    virtual int GetTier(TierType) const { return 0; }       // price tier of the player's purchases
    virtual bool IsMemberOf(const std::string& clubId) const { return false; }

    virtual bool PlaysShortCities() const { return false; }
    // An A/B test may replace the city with another one that has different levels.
    virtual std::string GetTestedCityName(const std::string& cityName) const { return cityName; }
    virtual int GetSelectedCity() const { return 0; }       // the city that the player has selected on the map
    virtual int GetSelectedTileSet() const { return 0; }    // ID of the tile set for the current or next level
    virtual int GetUserSelectedTileSet() const { return 0; }   // ID of the tile set that the player has selected in the settings
    virtual std::vector<std::string> GetOwnedTileSets() const { return {}; }
    // Gives the player this tile set. If no tile set is selected, also selects it, but only once for each player.
    virtual void GiveDefaultTileSet(int) {}
    virtual void ResetSelectedTileSet() {}

    virtual bool IsUpdateRequired() const { return false; }   // true if this version of the game is no longer supported
    virtual void SetUpdateRequired(bool) {}
};

}  // namespace Corvex
