#pragma once

#include "game/play/popups/LosingContent.h"

namespace Corvex::Zuzivaz {

class GameController;

// Finds out what the player would lose by giving up the level now.
class LevelStakes {
public:
    explicit LevelStakes(const GameController& controller) : controller(controller) {}

    LosingContent GetLosingContent() const;

private:
    int GetLostBattlePassPoints() const;
    int GetReachedEOCPoints() const;

    const GameController& controller;
};

}  // namespace Corvex::Zuzivaz
