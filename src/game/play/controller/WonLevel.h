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

// Records a won level in the player's progress and in the events that count wins. Returns what has changed, for the popup
// that celebrates the win.
class WonLevel {
public:
    explicit WonLevel(const GameController& controller);

    WinPuData Record();

private:
    // The player's results in this level, before or after the win. Stars and scores are 0 for levels that don't count for the map.
    struct Results {
        int stars = 0, worldStars = 0, blueStars = 0, maxScore = 0;
        int winCount = 0, loses = 0;

        bool HasWonOnMap() const { return maxScore > 0; }
    };
    Results ReadResults() const;

    void PrepareStarsForMap();
    WinPuData DescribeWin() const;
    void CountWinsWithBoosters();
    void CountForMicroEvents();
    void UnlockNext();
    void ChooseFreeGift();
    void RecordTileSetLevel();
    void ReportScore();
    void RecordFirstWin();
    void RegisterFor(TournamentTypes type);
    void CountStarsForEvents();
    void CollectBattlePassPoints();

    const GameController& controller;
    UserDataBehaviour& userData;
    WorldSetting& world;
    LevelSetting& levelRecord;
    const int score, stars;
    const Results resultsBefore;
    ProgressStruct progress;
};

}  // namespace Corvex::Zuzivaz
