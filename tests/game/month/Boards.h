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

// A board that is as it was looks as it did, whatever has lain over it in the meantime: a popup, a lesson, a power-up that he has put
// away or undone. And what he sees around the tiles when a level begins is all that stays there.
class Boards {
public:
    std::vector<std::string> Look(double passed);   // after each frame; a line for each difference

private:
    static Engine::Handle<Zuzivaz::GameController> FindCalm();   // nothing moves, and nothing lies over it

    Engine::Handle<Zuzivaz::GameController> board;
    vn::analytics::event::UUID level;
    double calm = 0;                       // since when, in seconds
    Sight now, first;
    std::map<std::string, Sight> known;    // of this level, by what makes it what it is
};

}  // namespace Corvex
