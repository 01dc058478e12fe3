#pragma once

#include <cstdint>
#include <string>

#include "game/board/model/TileTypes.h"
#include "game/config/liveops/CorvexEvent.h"
#include "game/config/liveops/MicroEvent.h"
#include "game/state/settings/Setting.h"
#include "game/state/settings/WorldLevelIndex.h"

// The saved state of features that nobody has built yet: empty nodes under their real names and places, so that what is
// saved stays valid, and with the calls that the trees make. Whoever builds one removes it here and includes its header
// where the compiler misses it.
namespace Corvex {

class UserProgress;
class UserSettings;

class SettingToCome : public Setting<> {
protected:
    explicit SettingToCome(const char* name) { SetName(name); }
};

class EventSetting : public SettingToCome {
protected:
    using SettingToCome::SettingToCome;
};

struct BattlePassSetting : EventSetting {
    explicit BattlePassSetting(UserProgress&) : EventSetting("battlePass") {}
};
struct BoosterSaleSetting : EventSetting {
    explicit BoosterSaleSetting(UserProgress&) : EventSetting("boosterSale") {}
    bool IsActive() const { return false; }
};
struct BoostersQuickSalesSetting : EventSetting {
    explicit BoostersQuickSalesSetting(UserProgress&) : EventSetting("boostersQuickSale") {}
    bool IsSaleActive(Zuzivaz::SpecialType type) const { return false; }
};
struct ComebackSetting : EventSetting {
    explicit ComebackSetting(UserProgress&) : EventSetting("comeback") {}
};
struct DifficultyParamsSetting : EventSetting {
    explicit DifficultyParamsSetting(UserProgress&) : EventSetting("difficultyParams") {}
};
struct LevelDifficultyABTestSetting : EventSetting {
    explicit LevelDifficultyABTestSetting(UserProgress&) : EventSetting("levelDifficultyABTest") {}
};
struct PLBAdsSetting : EventSetting {
    explicit PLBAdsSetting(UserProgress&) : EventSetting("plbAds") {}
};
struct PiggySaleSetting : EventSetting {
    explicit PiggySaleSetting(UserProgress&) : EventSetting("piggySale") {}
};
struct ShortLevelABTestSetting : EventSetting {
    explicit ShortLevelABTestSetting(UserProgress&) : EventSetting("ShortLevelABTest") {}
};
struct SurveySetting : EventSetting {
    explicit SurveySetting(UserProgress&) : EventSetting("survey") {}
};
struct ThemeSetting : EventSetting {
    explicit ThemeSetting(UserProgress&) : EventSetting("theme") {}
};
struct WelcomeWeekSetting : EventSetting {
    explicit WelcomeWeekSetting(UserProgress&) : EventSetting("welcomeweek") {}
    int GetCurrentClaimIndex() const { return 0; }
};

struct DogChallengeSetting : EventSetting {
    explicit DogChallengeSetting(UserProgress&) : EventSetting("dogChallenge") {}
    WorldLevelIndex GetLevel() const { return {}; }
    std::int64_t GetStartedTimestamp() const { return 0; }
    std::int64_t GetEndTimestamp(const DogChallenge& event) const { return 0; }
    void HandleLevelQuit(auto&&...) {}
};
struct LuckyStreakSetting : EventSetting {
    explicit LuckyStreakSetting(UserProgress&) : EventSetting("luckyStreak") {}
    void HandleLevelStart(auto&&...) {}
    void HandleLevelQuit(auto&&...) {}
    void ApplyTempLuckyStreakLose() {}
    void TransitionSettings() {}
    int GetLuckyStreakLevel() const { return 0; }
};
struct LuckyWheelSetting : EventSetting {
    explicit LuckyWheelSetting(UserProgress&) : EventSetting("luckyWheel") {}
    void EnableGoldenSpin(const std::string& bundleId) {}
    bool IsClaimable() const { return false; }
    bool GetClaimedNormalSpin() const { return false; }
};
struct MiniTournamentSetting : EventSetting {
    explicit MiniTournamentSetting(UserProgress&) : EventSetting("MiniTournament") {}
    bool IsActive() const { return false; }
    void HandleLevelStart(auto&&...) {}
    void HandleLevelQuit(auto&&...) {}
};
struct StreakEventSetting : EventSetting {
    explicit StreakEventSetting(UserProgress&) : EventSetting("StreakEvent") {}
    void HandleLevelStart(auto&&...) {}
    void HandleLevelQuit(auto&&...) {}
    void ApplyTempStreakEventLose() {}
    bool IsActive() const { return false; }
    bool TryValidate() { return false; }
    bool GetNoFallBack() const { return false; }
    bool IsEventCompleted() const { return false; }
    const StreakEvent* GetCurrentConfig() const { return nullptr; }
};
struct SuperBoosterSetting : EventSetting {
    explicit SuperBoosterSetting(UserProgress&) : EventSetting("SuperBoosterEvent") {}
    bool IsActive() const { return false; }
    bool GetBoosterActivated() const { return false; }
    bool IsActivatedForBooster(std::string_view name) const { return false; }
    void HandleLevelQuit(auto&&...) {}
};

struct DeeplinkSetting : SettingToCome {
    DeeplinkSetting() : SettingToCome("deeplink") {}
};
struct OnboardingPhase2ABTestSetting : SettingToCome {
    OnboardingPhase2ABTestSetting() : SettingToCome("onboardingPhase2") {}
    void InitCurrentOnbPh2EventValue() {}
    void Init() {}
    bool IsOnbExperimentChangedOnSync() const { return false; }
    void ResetOnSync() {}
};
struct TileSetEventSetting : SettingToCome {
    TileSetEventSetting() : SettingToCome("tileSetEvent") {}
    void SetNewTileSetUnlocked(bool isNew) {}
    int GetLevelsPlayedInSession() const { return 0; }
    void SetTileSetWon(int index, bool isWon) {}
};

struct ClubSettings : SettingToCome {
    explicit ClubSettings(UserSettings&) : SettingToCome("club") {}
    bool HasClubsAccess() const { return false; }
    bool IsInClub() const { return false; }
    std::string GetClubName() const { return {}; }
};
struct MicroEventsSetting : SettingToCome {
    explicit MicroEventsSetting(UserSettings&) : SettingToCome("microEvents") {}
};
struct OffersSetting : SettingToCome {
    explicit OffersSetting(UserSettings&) : SettingToCome("offers") {}
};
struct SegmentationSetting : SettingToCome {
    explicit SegmentationSetting(UserSettings&) : SettingToCome("segmentation") {}
    void CountWonLevel() {}
    void SetAccountCreationTimestamp(std::int64_t milliseconds) {}
    int GetDaysSinceLastPurchase() const { return 0; }
    void UpdatePayerState(int tier, const std::string& bundleId, const std::string& productId, bool overrideGold) {}
};

class MicroEventSetting {
public:
    static void ProgressFor(std::initializer_list<MicroEvent::Goal> goals) {}
    static void ProgressFor(MicroEvent::Goal goal, int value) {}
    static void UpdateOnLevelLost() {}
};

struct DailyChallengeSetting : IndexedSetting {};
struct TileSetCollectionSetting : IndexedSetting {};

}  // namespace Corvex
