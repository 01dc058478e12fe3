#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "game/config/records/ContentContainer.h"
#include "game/config/segmentation/TierType.h"
#include "game/words/GoodType.h"
#include "game/words/WorldLevelIndex.h"

namespace Corvex {

class UserDataBehaviour;

// What the configuration asks and tells the player's state. Without a hub, as in tools, it is a player who has just
// begun.
struct PlayerFacts {
    static UserDataBehaviour* GetUserData();   // may be none
    static bool IsLoaded();
    static WorldLevelIndex GetMax();     // the furthest level that is unlocked
    static int GetMaxEngagedLevel();     // the highest that was ever started, from 1
    static bool IsAtEndOfCurrentContent();
    static bool IsAdOriented();
    static bool IsPayer();
    static bool PlaysShortCities();
    static std::string GetTestedCityName(const std::string& cityName);   // a test may give a city other levels

    static std::vector<std::string> GetOwnedTileSets();

    static int GetSelectedCity();        // for as long as the game runs
    static int GetSelectedTileSet();     // the same
    static int GetUserSelectedTileSet();

    static int GetTier(TierType type);                       // of what the player buys
    static std::optional<int> GetGoodCount(GoodType type);   // none of goods that are no count
    static std::map<int, int> GetMissingSouvenirs(const ContentContainer::City& city, int gateIndex);   // by index

    static bool IsUpdateRequired();      // to this version of the game
    static void SetUpdateRequired(bool isRequired);
    static void GiveDefaultTileSet(int id);
    static void ResetSelectedTileSet();
};

}  // namespace Corvex
