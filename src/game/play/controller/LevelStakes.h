#pragma once

#include "game/play/popups/LosingContent.h"

namespace Corvex::Zuzivaz {

class GameController;

// What the player loses by giving up now.
class LevelStakes {
public:
    explicit LevelStakes(const GameController& controller) : controller(controller) {}

    LosingContent GetLosingContent() const;
    bool HasAnyLevelProgress(const LosingContent& content) const;

private:
    bool HasStreakProgress() const;
    bool HasLuckyStreak() const;
    bool HasSuperBoosterProgress() const;
    bool HasMinitournamentProgress() const;
    int GetLostBPPoints() const;
    int GetLostEOCScore() const;

    const GameController& controller;
};

}  // namespace Corvex::Zuzivaz
