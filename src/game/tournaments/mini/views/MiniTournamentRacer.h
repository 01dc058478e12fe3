#pragma once

#include <string>

#include "engine/animation/Animator.h"
#include "engine/graphics/Image.h"
#include "engine/text/Text.h"

namespace Corvex {

// One boat of the race, with who steers it. It sails on when it has won more than was last shown.
class MiniTournamentRacer : public Engine::Component {
public:
    void UpdateAndTruncateName(const std::string& value, int profileId);   // an empty one changes nothing

    void ResetPosition(int previousWins);      // at once
    void AnimatePosition(int previousWins);    // if there is anything new
    int GetShownWins() const { return std::min(wins, maxWins); }   // nobody sails beyond the finish

    int wins = 0, maxWins = 15;
    bool wonRace = false;
    std::function<void(bool isPlayer)> onWin;  // once it is there

    void Describe(Engine::Fields& fields) override;

private:
    float GetHeight(int count) const;
    Engine::Routine Sail();

    Engine::Handle<Engine::Image> profilePicture;
    Engine::Handle<Engine::Text> playerNameText, winsText;
    Engine::Handle<Engine::Transform> backpack;   // what sails
    Engine::Handle<Engine::Animator> animator;
    int truncateLength = 9;
    float minHeight = 0, maxHeight = 0;
    bool isPlayer = false;
    Engine::RunningRoutine sailing;
};

}  // namespace Corvex
