#pragma once

#include "game/foundation/settings/SettingsDict.h"
#include "game/state/events/BotSetting.h"
#include "game/state/liveops/EventSetting.h"
#include "game/words/GiftType.h"

namespace Corvex {

struct Bundle;

// A race against boats, in three stages: who first wins so many levels in a row. Here is how it stands, and which levels
// count; MiniTournamentManager runs it.
class MiniTournamentSetting : public EventSettingOf<MiniTournament> {
public:
    using StageConfig = MiniTournament::StageConfig;

    explicit MiniTournamentSetting(UserProgress& progress);

    const StageConfig* GetCurrentStage() const;    // null without a configuration
    int GetLastStage() const;                      // which is raced again and again
    bool IsActive() const;                         // only with a network

    PROPERTY(int, PlayerCurrentStreak, playerCurrentStreak)
    PROPERTY(int, PlayerCurrentStage, playerCurrentStage)
    PROPERTY(bool, WonGrandPrize, wonGrandPrize)
    PROPERTY(bool, HasSeenIntro, hasSeenIntro)     // of the race that runs
    PROPERTY(bool, IsWinFavorable, isWinFavorable)
    PROPERTY(bool, IsEventCompleted, isEventCompleted)
    PROPERTY(bool, HasSeenEventCompleted, hasSeenEventCompleted)
    PROPERTY(bool, ShowMenuProgress, showMenuProgress)
    PROPERTY(bool, InfoOnceShown, infoOnceShown)
    PROPERTY(bool, Won, won)                       // the race, before any boat: whichever arrives later has lost
    PROPERTY(int, ReceivedConsolationCount, consolationPrizeCount)
    PROPERTY(bool, OptOut, optOut)                 // the player doesn't want to race
    PROPERTY(bool, IsFinalStageRepeat, isFinalStageRepeat)

    // As it was when the race began.
    PROPERTY(int, MinLevelConsolation, minLevelConsolation)
    PROPERTY(int, MaxConsolationCount, maxConsolationCount)
    PROPERTY(std::string, ConsolationReward, consolationReward)
    bool CanReceiveConsolationPrize() const;       // as it is now
    // To be shown; nothing if the configuration lacks it for a while: then it is owed.
    Bundle GrantPrize(const std::string& bundleId, bool isWinner);
    static GiftType GetBox(int stage);

    // How many wins each was last shown with.
    PROPERTY(int, PlayerLastSeenPosition, playerLastSeenPosition)
    SettingsDict<Setting<int>>& GetBotLastSeenPositions() { return botLastSeenPositions; }

    const SettingsDict<BotSetting>& GetBotData() const { return botData; }   // by their numbers
    BotSetting& AddBot(int botNumber) { return botData[botNumber]; }
    void ClearBots();

    // Whether enough levels were won for the stage that runs.
    bool HasReachedFinish() const;
    bool HasBoatReachedFinish() const;

    void Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;
    void Deactivate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;
    void GoOn(const CorvexConfigurable& event) override;
    void HandleLevelStart(const Zuzivaz::LevelContext& context, const Zuzivaz::LevelData& level) override;
    void HandleLevelQuit(LeaveLevelType leaveType, const Zuzivaz::LevelContext& context, const Zuzivaz::LevelData& level) override;
    void TrackStageEnd(int streak, int stage, const std::string& result, const std::string& reasonForLosing, bool streakLoss,
                       bool eventEndShown);

    Engine::Event<> refreshStreakEvent;   // whoever shows the race does so anew
    void RefreshEvent() { refreshStreakEvent(); }

    // For as long as the game runs.
    bool canProcess = false;              // boats are watched: the map is there, and no level runs
    bool showEndProcess = false;          // the event is over, and the player doesn't know yet
    bool withInEventPU = false;

private:
    bool CanIncreaseStreak(const Zuzivaz::LevelContext& context, const Zuzivaz::LevelData& level) const;

    bool canIncreaseStreak = false;       // in the level that runs

    Setting<bool> isAvailable{"isAvailable", false};   // of a former version, as is the next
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
