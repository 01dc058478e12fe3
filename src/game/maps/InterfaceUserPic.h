#pragma once

#include "engine/scene/Component.h"
#include "game/content/PlayerImage.h"

namespace Corvex {

// Shows the picture of the player's profile beside their figure on the map.
class InterfaceUserPic : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override;

private:
    Engine::Handle<UI::PlayerImage> playerImage;
};

}  // namespace Corvex
