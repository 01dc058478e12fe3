#pragma once

#include "game/analytics/records/AnalyticsData.h"

namespace Corvex::AnalyticsDataDispatching {

// Data about the player that is sent with every event. If collecting it fails, FailedToFill and ExceptionMessage are set.
class AnalyticsCoreData : public AnalyticsData {
public:
    virtual std::string GetCoreString() const = 0;   // the prefix of all keys

    KEYED(bool, FailedToFill, GetCoreString() + ".failedToFill")
    KEYED(std::string, ExceptionMessage, GetCoreString() + ".exceptionMessage")
};

// Everything that the player owns, with one entry for each kind of good.
class AnalyticsPlayerInventoryData : public AnalyticsCoreData {
public:
    std::string GetCoreString() const override { return "player.inventory"; }

    KEYED(int, TotalValue, "player.inventory.totalValue")   // in gold
    KEYED(int, TotalSouvenirs, "player.inventory.totalSouvenirs")
    KEYED(double, UnlimitedHeartSecondsLeft, "player.inventory.unlimitedHeartSecondsLeft")
};

class AnalyticsPlayerProgressData : public AnalyticsCoreData {
public:
    std::string GetCoreString() const override { return "player.progress"; }

    KEYED(int, LevelIndex, "player.progress.levelIndex")
    KEYED(int, MaxEngagedLevelIndex, "player.progress.maxEngagedLevelIndex")
    KEYED(int, EOCLevelIndex, "player.progress.eocLevelIndex")
    KEYED(int, GoldenStars, "player.progress.goldenStars")
    KEYED(int, LuckyStreakLevel, "player.progress.luckyStreakLevel")
    KEYED(bool, WelcomeWagonActive, "player.progress.welcomeWagonActive")
    KEYED(std::int64_t, WelcomeWagonActiveUntil, "player.progress.welcomeWagonActiveUntil")
    KEYED(std::int64_t, WelcomeWagonTriggeredAt, "player.progress.welcomeWagonTriggeredAt")
    KEYED(int, TournamentId, "player.progress.tournamentId")
    KEYED(std::string, TournamentType, "player.progress.tournamentType")
    KEYED(int, TournamentScore, "player.progress.tournamentScore")
    KEYED(int, TournamentRank, "player.progress.tournamentRank")
};

// The player's IDs, device and purchases. Some keys are misspelled. Don't correct them, because the services expect
// them like that.
class AnalyticsPlayerOtherData : public AnalyticsCoreData {
public:
    std::string GetCoreString() const override { return "player.other"; }

    KEYED(std::string, CurrentTimezone, "player.other.currentTimezone")
    KEYED(std::string, LocalTimestamp, "player.other.localTimestamp")
    KEYED(std::string, Store, "player.other.store")
    KEYED(std::string, GitShaHash, "player.other.gitShaHash")
    KEYED(std::string, FacebookId, "player.other.facebookId")
    KEYED(std::string, SocialId, "player.other.socialId")
    KEYED(std::string, DeviceInfo, "player.other.deviceInfo")
    KEYED(std::string, AdvertizingId, "player.other.advertizingId")
    KEYED(std::string, LinkedCognitoId, "player.other.linkedCognitoId")
    KEYED(std::string, ORBIX, "player.other.orbix")
    KEYED(std::string, Experiments, "player.other.experiments")
    KEYED(std::string, EventApplicationVersion, "player.other.eventApplicationVersion")
    KEYED(int, CurrentTier, "player.other.currentTier")
    KEYED(std::string, ClubId, "player.other.clubId")
    KEYED(int, MaxTier, "player.other.maxTier")
    KEYED(int, TotalTier, "player.other.totalTier")
    KEYED(int, LastTier, "player.other.lastTier")
    KEYED(double, Age, "player.other.age")
    KEYED(double, DaysSinceLastPurchase, "player.other.daysSinceLastPurchase")
    KEYED(double, AvgTier3, "player.other.avgTier3")
    KEYED(double, AvgTier5, "player.other.avgTier5")
    KEYED(double, AvgTier10, "player.other.avgTier10")
    KEYED(double, TotalPaymentCount, "player.other.totalPaymentCount")
    KEYED(std::string, LastBoughtBundleId, "player.other.lastBougthBundleId")
    KEYED(std::string, LastBoughtPiggyId, "player.other.lastBoughtPiggyId")
    KEYED(std::string, LastBoughtPiggyBundleId, "player.other.lastBoughtPiggyBundleId")
    KEYED(int, FillsSinceLastPurchasePiggy, "player.other.fillsSinceLastPurchasePiggy")
    KEYED(bool, IsAdOriented, "player.other.isAdOriented")
};

struct PlayerSnapshots {
    AnalyticsPlayerInventoryData inventoryData;
    AnalyticsPlayerProgressData progressData;
    AnalyticsPlayerOtherData otherData;
};

}  // namespace Corvex::AnalyticsDataDispatching
