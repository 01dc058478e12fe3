#pragma once

#include "game/maps/hud/MapWidget.h"

namespace Corvex {

// Counts the stars for the city's next landmark. When there are enough, a tap claims the landmark. Before that, a tap leads to
// levels in which the player can get more stars.
class InterfaceLandmarkUi : public MapWidget {
public:
    static const Engine::Handle<InterfaceLandmarkUi>& GetInstance() { return instance; }   // null before the map is created

    bool IsClaimable() const { return isClaimable; }

    void Refresh() override;
    void AddStar() { animator->SetTrigger("NewStar"); }   // plays the animation of a star that arrives

    void OnButtonPressed() override;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    static inline Engine::Handle<InterfaceLandmarkUi> instance;

    void SetStarCount(int count);
    void ShowStarCountWithout(int starsOnTheWay);
    std::string GetLandmarkName() const;
    void Claim();

    Engine::Handle<Engine::Text> descriptionText;
    int currentLandmarkIndex = -1;
    int amount = 0, goal = 0;
    bool isClaimable = false;
};

}  // namespace Corvex
