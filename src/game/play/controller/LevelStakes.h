#pragma once

#include "game/play/popups/LosingContent.h"

namespace Corvex::Zuzivaz {

class GameController;

// What the player loses by giving up now.
class LevelStakes {
public:
    explicit LevelStakes(const GameController& controller) : controller(controller) {}

    LosingContent GetLosingContent() const;

private:
    int GetLostBPPoints() const;
    int GetLostEOCScore() const;

    const GameController& controller;
};

}  // namespace Corvex::Zuzivaz
