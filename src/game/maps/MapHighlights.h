#pragma once

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

class LevelMapBehaviour;

// Marks levels that the player looks for, in front of a darker map: for a daily challenge, for more stars, or for the
// souvenirs that a gate wants.
class MapHighlights : public Engine::Component {
public:
    bool IsHighlighting() const { return isHighlighting; }
    void Close() { isHighlighting = false; }

    void ShowCollection() {}
    void CloseCollection() {}
    void StartPressTicketFtue() {}

private:
    bool isHighlighting = false;
};

}  // namespace Corvex
