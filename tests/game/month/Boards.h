#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/core/Object.h"
#include "game/month/Sight.h"
#include "sdk/analytics/EventTypes.h"

namespace Corvex {

namespace Zuzivaz {
class GameController;
}

// Checks that a board looks the same whenever it has the same state, for example after a popup, a lesson, or a power-up that was
// put away or undone. Around the tiles, nothing may appear that wasn't there when the level began.
class Boards {
public:
    // Call this after each frame. Returns a line for each difference, and for each tile that is partly off the screen. In these
    // lines, "here" is the board now, and "there" an earlier moment with the same state.
    std::vector<std::string> Look(double passed);

private:
    static Engine::Handle<Zuzivaz::GameController> FindCalm();   // null if anything moves, is selected or covers the board

    Engine::Handle<Zuzivaz::GameController> board;
    vn::analytics::event::UUID level;
    double calm = 0;                       // seconds without movement
    Sight now, first;                      // the current look, and the first one in this level
    std::map<std::string, Sight> known;    // what the board looked like in each of its states in this level
};

}  // namespace Corvex
