#pragma once

#include "engine/text/Text.h"
#include "engine/ui/Button.h"

namespace Corvex::Zuzivaz {

// Offers gold for a video on the map and before a level, to players who have never paid.
class MapAdButton : public Engine::Component {
public:
    void SetFTUEMode(bool active);   // hides it during a tutorial

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override { UpdateButton(); }

private:
    void UpdateButton();
    void OnPressed();

    Engine::Handle<Engine::Button> button;
    Engine::Handle<Engine::Text> adCoinText;
    bool fTUEMode = false;
    bool isReported = false;   // he has seen this offer
};

}  // namespace Corvex::Zuzivaz
