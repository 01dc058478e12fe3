#pragma once

#include <functional>

#include "game/maps/world/GenericSign.h"

namespace Corvex {

class TournamentHandler;

// The sign of a city on the world map. Shows how many of the city's stars the player has, and a stamp for each claimed landmark.
class CitySign : public GenericSign {
public:
    std::string GetCityName() const override;

    // StampEffect calls these functions on a copy of the sign, to show how a new stamp appears.
    void PrepareForNewStamp(int landmarkIndex);
    void StampAnimation(std::function<void()> callback, int landmarkIndex);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdateCitySign() override;
    CommandLibrary::CommandEnumerator FadeTextsIn() override;

private:
    struct Progress {
        int stars = 0, maximum = 0;

        float GetShare() const { return maximum > 0 ? static_cast<float>(stars) / static_cast<float>(maximum) : 0; }
    };
    void RememberColouredBadges();
    void ShowProgress();
    void ShowBar(const Progress& progress, Engine::Text& text, Engine::Transform& bar, float fullScale) const;
    void ShowStamps();

    Engine::Handle<Engine::Text> starProgressText, blueStarProgressText;
    Engine::Handle<Engine::Transform> starProgress, blueStarProgress;   // horizontal scale shows the progress
    Engine::Handle<Engine::SceneObject> blueStarObject;                 // shown while a tournament counts blue stars in this city
    Engine::Handle<Engine::SceneObject> seperator, friends;
    std::vector<Engine::Handle<Engine::SpriteRenderer>> cityLandmarkBadgesInactive, cityLandmarkBadgesActive;
    Engine::SpriteRef cityLandmarkBadgeLocked;
    std::vector<Engine::SpriteRef> colouredBadges;
    float fullBarScale = 0, fullBlueBarScale = 0;
};

}  // namespace Corvex
