#pragma once

#include "game/foundation/settings/SettingsDict.h"
#include "game/state/events/BotSetting.h"
#include "game/state/liveops/EventSetting.h"
#include "game/words/GiftType.h"

namespace Corvex {

struct Bundle;

// The regatta, a race against computer-controlled boats in three stages. Each stage is won by whichever boat first has a
// certain number of wins in a row. This class stores the state of the race, and decides which levels
// advance the player's boat. MiniTournamentManager runs the race.
class MiniTournamentSetting : public EventSettingOf<MiniTournament> {
public:
    using StageConfig = MiniTournament::StageConfig;

    explicit MiniTournamentSetting(UserProgress& progress);

    const StageConfig* GetCurrentStage() const;    // null if there is no configuration
    int GetLastStage() const;                      // index of the last stage; players who win it play it again
    bool IsActive() const;                         // false without a network connection

    PROPERTY(int, PlayerCurrentStreak, playerCurrentStreak)
    PROPERTY(int, PlayerCurrentStage, playerCurrentStage)
    PROPERTY(bool, WonGrandPrize, wonGrandPrize)
    PROPERTY(bool, HasSeenIntro, hasSeenIntro)     // the introduction to the current race
    PROPERTY(bool, IsWinFavorable, isWinFavorable)
    PROPERTY(bool, IsEventCompleted, isEventCompleted)
    PROPERTY(bool, HasSeenEventCompleted, hasSeenEventCompleted)
    PROPERTY(bool, HasNewsForMap, showMenuProgress)
    PROPERTY(bool, InfoOnceShown, infoOnceShown)
    PROPERTY(bool, Won, won)                       // whether the player has won this race; stays true if a boat arrives later
    PROPERTY(int, ReceivedConsolationCount, consolationPrizeCount)
    PROPERTY(bool, OptOut, optOut)                 // true if the player doesn't want to race
    PROPERTY(bool, IsFinalStageRepeat, isFinalStageRepeat)

    // Copied from the configuration when the race started
    PROPERTY(int, MinLevelConsolation, minLevelConsolation)
    PROPERTY(int, MaxConsolationCount, maxConsolationCount)
    PROPERTY(std::string, ConsolationReward, consolationReward)
    bool CanReceiveConsolationPrize() const;       // uses the current configuration, not these copies
    Bundle GrantPrize(const std::string& bundleId, bool isWinner);   // returns the goods, so that they can be shown
    static GiftType GetBox(int stage);

    // The number of wins that was last shown for the player and for each boat
    PROPERTY(int, PlayerLastSeenPosition, playerLastSeenPosition)
    SettingsDict<Setting<int>>& GetBotLastSeenPositions() { return botLastSeenPositions; }

    const SettingsDict<BotSetting>& GetBotData() const { return botData; }   // the keys are the numbers of the boats
    BotSetting& AddBot(int botNumber) { return botData[botNumber]; }
    void ClearBots();

    // Return true if the player, or one of the boats, has enough wins for the current stage.
    bool HasReachedFinish() const;
    bool HasOpponentReachedFinish() const;

    void Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;
    void Deactivate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;
    void HandleLevelStart(const Zuzivaz::LevelContext& context, const Zuzivaz::LevelData& level) override;
    void HandleLevelQuit(LeaveLevelType leaveType, const Zuzivaz::LevelContext& context, const Zuzivaz::LevelData& level) override;
    void TrackStageEnd(int streak, int stage, const std::string& result, const std::string& reasonForLosing,
                       bool streakLoss = false, bool eventEndShown = false);

    Engine::Event<> raceChanged;   // tells the screens that show the race to update
    void NotifyRaceChanged() { raceChanged(); }

    // Not saved
    bool canRaceEnd = false;              // if false, the race doesn't end yet when a boat reaches the finish
    bool showEndProcess = false;          // the event is over, but the player hasn't been told yet

private:
    bool CanIncreaseStreak(const Zuzivaz::LevelContext& context, const Zuzivaz::LevelData& level) const;

    bool canIncreaseStreak = false;       // true if winning the current level advances the player's boat

    Setting<bool> isAvailable{"isAvailable", false};   // this setting and the next one are unused, but still saved
    Setting<bool> isRunning{"isRunning", false};
    Setting<int> playerCurrentStreak{"playerCurrentStreak", 0};
    Setting<int> playerCurrentStage{"playerCurrentStage", 0};
    SettingsDict<BotSetting> botData{"botData"};
    Setting<bool> wonGrandPrize{"wonGrandPrize", false};
    Setting<bool> hasSeenIntro{"hasSeenIntro", false};
    Setting<bool> isWinFavorable{"isWinFavorable", false};
    Setting<bool> isEventCompleted{"isEventCompleted", false};
    Setting<bool> hasSeenEventCompleted{"hasSeenEventCompleted", false};
    Setting<bool> showMenuProgress{"showMenuProgress", false};
    Setting<bool> infoOnceShown{"infoOnlyOnceShown", false};
    Setting<bool> won{"won", false};
    Setting<int> consolationPrizeCount{"consolationPrizeCount", 0};
    Setting<int> playerLastSeenPosition{"LastPlayerPositionSeen", 0};
    SettingsDict<Setting<int>> botLastSeenPositions{"LastBotsPositionsSeen"};
    Setting<bool> optOut{"optOut", false};
    Setting<int> minLevelConsolation{"minLevelConsolation", 0};
    Setting<int> maxConsolationCount{"maxConsolationCount", 0};
    Setting<std::string> consolationReward{"consolationReward", ""};
    Setting<bool> isFinalStageRepeat{"isFinalStageRepeat", false};
};

}  // namespace Corvex
