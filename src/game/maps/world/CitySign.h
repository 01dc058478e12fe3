#pragma once

#include <functional>

#include "game/maps/world/GenericSign.h"

namespace Corvex {

class TournamentHandler;

// A city on the world map: how many of its stars the player has, and a stamp for each landmark.
class CitySign : public GenericSign {
public:
    std::string GetCityName() const override;

    // A copy of the sign shows how a new landmark's stamp comes down.
    void SetActiveAnimationMode(int landmarkIndex);
    void StampAnimation(std::function<void()> callback, int landmarkIndex);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdateCitySign() override;

private:
    struct Progress {
        int stars = 0, maximum = 0;

        float GetShare() const { return maximum > 0 ? static_cast<float>(stars) / static_cast<float>(maximum) : 0; }
    };
    void ShowProgress();
    void ShowBar(const Progress& progress, Engine::Text& text, Engine::Transform& bar, float fullWidth) const;
    void ShowStamps();

    Engine::Handle<Engine::Text> starProgressText, blueStarProgressText;
    Engine::Handle<Engine::Transform> starProgress, blueStarProgress;   // their width is the filled share
    Engine::Handle<Engine::SceneObject> blueStarObject;                 // shown while a tournament counts them here
    Engine::Handle<Engine::SceneObject> seperator, friends;
    std::vector<Engine::Handle<Engine::SpriteRenderer>> cityLandmarkBadgesInactive, cityLandmarkBadgesActive;
    Engine::SpriteRef cityLandmarkBadgeLocked;
    std::vector<Engine::SpriteRef> unlockedInactiveBadges;
    float fullWidth = 0, fullBlueWidth = 0;
};

}  // namespace Corvex
