#pragma once

#include "engine/scene/Component.h"
#include "game/tutorials/FTUEManager.h"

namespace Engine {
class Button;
class Toggle;
}

namespace Corvex {

// Parameters of the tutorials on the map and in its menu. GetFirst() returns the control that the tutorial points at first. The
// tutorial only starts if the player can tap that control.
struct StartGameFTUE : MapFTUE {
    const auto& GetFirst() const { return levelButton; }

    Engine::Handle<Engine::Button> levelButton;
    Engine::Handle<Engine::SceneObject> avatarObject;
};

struct MenuButtonFTUE : MapFTUE {
    const auto& GetFirst() const { return button; }

    Engine::Handle<Engine::Button> button;
};
struct TicketFTUE : MenuButtonFTUE {};   // the button is the next gate's ticket
struct ClosedBarrierReachedFTUE : TicketFTUE {};
struct OpenGateFTUE : TicketFTUE {};
struct ClickTicketUiFTUE : TicketFTUE {};
struct LandMarkFixedFTUE : MenuButtonFTUE {};
struct SelfieFTUE : MenuButtonFTUE {};
struct ClubFTUE : MenuButtonFTUE {};
struct EOCFTUE : MenuButtonFTUE {   // the button starts the next level
    Engine::Handle<Engine::SceneObject> eocRankingContainer;
};

struct DogFTUE : MapFTUE {
    Engine::Handle<Engine::SceneObject> dog;
};

struct WorldUnlockedFTUE {   // not a MapFTUE, because the world map already has the player's attention
    const auto& GetFirst() const { return button; }

    Engine::Handle<Engine::Button> button;   // the new city's sign
};

struct ProfileFTUE : MapFTUE {
    const auto& GetFirst() const { return settingsButton; }

    Engine::Handle<Engine::Toggle> settingsButton;
    Engine::Handle<Engine::Button> infoButton;
    Engine::Handle<Engine::Button> profileButton;   // set by PopupSettings when it has opened
};

}  // namespace Corvex
