#pragma once

#include "game/config/records/ContentContainer.h"
#include "game/foundation/settings/SettingsList.h"
#include "game/state/trees/CollectionSetting.h"
#include "game/state/trees/LandmarkSetting.h"
#include "game/state/trees/LevelSetting.h"

namespace Corvex {

class UserProgress;

// A city of the world map: its levels, landmarks and souvenirs. Its index is the city's id.
class WorldSetting : public IndexedSetting {
public:
    using City = ContentContainer::City;

    explicit WorldSetting(UserProgress& userProgress);

    UserProgress& GetUserProgress() const { return userProgress; }
    SettingsList<LevelSetting>& GetLevels() { return levels; }
    SettingsList<LandmarkSetting>& GetLandmarks() { return landmarks; }
    CollectionSetting& GetCollection() { return collection; }

    virtual int GetWorldId() const { return GetIndex(); }
    virtual const City* GetCity() const;           // none while the configuration doesn't know it
    virtual bool GetUnlocked();
    WorldSetting* GetPreviousWorld();
    LevelSetting& GetCurrentLevel();               // the last of those that are unlocked without a gap

    int GetCityGateCount() const;
    bool HasClaimedAllGates() const;
    int GetProgressAtGateIndex();                  // the closed gate right behind the furthest level, once won; or -1
    bool SouvenirsAvailable(int maxLevel, const City& city);
    int GetCollectablesCount() const { return collection.GetTotalCollactableCount(); }

    int GetWorldStarCount();
    int GetWorldTournamentScore(TournamentTypes type, int eventId);
    void ResetBlueStars() { ResetScores(TournamentTypes::UserBlueStar); }
    void ResetFirstWins() { ResetScores(TournamentTypes::UserFirstWins); }

protected:
    virtual const City* GetLastCity() const;       // the one before
    bool IsLastCityFinished() const;

private:
    void ResetScores(TournamentTypes type);

    UserProgress& userProgress;
    SettingsList<LevelSetting> levels{"level", [this] { return std::make_shared<LevelSetting>(*this); }};
    SettingsList<LandmarkSetting> landmarks{"landmarks"};
    CollectionSetting collection{*this};
};

}  // namespace Corvex
