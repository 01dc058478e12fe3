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

// The player's progress: cities with their levels, tile sets, tutorials, and the state of all timed events. In the saved data, the
// names of these settings have no common prefix.
class UserProgress : public Setting<> {
public:
    UserProgress();
    ~UserProgress() override;

    GameConfigurationWrapper& GetConfiguration() const;   // don't store the reference, because a reload replaces the object
    void ConvertOldSettings();                            // converts data from older versions

    // The furthest level that is unlocked.
    PROPERTY(int, MaxWorld, maxWorld)
    PROPERTY(int, MaxLevel, maxLevel)
    WorldLevelIndex GetMax() const { return {GetMaxWorld(), GetMaxLevel()}; }
    Engine::Event<Setting<>&>& MaxLevelChanged() { return maxLevel.changed; }
    int GetCurrentLevelIndex() const;                     // index of the furthest level, counted across all cities
    int GetCurrentLevelNumber() const { return GetCurrentLevelIndex() + 1; }

    // The city of the furthest level. Null if the player has finished the last city. They can play in the Lantern Festival then.
    const ContentContainer::City* GetMaxCity() const;
    void RenumberCity(int by);                            // adjusts the progress if the ID of the player's city has changed

    // The highest number of all levels that were ever started. The first level is 1. To find out whether the player has ever
    // reached a certain level, use GetFurthestStarted() instead: if cities are added, removed or moved, the number may stand for
    // another level.
    int GetMaxEngagedLevel() const { return maxEngagedLevel.GetValue(); }
    void SetMaxEngagedLevel(int level, WorldLevelIndex place);
    void SetMaxEngagedLevel(int level);
    int GetLevelIndex() const { return GetMaxEngagedLevel() - 1; }
    WorldLevelIndex GetFurthestStarted() const;

    SettingsList<WorldSetting>& GetWorlds() { return worlds; }
    EOCWorldSetting& GetEOCWorld() { return eocWorld; }
    std::vector<WorldSetting*> GetAllWorlds();            // including the Lantern Festival, as the last one
    WorldSetting& GetWorld(int worldId) {
        return worldId == WorldLevelIndex::endOfContentWorld ? eocWorld : worlds[worldId];
    }
    LevelSetting& GetLevel(WorldLevelIndex index) { return GetWorld(index.worldIndex).GetLevels()[index.levelIndex]; }
    WorldSetting& GetCurrentWorld();                      // the last unlocked city, or the Lantern Festival
    int GetStarCount();
    int GetCollectablesCount();
    int GetTournamentScore(TournamentTypes type, int eventId, bool fromCache = false);

    void HandleLevelStart(const Zuzivaz::LevelContext& context, const Zuzivaz::LevelData& level);
    void HandleLevelQuit(LeaveLevelType leaveType, const Zuzivaz::LevelContext& context, const Zuzivaz::LevelData& level);
    bool IsPossibleMatchActive(const Zuzivaz::LevelData& level) const;

    // Unlock the next level or city after a win, or behind a gate that the player has opened.
    ProgressStruct UnlockNextLevelOrWorldByLevelWon(int worldIndex, int levelIndex);
    ProgressStruct UnlockBehindGate();
    bool IsClosedGateReached();
    bool IsFinalGateReached();
    void UnlockProgressUpToMaxLevel();
    ProgressRepairData Repair();                          // makes all results consistent with the furthest level

    // Tutorials that were played, by their class names. Some names have a suffix, for example the type of a power-up.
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
    void SetFTUEsToDone(int worldIndex, int levelIndex);   // marks all tutorials up to this level as played

    const std::vector<std::string>& GetOneTimePopupsSeen() const { return oneTimePopupsSeen.GetList(); }
    void SetOneTimePopupsSeen(const std::vector<std::string>& ids) { oneTimePopupsSeen.SetFromList(ids); }
    bool AlreadySeenOneTimePopup(const std::string& id) const;

    // Number of levels that were won with a booster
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

