#pragma once

#include "engine/scene/Component.h"
#include "game/tutorials/FTUEManager.h"

namespace Engine {
class Button;
class Toggle;
}

namespace Corvex {

// What the tutorials of the map and its menu are handed. Here as elsewhere, the first of it is what they point at first.
struct StartGameFTUE : MapFTUE {
    const auto& GetFirst() const { return levelButton; }

    Engine::Handle<Engine::Button> levelButton;
    Engine::Handle<Engine::SceneObject> avatarObject;
};

// These begin with something to press.
struct MenuButtonFTUE : MapFTUE {
    const auto& GetFirst() const { return button; }

    Engine::Handle<Engine::Button> button;
};
struct TicketFTUE : MenuButtonFTUE {};   // of the next gate
struct ClosedBarrierReachedFTUE : TicketFTUE {};
struct OpenGateFTUE : TicketFTUE {};
struct ClickTicketUiFTUE : TicketFTUE {};
struct LandMarkFixedFTUE : MenuButtonFTUE {};
struct SelfieFTUE : MenuButtonFTUE {};
struct ClubFTUE : MenuButtonFTUE {};
struct EOCFTUE : MenuButtonFTUE {               // the next level's
    Engine::Handle<Engine::SceneObject> eocRankingContainer;
};

struct DogFTUE : MapFTUE {
    Engine::Handle<Engine::SceneObject> dog;
};

struct WorldUnlockedFTUE {   // on the world map, which he has just watched
    const auto& GetFirst() const { return button; }

    Engine::Handle<Engine::Button> button;   // the new city's sign
};

struct ProfileFTUE : MapFTUE {
    const auto& GetFirst() const { return settingsButton; }

    Engine::Handle<Engine::Toggle> settingsButton;
    Engine::Handle<Engine::Button> infoButton;
    Engine::Handle<Engine::Button> profileButton;   // from the settings, when they have opened
};

}  // namespace Corvex
