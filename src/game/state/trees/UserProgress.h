#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <typeinfo>
#include <vector>

#include "game/foundation/settings/SettingTimestamp.h"
#include "game/foundation/settings/SettingsGenericList.h"
#include "game/state/events/DailyChallengeSetting.h"
#include "game/state/events/DeeplinkSetting.h"
#include "game/state/events/TileSetCollectionSetting.h"
#include "game/state/trees/EOCWorldSetting.h"
#include "game/state/trees/ProgressRepairData.h"
#include "game/state/trees/TileSetSetting.h"
#include "game/words/WorldLevelIndex.h"

namespace Corvex {

class EndedRuns;
class EventSetting;
class GameConfigurationWrapper;
class LateGifts;
class OnboardingPhase2ABTestSetting;
class TileSetEventSetting;
enum class RewardedVideoType;

namespace Zuzivaz {
class LevelData;
enum class BoostTypes : std::int32_t;
enum class SpecialType : std::int32_t;
struct LevelContext;
}  // namespace Zuzivaz

enum class LeaveLevelType { Lose, AbortNoMoves, AbortFromMap, Win };

// How far the player has come: cities and their levels, tile sets, tutorials, and the state of every timed event. The
// root has no name, so that its children's keys are their names alone.
class UserProgress : public Setting<> {
public:
    UserProgress();
    ~UserProgress() override;

    GameConfigurationWrapper& GetConfiguration() const;   // never kept: each reload replaces it
    void TransitionSettings();                            // takes over what former versions kept elsewhere

    // The furthest level that is unlocked.
    PROPERTY(int, MaxWorld, maxWorld)
    PROPERTY(int, MaxLevel, maxLevel)
    WorldLevelIndex GetMax() const { return {GetMaxWorld(), GetMaxLevel()}; }
    Engine::Event<Setting<>&>& MaxLevelChanged() { return maxLevel.changed; }
    int GetCurrentLevelIndex() const;                     // the same, counted over all cities
    int GetCurrentLevelNumber() const { return GetCurrentLevelIndex() + 1; }

    // The city of that level. None behind the last one, and while his own is withdrawn or shorter: he is at the end of content.
    const ContentContainer::City* GetMaxCity() const;
    void GoOnIn(int worldId);                             // from its first level on
    void RenumberCity(int by);                            // the same one, which has another number now

    // While his own city is withdrawn or ends before his place there, he plays on in the next one. He is back once it is there
    // and as long again, unless he has won something beyond.
    bool IsElsewhere() const { return !GetOwnPlace().IsFirstLevel(); }

    // The highest number of a level that was ever started, from 1. It never falls. Cities that come, go or change number all
    // levels anew, so that its place is kept, too: who wants to know whether he has been further compares that.
    int GetMaxEngagedLevel() const { return maxEngagedLevel.GetValue(); }
    void SetMaxEngagedLevel(int level, WorldLevelIndex place);
    void SetMaxEngagedLevel(int level);
    int GetLevelIndex() const { return GetMaxEngagedLevel() - 1; }
    WorldLevelIndex GetMaxEngaged() const;

    SettingsList<WorldSetting>& GetWorlds() { return worlds; }
    EOCWorldSetting& GetEOCWorld() { return eocWorld; }
    std::vector<WorldSetting*> GetAllWorlds();            // the end of content last
    WorldSetting& GetWorld(int worldId) {
        return worldId == WorldLevelIndex::endOfContentWorld ? eocWorld : worlds[worldId];
    }
    LevelSetting& GetLevel(WorldLevelIndex index) { return GetWorld(index.worldIndex).GetLevels()[index.levelIndex]; }
    WorldSetting& GetCurrentWorld();                      // the last that is unlocked
    int GetStarCount();
    int GetCollectablesCount();
    int GetTournamentScore(TournamentTypes type, int eventId, bool fromCache = false);

    void HandleLevelStart(const Zuzivaz::LevelContext& context, const Zuzivaz::LevelData& level);
    void HandleLevelQuit(LeaveLevelType leaveType, const Zuzivaz::LevelContext& context, const Zuzivaz::LevelData& level);
    bool IsPossibleMatchActive(const Zuzivaz::LevelData& level) const;

    // A won level unlocks the next one. Behind a gate that happens only when the gate is open too.
    ProgressStruct UnlockNextLevelOrWorldByLevelWon(int worldIndex, int levelIndex);
    ProgressStruct UnlockNextLevelOrWorld();
    bool IsClosedGateReached();
    bool IsFinalGateReached();
    void UnlockAllProgressBelowMaxLevel();
    ProgressRepairData Repair();                          // makes the records fit the furthest level

