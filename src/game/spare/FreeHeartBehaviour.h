#pragma once

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/ads/buttons/RewardedAdButton.h"

namespace Corvex::Zuzivaz {

// Offers the free life for a video on screens that don't contain the shop.
class FreeHeartBehaviour : public Engine::Component {
public:
    void OnFreeHeartButtonPressed();
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    Engine::Handle<Engine::Text> descriptionText;
    Engine::Handle<Engine::Button> button;
    Engine::Handle<RewardedAdButton> adBehaviour;
};

}  // namespace Corvex::Zuzivaz
