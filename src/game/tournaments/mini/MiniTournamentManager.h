#pragma once

#include <optional>
#include <vector>

#include "engine/scene/Component.h"
#include "game/config/records/Bundle.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/popups/framework/PopupData.h"
#include "game/state/events/MiniTournamentSetting.h"
#include "game/tournaments/mini/Bot.h"

namespace Corvex {

// Runs the event in which the player races against computer-controlled boats. A race ends when the player or a boat has
// won enough levels, or when the player loses a level. Then the next race begins with new boats. The end of a race also
// resets HasSeenIntro in the saved data, so if the game is closed, the next race begins on the next visit to the map.
//
// Rewards are granted and saved before the end of a race is shown. So if the game is closed while the player watches,
// the event continues with the next race.
class MiniTournamentManager : public Engine::Component {
public:
    using CommandEnumerator = CommandLibrary::CommandEnumerator;

    struct StageEnd {
        int stage = 0;
        bool playerWin = false;
        std::string reward;   // ID of the reward's bundle; empty if there is no reward
        Bundle goods = {};    // what the player received
    };

    CommandEnumerator ShowOnMap(bool levelMapReady);                    // called when the event may show popups on the map
    CommandEnumerator ComeBack(std::optional<LeaveLevelType> leaveType);       // called when the player returns from a level
    bool CanLoseInLevel() const;
    CommandEnumerator LoseInLevel();   // called after a lost level, before the player tries again
    CommandEnumerator ShowMiniTournamentProgress();                            // introduces the next race, if it is due

    // These functions only change the saved state. They show nothing.
    void StartRace();
    StageEnd RecordRaceEnd();   // ends the race after the player or a boat has reached the finish
    void RecordLostRace();      // ends the race after the player has lost a level

    std::vector<Bot> GetCurrentStageBots() const;   // empty if the player has declined to race
    static bool DrawIsWinFavorable(int winPercentage);

    static MiniTournamentSetting& GetSetting();

protected:
    void OnUpdate() override;

private:
    bool IsOver() const;      // true if the event has ended, so that no race can follow
    bool IsRacing() const;
    CommandEnumerator EndRaceAfterLevel(std::optional<LeaveLevelType> leaveType);
    void EndRaceAndShowResult();
    CommandEnumerator ShowRaceEnd(StageEnd end);
    CommandEnumerator ShowFinish(StageEnd end);
    CommandEnumerator ShowResult(StageEnd end);
    CommandEnumerator CloseRaceAfter(double seconds);
    CommandEnumerator WaitUntilRaceEndIsSeen();
    CommandEnumerator StartOrEndRace();
    CommandEnumerator ShowTournamentEnd();
    CommandEnumerator Introduce(bool fromGamePlay);

    Engine::RunningRoutine raceEndShow;   // shows the player how the last race has ended
};

}  // namespace Corvex
