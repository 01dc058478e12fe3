#pragma once

#include "game/maps/hud/MapWidget.h"

namespace Corvex {

// The way to the city's next landmark: the stars since the last one, with a gift at the end. A full one opens by a tap; before
// that a tap leads to levels that can still give stars.
class InterfaceLandmarkUi : public MapWidget {
public:
    static const Engine::Handle<InterfaceLandmarkUi>& GetInstance() { return instance; }   // none without a map

    bool IsClaimable() const { return isClaimable; }

    void Refresh() override;
    void AddStar() { animator->SetTrigger("NewStar"); }   // it has arrived

    void OnButtonPressed() override;

protected:
    void OnCreate() override;

private:
    static inline Engine::Handle<InterfaceLandmarkUi> instance;

    void SetStarCount(int count);
    void SetReducedStarCount(int countToReduce);
    std::string GetLandmarkName() const;
    void Claim();

    int currentLandmarkIndex = -1;
    int amount = 0, goal = 0;
    bool isClaimable = false;
};

}  // namespace Corvex