    // Tutorials that were played, by the names of their classes, some followed by what they were about.
    std::set<std::string> GetPlayedFTUEs() const;
    void SetPlayedFTUEs(const std::set<std::string>& played);
    Engine::Event<Setting<>&>& PlayedFTUEsChanged() { return playedFTUEs.changed; }
    bool HasPlayedPowerUpFTUE(Zuzivaz::SpecialType type) const;
    bool HasPlayedBoostFTUE(Zuzivaz::BoostTypes type) const;
    bool GetContinueFTUEPlayedSetting(const std::string& name) const { return HasPlayed("ContinueFTUE" + name); }
    void SetContinueFTUEPlayedSetting(Zuzivaz::SpecialType type, bool played);
    bool GetRewardedVideoFTUEPlayedSetting(const std::string& name) const {
        return HasPlayed("RewardedVideoFTUE" + name);
    }
    void SetRewardedFTUEPlayedSetting(RewardedVideoType type, bool played);
    void SetFTUEsToDone(int worldIndex, int levelIndex);   // all up to that level

    const std::vector<std::string>& GetOneTimePopupsSeen() const { return oneTimePopupsSeen.GetList(); }
    void SetOneTimePopupsSeen(const std::vector<std::string>& ids) { oneTimePopupsSeen.SetFromList(ids); }
    bool AlreadySeenOneTimePopup(const std::string& id) const;

    // Levels won with the help of a booster.
    int GetLevelsWonWithBoost(Zuzivaz::BoostTypes type);
    void SetLevelsWonWithBoost(Zuzivaz::BoostTypes type, int value);
    void AddLevelsWonWithBoost(Zuzivaz::BoostTypes type, int value) {
        SetLevelsWonWithBoost(type, GetLevelsWonWithBoost(type) + value);
    }

    const std::vector<int>& GetBoughtPictures() const { return boughtPictures.GetList(); }
    void SetBoughtPictures(const std::vector<int>& ids) { boughtPictures.SetFromList(ids); }
    const std::vector<int>& GetBoughtFrames() const { return boughtFrames.GetList(); }
    void SetBoughtFrames(const std::vector<int>& ids) { boughtFrames.SetFromList(ids); }

    SettingsDict<TileSetSetting>& GetTileSets() { return tileSets; }
    TileSetSetting& GetTileSet(int id) { return tileSets[id]; }
    bool HasTileSet(int id) { return GetTileSet(id).GetOwned(); }
    std::vector<std::string> GetOwnedTileSets() const;

    // Timed events, in the order in which they are activated and reported. One is asked for by its type, which only
    // who asks has to know: GetEvent<StreakEventSetting>().
    const std::vector<std::unique_ptr<EventSetting>>& GetEvents() { return events; }
    template <class Event>
    Event& GetEvent() { return static_cast<Event&>(GetEvent(typeid(Event))); }
    LateGifts& GetLateGifts() { return *lateGifts; }      // of events, for the map
    EndedRuns& GetEndedRuns() { return *endedRuns; }

    // What else the calendar brings.
    SettingsList<DailyChallengeSetting>& GetDailyChallenges() { return dailyChallenges; }
    DeeplinkSetting& GetDeeplink() { return deeplink; }
    OnboardingPhase2ABTestSetting& GetOnboardingPhase2Settings() { return *onboardingPhase2; }
    TileSetEventSetting& GetTileSetEvent() { return *tileSetEvent; }
    SettingsDict<Setting<int>>& GetMEQuestRepeatCount() { return meQuestRepeatCount; }

    static constexpr std::chrono::hours longestDay{27};   // from midnight until three in the next night
    double GetDailyChallengeSecondsLeft() const { return nextChallengeAt.GetSecondsLeft(longestDay); }
    void SetDailyChallengeSecondsLeft(double seconds) { nextChallengeAt.SetSecondsLeft(seconds); }
    double GetTileSetEventsSecondsLeft() const { return nextTileSetEventsAt.GetSecondsLeft(longestDay); }
    void SetTileSetEventsSecondsLeft(double seconds) { nextTileSetEventsAt.SetSecondsLeft(seconds); }

    int ShowRewardedAd();                                 // counts it; gives how many were watched today

    PROPERTY(bool, TileSetsLevelReached, tileSetsLevelReached)
    PROPERTY(int, SyncedProgressVersion, syncedProgressVersion)
    PROPERTY(bool, AwaitingAccountDeletionConfirmation, awaitingAccountDeletionConfirmation)
    PROPERTY(bool, CCPAOptted, ccpaOpt)
    PROPERTY(int, LastCatalogPurgeVersion, lastCatalogPurgeVersion)
    PROPERTY(std::string, LastSuperBoosterType, lastSuperBoosterType)
    PROPERTY(int, PreviousEOCsBlueStars, previousEOCsBlueStars)
    PROPERTY(int, PreviousEOCsFirstWins, previousEOCsFirstWins)

private:
    EventSetting& GetEvent(const std::type_info& type);
    void TakeOverTileSetCollections();

