#pragma once

#include "game/lessons/LevelLesson.h"
#include "game/tutorials/EntryTutorials.h"

namespace Corvex {

// A lesson that begins in the popup before its level, where the level's goals pulse and an arrow points at the play button.
class EntryLesson : public LevelLesson {
protected:
    struct Opening {
        double pause;   // in seconds, before the speech bubble appears
        const char* text;
        float y;        // preferred height of the speech bubble
        FTUEAnchorPosition arrowFrom;
    };
    // Waits until the player has pressed Play. The parameters are controls of the popup before the level.
    CommandEnumerator ExplainGoals(Handle<Engine::Button> playButton, Object goalIndicators, Opening opening);

private:
    Scope Pulse(Object object);
};

}  // namespace Corvex
