#pragma once

#include "engine/scene/Component.h"

namespace Corvex::Zuzivaz::Generation {

// Marks of scenes whose content tools lay out: the map of a city, that of a short one, and a city's sign.
class GenerateCity : public Engine::Component {};

class GenerateCityMap : public GenerateCity {
public:
    virtual int GetGateCount() const { return gateCount; }
    void SetGateCount(int count) { gateCount = count; }

    void Describe(Engine::Fields& fields) override;

private:
    int buttonBottomOffset = 0;   // of the level buttons at either end
    int buttonTopOffset = 0;
    int gateCount = 3;
};

class GenerateShortCityMap : public GenerateCityMap {
public:
    int GetGateCount() const override { return 1; }
};

class GenerateCitySign : public GenerateCity {};

}  // namespace Corvex::Zuzivaz::Generation
