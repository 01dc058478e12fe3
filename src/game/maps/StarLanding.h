#pragma once

#include <vector>

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandQueue.h"
#include "game/state/trees/ProgressStruct.h"

namespace Corvex {

class LevelButton;
class NewLevelStar;

// The stars of a level just won, golden and blue: hidden on its button until they have flown there, then landing one by one.
// The player has them already.
class StarLanding : public Engine::Component {
public:
    void Hide(LevelButton& button, const ProgressStruct& progress);
    void LandGolden() { Land(golden); }   // when the rewards' stars have arrived
    void LandBlue() { Land(blue); }
    void Settle();                        // all are seen, wherever they were on their way

    bool IsOver() const { return golden.images.empty() && blue.images.empty(); }

    void Describe(Engine::Fields& fields) override;

private:
    struct Stars {
        std::vector<Engine::Handle<Engine::SceneObject>> images;   // hidden until then
        int first = 0;                                             // the index of the first one
        Engine::RunningRoutine landing;
    };

    void Land(Stars& stars);
    CommandLibrary::CommandEnumerator ShowLanding(Stars& stars);

    Engine::Handle<NewLevelStar> newLevelStar;
    Stars golden, blue;
};

}  // namespace Corvex
