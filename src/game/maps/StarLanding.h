#pragma once

#include <vector>

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandQueue.h"
#include "game/state/trees/ProgressStruct.h"

namespace Corvex {

class LevelButton;
class NewLevelStar;

// Lets the new golden and blue stars land on the button of the level that was just won. HideNewStars() hides them on the button,
// and LandGolden() and LandBlue() show them one by one.
class StarLanding : public Engine::Component {
public:
    void HideNewStars(LevelButton& button, const ProgressStruct& progress);
    void LandGolden() { Land(golden); }   // call this when the flying stars have arrived at their counter
    void LandBlue() { Land(blue); }
    void Settle();                        // shows all stars at once, without an animation

    Engine::Handle<Engine::Transform> GetPlaceOfFirstStar() const;   // where the first new golden star lands; null if there is none
    bool IsOver() const { return golden.images.empty() && blue.images.empty(); }

    void Describe(Engine::Fields& fields) override;

private:
    struct Stars {
        std::vector<Engine::Handle<Engine::SceneObject>> images;   // images of the new stars, which are hidden until they land
        int firstIndex = 0;                                        // index of the first new star on the button, from 0 to 2
        Engine::RunningRoutine landing;
        bool areBlue = false;
    };

    void Land(Stars& stars);
    Engine::Handle<NewLevelStar> AddEffect(const Engine::Handle<LevelButton>& button) const;
    CommandLibrary::CommandEnumerator ShowLanding(Stars& stars);

    Engine::Handle<NewLevelStar> newLevelStar;
    Stars golden, blue = {.areBlue = true};
};

}  // namespace Corvex
