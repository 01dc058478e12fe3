#pragma once

#include <string>

#include "engine/animation/Animator.h"
#include "engine/graphics/Image.h"
#include "engine/text/Text.h"

namespace Corvex {

// A boat in the race, with the name and picture of its owner. Each level that the owner wins moves the boat forward.
class MiniTournamentRacer : public Engine::Component {
public:
    void ShowOwner(const std::string& name, int pictureId);

    void ResetPosition(int previousWins);      // moves the boat without an animation
    void AnimateFrom(int previousWins);        // does nothing if the number of wins hasn't changed
    int GetShownWins() const { return std::min(wins, maxWins); }   // boats stop at the finish

    int wins = 0, maxWins = 15;
    bool wonRace = false;
    std::function<void(bool isPlayer)> onWin;  // called when this boat has won the race

    void Describe(Engine::Fields& fields) override;

private:
    float GetHeight(int winCount) const;
    Engine::Routine MoveBoat(float height, double seconds);
    Engine::Routine Sail();

    Engine::Handle<Engine::Image> profilePicture;
    Engine::Handle<Engine::Text> playerNameText, winsText;
    Engine::Handle<Engine::Transform> backpack;   // the part that moves towards the finish
    Engine::Handle<Engine::Animator> animator;
    int truncateLength = 9;
    float minHeight = 0, maxHeight = 0;
    bool isPlayer = false;
    Engine::RunningRoutine sailing;
};

}  // namespace Corvex
