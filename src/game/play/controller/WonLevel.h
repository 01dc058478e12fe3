#pragma once

#include "game/play/popups/PopupWinCeremony.h"

namespace Corvex {
class LevelSetting;
class UserDataBehaviour;
class WorldSetting;
enum class TournamentTypes;
}  // namespace Corvex

namespace Corvex::Zuzivaz {

class GameController;

// Writes a won level into the player's records and into the events that count wins, and tells the ceremony what
// changed.
class WonLevel {
public:
    explicit WonLevel(const GameController& controller);

    WinPuData Record();

private:
    // What the map showed of the level. An event's level, or a developer's, has nothing there.
    struct Records {
        int stars = 0, worldStars = 0, blueStars = 0, maxScore = 0;
        int winCount = 0, loses = 0;
    };
    Records Read() const;

    void CountBoosters();
    void CountForMicroEvents();
    void UnlockNext();
    void PlayTileSetLevel();
    void ReportScore();
    void RecordFirstWin();
    void Participate(TournamentTypes type);
    void CountStars();
    void CollectBattlePassPoints();

    const GameController& controller;
    UserDataBehaviour& userData;
    WorldSetting& world;
    LevelSetting& record;
    const int score, stars;
    const Records before;
    ProgressStruct progress;
};

}  // namespace Corvex::Zuzivaz