    bool HasPlayed(const std::string& tutorial) const;
    void SetPlayed(const std::string& tutorial, bool played);
    Setting<int>* FindBoostCounter(Zuzivaz::BoostTypes type);

    void UnlockGates(WorldSetting& world, const ContentContainer::City& city, bool isBehind);
    WorldLevelIndex GetOwnPlace() const { return {ownWorld.GetValue(), ownLevel.GetValue()}; }
    void RaiseEngaged(int level, WorldLevelIndex place);
    void SetOwnPlace(WorldLevelIndex place);
    void GoBack();
    void RepairPlace(ProgressRepairData& data);
    void RepairGates(const ContentContainer::City& city, ProgressRepairData& data);
    void RepairLevels(const ContentContainer::City& city, ProgressRepairData& data);
    std::optional<ProgressRepairData::ProgressSnapshopt> TakeSnapshot();

    Setting<int> maxWorld{"maxWorld", 0};
    Setting<int> maxLevel{"maxLevel", 0};
    Setting<bool> tileSetsLevelReached{"tileSetsLevelReached", false};
    SettingsList<WorldSetting> worlds{"world", [this] { return std::make_shared<WorldSetting>(*this); }};
    EOCWorldSetting eocWorld{*this};
    SettingsGenericList<int> boughtPictures{"boughtPictures"};
    SettingsGenericList<int> boughtFrames{"boughtFrames"};
    SettingsGenericList<std::string> playedFTUEs{"playedFTUEs"};
    SettingsGenericList<std::string> oneTimePopupsSeen{"oneTimePopupsSeen"};
    SettingsDict<TileSetSetting> tileSets{"tileSets", "0", std::make_shared<TileSetSetting>(true)};
    std::unique_ptr<TileSetEventSetting> tileSetEvent;
    SettingsList<DailyChallengeSetting> dailyChallenges{"dailyChallenges"};
    SettingTimestamp nextChallengeAt{"nextChallengeAt", 0};
    SettingTimestamp nextTileSetEventsAt{"nextTileSetEventsAt", 0};
    Setting<int> levelsWonWithBombBoost{"levelsWonWithBombBoost", 0};
    Setting<int> levelsWonWithBunnyBoost{"levelsWonWithBunnyBoost", 0};
    Setting<int> levelsWonWithComboBoost{"levelsWonWithComboBoost", 0};
    std::unique_ptr<OnboardingPhase2ABTestSetting> onboardingPhase2;
    Setting<int> maxEngagedLevel{"maxEngagedLevel", 0};
    Setting<int> maxEngagedWorld{"maxEngagedWorld", 0}, maxEngagedIndex{"maxEngagedIndex", 0};   // its place
    Setting<int> ownWorld{"ownWorld", 0}, ownLevel{"ownLevel", 0};   // the first level: he is there
    Setting<int> syncedProgressVersion{"syncedProgressVersion", 0};
    DeeplinkSetting deeplink;
    Setting<std::int64_t> lastRewardedAdTimestamp{"lastRewardedAdTimestamp", 0};
    Setting<int> watchedAds{"watchedAds", 0};
    Setting<bool> awaitingAccountDeletionConfirmation{"awaitingAccountDeletionConfirmation", false};
    Setting<int> spinStarsCollected{"spinStarsCollected", 0};
    Setting<bool> spinUnlockable{"spinUnlockable", false};
    Setting<int> luckyStreakLevel{"luckyStreaklevel", 0};
    Setting<bool> tempLuckyStreakToLose{"tempLuckyStreakToLose", false};
    Setting<int> luckyStreakLastSeenLevel{"luckyStreakLastSeenLevel", 0};
    SettingsList<TileSetCollectionSetting> tileSetCollections{"tileSetCollections"};
    SettingsGenericList<int> ownedTileSets{"ownedTileSets", {0}};
    SettingsDict<Setting<int>> meQuestRepeatCount{"meQuestRepeatCount"};
    Setting<bool> ccpaOpt{"ccpaopt", true};
    Setting<int> lastCatalogPurgeVersion{"lastCatalogPurgeVersion", 0};
    Setting<std::string> lastSuperBoosterType{"lastSuperBoosterType", "Bomb"};
    std::vector<std::unique_ptr<EventSetting>> events;
    std::unique_ptr<LateGifts> lateGifts;
    std::unique_ptr<EndedRuns> endedRuns;

    // Only for as long as the game runs.
    Setting<int> previousEOCsBlueStars{"previousEOCsBlueStars", 0};
    Setting<int> previousEOCsFirstWins{"previousEOCsFirstWins", 0};
    std::map<int, int> cachedTournamentScores;   // by event
};

}  // namespace Corvex
