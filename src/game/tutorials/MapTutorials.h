#pragma once

#include "engine/scene/Component.h"

namespace Engine {
class Button;
class Toggle;
}

namespace Corvex {

// What the tutorials of the map and its menu are handed.
struct StartGameFTUE {
    Engine::Handle<Engine::Button> levelButton;
    Engine::Handle<Engine::SceneObject> avatarObject;
};

// These begin with something to press.
struct MenuButtonFTUE {
    Engine::Handle<Engine::Button> button;
};
struct TicketFTUE : MenuButtonFTUE {};   // of the next gate
struct ClosedBarrierReachedFTUE : TicketFTUE {};
struct OpenGateFTUE : TicketFTUE {};
struct ClickTicketUiFTUE : TicketFTUE {};
struct LandMarkFixedFTUE : MenuButtonFTUE {};
struct SelfieFTUE : MenuButtonFTUE {};
struct WorldUnlockedFTUE : MenuButtonFTUE {};   // the new city's sign
struct ClubFTUE : MenuButtonFTUE {};
struct EOCFTUE : MenuButtonFTUE {               // the next level's
    Engine::Handle<Engine::SceneObject> eocRankingContainer;
};

struct DogFTUE {};

struct ProfileFTUE {
    Engine::Handle<Engine::Toggle> settingsButton;
    Engine::Handle<Engine::Button> infoButton;
    Engine::Handle<Engine::Button> profileButton;   // from the settings, when they have opened
};

}  // namespace Corvex
