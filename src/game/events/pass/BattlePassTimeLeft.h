#pragma once

#include "engine/text/Text.h"

namespace Corvex {

// Shows how much time is left until the city pass ends. Without a city pass, the text doesn't change.
class BattlePassTimeLeft : public Engine::Component {
public:
    static constexpr const char* TimeLeftLoc = "cityPass_endTimer";

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override { OnUpdate(); }
    void OnUpdate() override;

private:
    Engine::Handle<Engine::Text> leftTimeText;
};

}  // namespace Corvex
