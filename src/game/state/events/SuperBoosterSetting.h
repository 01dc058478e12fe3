#pragma once

#include <string>
#include <string_view>

#include "game/state/liveops/EventSetting.h"

namespace Corvex {

// After a certain number of wins, the player gets a super booster, for example a bomb with a larger blast. They keep it
// until they fail to win a level. Then they have to earn it again. The configuration determines how often that is
// possible.
class SuperBoosterSetting : public EventSettingOf<SuperBooster> {
public:
    explicit SuperBoosterSetting(UserProgress& progress);

    bool IsActive() const;
    int GetWinsToActivate() const;
    bool IsActivatedForBooster(std::string_view name) const;   // ignores upper and lower case
    std::string GetSuperBoosterName() const;
    bool GetShowLosingBooster() const { return GetBoosterActivated() || showLosingProgress.GetValue(); }
    void ClearLosingBooster() { showLosingProgress.SetValue(false); }
    bool IsEventOver() const { return !GetCurrentConfig() && GetEndPopupPending(); }

    void HandleLevelStart(const Zuzivaz::LevelContext&, const Zuzivaz::LevelData&) override { ClearLosingBooster(); }
    void HandleLevelQuit(LeaveLevelType leaveType, const Zuzivaz::LevelContext& context, const Zuzivaz::LevelData& level) override;
    void HandleUnfinishedLevel() override;
    float DrawDifficultyModifier();        // call this when a level starts: it marks the booster as used in this level
    void IncreaseCurrentWins();
    void RemoveBooster();
    void RequestEndPopupIfOver();          // does nothing if the event is still running
    void MarkProgressAsSeen();

    void SetBoosterActivated(bool activated);   // if the super booster is the storm, also grants or removes storms
    bool GetBoosterActivated() const { return boosterActivated.GetValue(); }
    void EndForPlayer();                   // call this when the player can't earn the booster again

    void Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;
    void Deactivate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;

    // The player earns a super booster by winning several levels, keeps it until they lose a level, and can then earn it again.
    PROPERTY(int, CurrentWins, currentWins)                          // levels won towards the next super booster
    PROPERTY(int, ActivationIndex, activationIndex)                  // the player's place in a list: see GetWinsToActivate()
    PROPERTY(std::string, CurrentBoosterType, currentBoosterType)    // "Bomb" or "Storm"
    PROPERTY(bool, HasSeenIntro, hasSeenIntro)                       // true if the player has seen the popup about the event
    PROPERTY(bool, HasSeenActivation, hasSeenActivation)             // true if the popup has shown the current super booster
    PROPERTY(bool, HasNewsForMap, showMenuProgress)                  // true if the button on the map has to show a new win
    PROPERTY(bool, BoosterIsActiveInLevel, boosterIsActiveInLevel)   // true in a level in which the player has it
    // Some events only allow a certain number of super boosters. When the player has lost the last one, IsUsedUp becomes true.
    // Then a popup tells them that the event is over. After that, IsEventCompleted() is true, and EndPopupPending is false.
    PROPERTY(bool, IsUsedUp, isUsedUp)
    PROPERTY(bool, EndPopupPending, endPopupPending)   // true from the start of the event until the player has seen this popup
    bool IsEventCompleted() const { return isEventCompleted.GetValue(); }

    bool requireVisualUpdate = false;   // true if there is a change for the map to show; at the moment, the map doesn't use this

private:
    void UpdateStorms(bool activated) const;
    bool HasActivationsLeft() const;
    void ContinueAfterLastActivation(const SuperBooster& event);
    void TrackEventBoosterActivated(bool activated);

    Setting<int> currentWins{"currentNode", 0};
    Setting<int> activationIndex{"currentWinIndex", 0};
    Setting<int> winsAfterBoosterWasActivated{"winsAfterBoosterWasActivated", 0};
    Setting<int> lastSeenWins{"lastSeenWins", 0};
    Setting<int> lastSeenActivationIndex{"lastSeenWinIndex", 0};
    Setting<std::string> currentBoosterType{"currentBoosterType", "Bomb"};
    Setting<bool> hasSeenIntro{"hasSeenIntro", false};
    Setting<bool> hasSeenActivation{"hasSeenActivation", false};
    Setting<bool> isEventCompleted{"isEventCompleted", false};
    Setting<bool> boosterActivated{"boosterActivated", false};
    Setting<bool> showMenuProgress{"showMenuProgress", false};
    Setting<bool> usesRepeatedList{"repeatConfig", false};   // see GetWinsToActivate()
    Setting<bool> isUsedUp{"maxActivations", false};
    Setting<bool> showLosingProgress{"showLosingProgress", false};
    Setting<bool> endPopupPending{"endPUPending", false};
    Setting<bool> boosterIsActiveInLevel{"boosterIsActiveInLevel", false};
};

}  // namespace Corvex
