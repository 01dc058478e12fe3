#pragma once

#include "game/lessons/LevelLesson.h"
#include "game/tutorials/EntryTutorials.h"

namespace Corvex {

// A lesson that begins in the popup before its level: the level's goals pulse, and the player is shown where he starts it.
class EntryLesson : public LevelLesson {
protected:
    struct Opening {
        double pause;
        const char* text;
        float y;
        FTUEAnchorPosition arrowFrom;
    };
    CommandEnumerator Open(PlayPopupFTUE popup, Opening opening);   // until he has pressed Play

private:
    Scope Pulse(Object object);
};

}  // namespace Corvex
