#pragma once

#include "engine/text/Text.h"
#include "engine/ui/Button.h"

namespace Corvex::Zuzivaz {

// Offers gold for watching a video. This button is on the map and in the popup
// before a level. Only players who have never paid see it.
class MapAdButton : public Engine::Component {
public:
    void SetFTUEMode(bool active);   // hides the button during a tutorial

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override { UpdateButton(); }

private:
    void UpdateButton();
    void OnPressed();

    Engine::Handle<Engine::Button> button;
    Engine::Handle<Engine::Text> adCoinText;
    bool isTutorialRunning = false;
    bool isReported = false;   // true if analytics knows that the player has seen this offer
};

}  // namespace Corvex::Zuzivaz
