#pragma once

#include <string>
#include <vector>

#include "game/config/segmentation/TierType.h"
#include "game/words/WorldLevelIndex.h"

namespace Corvex {

struct SegmentationData;

// What the configuration asks and tells the player's state. The answers here are those for a player who has just begun, as
// in tools without a hub.
class IPlayerFacts {
public:
    static IPlayerFacts& Get();
    virtual ~IPlayerFacts() = default;

    virtual bool IsLoaded() const { return false; }
    virtual bool Fits(const SegmentationData& rule) const;   // a beginner fits all that his version does

    virtual WorldLevelIndex GetMax() const { return {}; }   // the furthest level that is unlocked
    virtual int GetMaxEngagedLevel() const { return 0; }    // the highest that was ever started, from 1
    virtual bool IsAtEndOfCurrentContent() const { return false; }
    virtual bool IsAdOriented() const { return false; }
    virtual int GetTier(TierType) const { return 0; }       // of what the player buys
    virtual bool IsMemberOf(const std::string& clubId) const { return false; }

    virtual bool PlaysShortCities() const { return false; }
    // A test may give it other levels.
    virtual std::string GetTestedCityName(const std::string& cityName) const { return cityName; }
    virtual int GetSelectedCity() const { return 0; }       // for as long as the game runs
    virtual int GetSelectedTileSet() const { return 0; }    // the same
    virtual int GetUserSelectedTileSet() const { return 0; }
    virtual std::vector<std::string> GetOwnedTileSets() const { return {}; }
    virtual void GiveDefaultTileSet(int) {}                 // chosen for him once, unless he has a choice of his own
    virtual void ResetSelectedTileSet() {}

    virtual bool IsUpdateRequired() const { return false; }   // to this version of the game
    virtual void SetUpdateRequired(bool) {}
};

}  // namespace Corvex
