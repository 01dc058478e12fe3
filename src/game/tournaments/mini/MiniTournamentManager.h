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

// Runs the race against boats. Each of its races is introduced and gets new boats; it ends when the player or a boat has won
// often enough, or when he loses a level. What it brings is granted and written down at once, and a race that is over has no
// introduction any more: so whatever happens while the player watches, the next start goes on with the next race.
class MiniTournamentManager : public Engine::Component {
public:
    using CommandEnumerator = CommandLibrary::CommandEnumerator;

    struct StageEnd {
        int stage = 0;
        bool playerWin = false;
        std::string reward;   // a bundle's id
        Bundle goods = {};    // of it, as they were given
    };

    CommandEnumerator CanMakeAvailable(bool levelMapReady);                    // when events have their turn on the map
    CommandEnumerator ComeBack(std::optional<LeaveLevelType> leaveType);       // from a level
    bool CanLoseInLevel() const;
    CommandEnumerator LoseInLevel();                                           // before the player tries again
    CommandEnumerator ShowMiniTournamentProgress();                            // introduces the next race, if that is due

    // The rules, without anything to see.
    void CreateBots();        // the race begins anew
    StageEnd BookStageEnd();  // by whoever is at the finish
    void BookLostRace();      // with a level

    std::vector<Bot> GetCurrentStageBots() const;   // none when the player doesn't race
    static bool CalculateWinCondition(int winPercentage);

    static MiniTournamentSetting& GetSetting();

protected:
    void OnUpdate() override;

private:
    bool IsOver() const;      // the event: no race follows, and the map tells so
    bool IsRacing() const;
    void EndStage();          // books, and begins to show it
    CommandEnumerator ShowStageEnd(StageEnd end);
    CommandEnumerator WatchRace(double seconds);
    CommandEnumerator WaitForCeremony();
    CommandEnumerator ShowRace();
    CommandEnumerator ShowTournamentEnd();
    CommandEnumerator Introduce(bool fromGamePlay);

    Engine::RunningRoutine ceremony;
};

}  // namespace Corvex
