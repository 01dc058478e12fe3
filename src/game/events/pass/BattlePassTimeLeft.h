#pragma once

#include "engine/text/Text.h"

namespace Corvex {

// Tells how long the city pass still runs. Without one, the text stays as it was.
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
