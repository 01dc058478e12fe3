#pragma once

#include <cstdint>
#include <string>

#include "game/foundation/settings/Setting.h"
#include "game/state/liveops/EventSetting.h"
#include "game/words/TileTypes.h"
#include "game/words/WorldLevelIndex.h"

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

using EventTypes = CorvexEvent::EventTypes;

struct BattlePassSetting : EventSetting {
    explicit BattlePassSetting(UserProgress& progress) : EventSetting(progress, "battlePass", EventTypes::BattlePass) {}
};
struct BoosterSaleSetting : EventSetting {
    explicit BoosterSaleSetting(UserProgress& progress)
        : EventSetting(progress, "boosterSale", EventTypes::BoosterSale) {}
    bool IsActive() const { return false; }
};
struct BoostersQuickSalesSetting : EventSetting {
    explicit BoostersQuickSalesSetting(UserProgress& progress)
        : EventSetting(progress, "boostersQuickSale", EventTypes::BoostersQuickSale) {}
    bool IsSaleActive(Zuzivaz::SpecialType type) const { return false; }
};
struct ComebackSetting : EventSetting {
    explicit ComebackSetting(UserProgress& progress) : EventSetting(progress, "comeback", EventTypes::Comeback) {}
};
struct DifficultyParamsSetting : EventSetting {
    explicit DifficultyParamsSetting(UserProgress& progress)
        : EventSetting(progress, "difficultyParams", EventTypes::DifficultyParamsEvent) {}
};
struct LevelDifficultyABTestSetting : EventSetting {
    explicit LevelDifficultyABTestSetting(UserProgress& progress)
        : EventSetting(progress, "levelDifficultyABTest", EventTypes::LevelDifficultyABTestEvent) {}
};
struct PLBAdsSetting : EventSetting {
    explicit PLBAdsSetting(UserProgress& progress) : EventSetting(progress, "plbAds", EventTypes::PLBAdsEvent) {}
};
struct PiggySaleSetting : EventSetting {
    explicit PiggySaleSetting(UserProgress& progress) : EventSetting(progress, "piggySale", EventTypes::PiggySale) {}
};
struct ShortLevelABTestSetting : EventSetting {
    explicit ShortLevelABTestSetting(UserProgress& progress)
        : EventSetting(progress, "ShortLevelABTest", EventTypes::ShortLevelABTestEvent) {}
    std::string GetSelectedCityName(const std::string& originalCityName) const { return originalCityName; }
};
struct SurveySetting : EventSetting {
    explicit SurveySetting(UserProgress& progress) : EventSetting(progress, "survey", EventTypes::Survey) {}
};
struct ThemeSetting : EventSetting {
    explicit ThemeSetting(UserProgress& progress) : EventSetting(progress, "theme", EventTypes::Theme) {}
};
struct WelcomeWeekSetting : EventSetting {
    explicit WelcomeWeekSetting(UserProgress& progress)
        : EventSetting(progress, "welcomeweek", EventTypes::WelcomeWeek) {}
    int GetCurrentClaimIndex() const { return 0; }
};

struct DogChallengeSetting : EventSetting {
    explicit DogChallengeSetting(UserProgress& progress)
        : EventSetting(progress, "dogChallenge", EventTypes::DogChallenge) {}
    WorldLevelIndex GetLevel() const { return {}; }
    void HandleLevelQuit(auto&&...) {}
};
struct LuckyStreakSetting : EventSetting {
    explicit LuckyStreakSetting(UserProgress& progress)
        : EventSetting(progress, "luckyStreak", EventTypes::LuckyStreak) {}
    void HandleLevelStart(auto&&...) {}
    void HandleLevelQuit(auto&&...) {}
    void ApplyTempLuckyStreakLose() {}
    void TransitionSettings() {}
    int GetLuckyStreakLevel() const { return 0; }
};
struct LuckyWheelSetting : EventSetting {
    explicit LuckyWheelSetting(UserProgress& progress) : EventSetting(progress, "luckyWheel", EventTypes::LuckyWheel) {}
    void EnableGoldenSpin(const std::string& bundleId) {}
    bool IsClaimable() const { return false; }
    bool GetClaimedNormalSpin() const { return false; }
};
struct MiniTournamentSetting : EventSetting {
    explicit MiniTournamentSetting(UserProgress& progress)
        : EventSetting(progress, "MiniTournament", EventTypes::MiniTournament) {}
    bool IsActive() const { return false; }
    void HandleLevelStart(auto&&...) {}
    void HandleLevelQuit(auto&&...) {}
};
struct StreakEventSetting : EventSetting {
    explicit StreakEventSetting(UserProgress& progress)
        : EventSetting(progress, "StreakEvent", EventTypes::StreakEvent) {}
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
    explicit SuperBoosterSetting(UserProgress& progress)
        : EventSetting(progress, "SuperBoosterEvent", EventTypes::SuperBoosterEvent) {}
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
    bool GetCurrentOnbPh2Event() const { return false; }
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
struct DailyChallengeSetting : IndexedSetting {};
struct TileSetCollectionSetting : IndexedSetting {};

}  // namespace Corvex