    // Timed events, in the order in which they are activated and reported. To access a single event, include its header:
    // GetEvent<StreakEventSetting>().
    const std::vector<std::unique_ptr<EventSetting>>& GetEvents() { return events; }
    template <class Event>
    Event& GetEvent() { return static_cast<Event&>(GetEvent(typeid(Event))); }
    LateGifts& GetLateGifts() { return *lateGifts; }      // gifts from events that have ended

    // Other features that depend on the calendar
    SettingsList<DailyChallengeSetting>& GetDailyChallenges() { return dailyChallenges; }
    DeeplinkSetting& GetDeeplink() { return deeplink; }
    OnboardingPhase2ABTestSetting& GetOnboardingPhase2Settings() { return *onboardingPhase2; }
    TileSetEventSetting& GetTileSetEvent() { return *tileSetEvent; }
    SettingsDict<Setting<int>>& GetMEQuestRepeatCount() { return meQuestRepeatCount; }

    static constexpr std::chrono::hours maxTimeToNextDay{27};   // from midnight to 3 am of the following day
    double GetDailyChallengeSecondsLeft() const { return nextChallengeAt.GetSecondsLeft(maxTimeToNextDay); }
    void SetDailyChallengeSecondsLeft(double seconds) { nextChallengeAt.SetSecondsLeft(seconds); }
    double GetTileSetEventsSecondsLeft() const { return nextTileSetEventsAt.GetSecondsLeft(maxTimeToNextDay); }
    void SetTileSetEventsSecondsLeft(double seconds) { nextTileSetEventsAt.SetSecondsLeft(seconds); }

    int CountRewardedAd();                                // counts an ad, and returns the number of ads watched today

    PROPERTY(bool, TileSetsLevelReached, tileSetsLevelReached)
    PROPERTY(int, SyncedProgressVersion, syncedProgressVersion)   // format of the state that the backend has
    PROPERTY(bool, AwaitingAccountDeletionConfirmation, awaitingAccountDeletionConfirmation)
    PROPERTY(bool, MayShareData, ccpaOpt)                         // false if the player has refused to share their data
    PROPERTY(int, LastCatalogPurgeVersion, lastCatalogPurgeVersion)
    PROPERTY(std::string, LastSuperBoosterType, lastSuperBoosterType)
    // Stars and first wins in earlier Lantern Festivals. Nothing reads them.
    PROPERTY(int, PreviousEOCsBlueStars, previousEOCsBlueStars)
    PROPERTY(int, PreviousEOCsFirstWins, previousEOCsFirstWins)

private:
    EventSetting& GetEvent(const std::type_info& type);
    void ConvertTileSetCollections();

    bool HasPlayed(const std::string& tutorial) const;
    void SetPlayed(const std::string& tutorial, bool played);
    Setting<int>* FindBoostCounter(Zuzivaz::BoostTypes type);

    void UnlockGates(WorldSetting& world, const ContentContainer::City& city, bool isPassed);
    WorldLevelIndex FindLevelOrReplacement(WorldLevelIndex place) const;
    void RepairPlace(ProgressRepairData& data);
    void RepairGates(const ContentContainer::City& city, ProgressRepairData& data);
    void RepairPassedGate(const ContentContainer::City& city, int gate, ProgressRepairData& data);
    void GrantMissedSouvenirs(const ContentContainer::City& city, int gate, int beginLevel, int endLevel);
    void RepairLevels(const ContentContainer::City& city, ProgressRepairData& data);
    static void RepairWonLevel(LevelSetting& level, ProgressRepairData& data);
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
    Setting<int> maxEngagedWorld{"maxEngagedWorld", 0}, maxEngagedIndex{"maxEngagedIndex", 0};   // position of `maxEngagedLevel`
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

    // Not saved
    Setting<int> previousEOCsBlueStars, previousEOCsFirstWins;
    std::map<int, int> cachedTournamentScores;   // event ID -> score
};

}  // namespace Corvex
