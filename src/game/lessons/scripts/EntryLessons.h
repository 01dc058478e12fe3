#pragma once

#include "game/lessons/LevelLesson.h"
#include "game/tutorials/EntryTutorials.h"

namespace Corvex {

// A lesson that begins in the popup before its level, where the level's goals pulse and an arrow points at the play button.
class EntryLesson : public LevelLesson {
protected:
    struct Speech {
        double pauseBefore;             // in seconds
        const char* text;
        float bubbleY;                  // preferred height of the speech bubble
        FTUEAnchorPosition arrowFrom;   // the side from which an arrow points at the play button
    };
    // Waits until the player has pressed Play. The first two parameters are parts of the popup before the level.
    CommandEnumerator ExplainGoals(Handle<Engine::Button> playButton, Object goalIndicators, Speech speech);

private:
    Scope Pulse(Object object);
};

}  // namespace Corvex
