#pragma once

#include "game/config/records/ContentContainer.h"
#include "game/foundation/settings/SettingsList.h"
#include "game/state/trees/CollectionSetting.h"
#include "game/state/trees/LandmarkSetting.h"
#include "game/state/trees/LevelSetting.h"

namespace Corvex {

class UserProgress;

// A city on the world map, with its levels, landmarks and souvenirs. The index is the ID of the city.
class WorldSetting : public IndexedSetting {
public:
    using City = ContentContainer::City;

    explicit WorldSetting(UserProgress& userProgress);

    UserProgress& GetUserProgress() const { return userProgress; }
    SettingsList<LevelSetting>& GetLevels() { return levels; }
    SettingsList<LandmarkSetting>& GetLandmarks() { return landmarks; }
    CollectionSetting& GetCollection() { return collection; }

    virtual int GetWorldId() const { return GetIndex(); }
    virtual const City* GetCity() const;           // null if the configuration doesn't have this city
    virtual bool GetUnlocked();
    WorldSetting* GetPreviousWorld();
    LevelSetting& GetCurrentLevel();               // the last level before the first locked one

    int GetCityGateCount() const;
    bool HasClaimedAllGates() const;
    // Returns the index of the closed gate directly after the furthest level. Returns -1 if there is no such gate, or if
    // the level isn't won.
    int GetReachedGate();
    bool SouvenirsAvailable(int maxLevel, const City& city);
    int GetCollectablesCount() const { return collection.GetTotalCollactableCount(); }

    int GetWorldStarCount();
    int GetWorldTournamentScore(TournamentTypes type, int eventId);
    void ResetBlueStars() { ResetScores(TournamentTypes::UserBlueStar); }
    void ResetFirstWins() { ResetScores(TournamentTypes::UserFirstWins); }

protected:
    virtual const City* GetPreviousCity() const;       // for the Lantern Festival, this is the last city
    bool IsPreviousCityFinished() const;

private:
    void ResetScores(TournamentTypes type);

    UserProgress& userProgress;
    SettingsList<LevelSetting> levels{"level", [this] { return std::make_shared<LevelSetting>(*this); }};
    SettingsList<LandmarkSetting> landmarks{"landmarks"};
    CollectionSetting collection{*this};
};

}  // namespace Corvex
