#pragma once

#include "game/lessons/LevelLesson.h"
#include "game/tutorials/EntryTutorials.h"

namespace Corvex {

// A lesson that begins in the popup before its level, where the level's goals pulse and an arrow points at the play button.
class EntryLesson : public LevelLesson {
protected:
    struct Opening {
        double pause;
        const char* text;
        float y;
        FTUEAnchorPosition arrowFrom;
    };
    CommandEnumerator Open(PlayPopupFTUE popup, Opening opening);   // waits until the player has pressed Play

private:
    Scope Pulse(Object object);
};

}  // namespace Corvex
