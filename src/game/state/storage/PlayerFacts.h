#pragma once

#include "engine/scene/Component.h"
#include "game/config/ports/IPlayerFacts.h"

namespace Corvex {

class UserDataBehaviour;

// Provides facts about the player to the configuration. For example, Fits() tells whether the player belongs to the
// segment for which an entry is meant. The code for these rules is in SegmentationRules.cpp.
class PlayerFacts : public Engine::Component, public IPlayerFacts {
public:
    bool IsLoaded() const override;
    bool Fits(const SegmentationData& rule) const override;

    WorldLevelIndex GetMax() const override;
    int GetMaxEngagedLevel() const override;
    bool IsAtEndOfCurrentContent() const override;
    bool IsAdOriented() const override;
    int GetTier(TierType type) const override;

    bool IsMemberOf(const std::string& clubId) const override;
    bool PlaysShortCities() const override;
    std::string GetTestedCityName(const std::string& cityName) const override;
    int GetSelectedCity() const override;
    int GetSelectedTileSet() const override;
    int GetUserSelectedTileSet() const override;
    std::vector<std::string> GetOwnedTileSets() const override;
    void GiveDefaultTileSet(int id) override;
    void ResetSelectedTileSet() override;

    bool IsUpdateRequired() const override;
    void SetUpdateRequired(bool isRequired) override;

private:
    static UserDataBehaviour& GetUser();
};

}  // namespace Corvex
