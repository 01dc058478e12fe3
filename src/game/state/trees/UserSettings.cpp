#include "game/state/trees/UserSettings.h"

#include "game/analytics/sinks/IAdjust.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/foundation/logging/Logger.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/liveops/MicroEventsSetting.h"
#include "game/state/liveops/OffersSetting.h"
#include "game/state/liveops/SegmentationSetting.h"
#include "game/state/trees/AutoPopupsSetting.h"
#include "game/state/trees/UserProgress.h"
#include "game/tutorials/FTUEManager.h"

namespace Corvex {

using Assertions::Assert;
using Engine::Clock;

class BlockFTUE;
class GoldFTUE;
class HighlightBoostFTUE;
class IntermatchablesFTUE;
class SpecialTilesFTUE;
class StoneFTUE;
class SuperStoneFTUE;
class TeddyFTUE;
class UndoFTUE;

namespace {

// Flags from older versions, which are still saved. Most of them stand for a tutorial that was played. `tutorial` is the
// current name of that tutorial.
struct OldFlag {
    const char* name;
    const char* tutorial;
    bool isSetAtFirst = false;
};
constexpr OldFlag oldFlagNames[] = {
    {"shuffleContinueFTUEPlayed", "ContinueFTUEShuffle"},
    {"bombContinueFTUEPlayed", "ContinueFTUEBomb"},
    {"timeContinueFTUEPlayed", "ContinueFTUETime"},
    {"findFTUEPlayed", "FindFTUE"},
    {"spinFTUEPlayed", "SpinFTUE"},
    {"challengesFTUEPlayed", "ChallengesFTUE"},
    {"tournametFTUEPlayed", "BlueStarTournamentFTUE"},
    {"tilesetsFTUEPlayed", nullptr},
    {"landmarkFTUEPlayed", "LandMarkFixedFTUE"},
    {"powerUpBombFTUEPlayed", "BombFTUE"},
    {"powerUpHintFTUEPlayed", "HintFTUE"},
    {"powerUpShuffleFTUEPlayed", "ContinueFTUE"},
    {"closedBarrierFTUEPlayed", "ClosedBarrierReachedFTUE"},
    {"dogFTUEPlayed", "DogFTUE"},
    {"trunkFTUEPlayed", "TrunkFTUE"},
    {"oNEnvelopeFTUEPlayed", "OpaqueNormalEnvelopeFTUE"},
    {"oSEnvelopeFTUEPlayed", "OpaqueSuperEnvelopeFTUE"},
    {"highlightBoostFTUEPlayed", "HighlightBoostFTUE"},
    {"bombBoostFTUEPlayed", "BombBoostFTUE"},
    {"scoreBoostFTUEPlayed", "ScoreBoostFTUE"},
    {"powerUpBombFTUENeverShown", nullptr, true},
    {"powerUpHintFTUENeverShown", nullptr, true},
    {"powerUpShuffleFTUENeverShown", nullptr, true},
    {"showDogChallengeEnd", nullptr},
    {"hasShownDogChallengeStart", nullptr},
};

// Older versions had no flags for these tutorials. If the player has passed a tutorial's level, the tutorial is saved as played.
constexpr std::pair<const char*, bool (FTUEManager::*)(WorldLevelIndex) const> tutorialsByLevel[] = {
    {"HighlightBoostFTUE", &FTUEManager::IsOverFTUELevel<HighlightBoostFTUE>},
    {"TeddyFTUE", &FTUEManager::IsOverFTUELevel<TeddyFTUE>},
    {"IntermatchablesFTUE", &FTUEManager::IsOverFTUELevel<IntermatchablesFTUE>},
    {"SpecialTilesFTUE", &FTUEManager::IsOverFTUELevel<SpecialTilesFTUE>},
    {"StoneFTUE", &FTUEManager::IsOverFTUELevel<StoneFTUE>},
    {"GoldFTUE", &FTUEManager::IsOverFTUELevel<GoldFTUE>},
    {"SuperStoneFTUE", &FTUEManager::IsOverFTUELevel<SuperStoneFTUE>},
    {"BlockFTUE", &FTUEManager::IsOverFTUELevel<BlockFTUE>},
};

// Very old saved games list the tutorial for the highlight booster as played, but not the one for undo. Without this
// repair, the game would assume that the player can't use undo yet.
void RepairPlayedUndo(UserProgress& progress) {
    auto played = progress.GetPlayedFTUEs();
    const bool isPastUndo = FTUEManager::GetInstance()->IsOverFTUELevel<UndoFTUE>(progress.GetMax());
    if (!isPastUndo || !played.contains("HighlightBoostFTUE") || !played.insert("UndoFTUE").second) return;
    progress.SetPlayedFTUEs(played);
}

}  // namespace

UserSettings::UserSettings(UserProgress& progress)
    : progress(progress), club(std::make_unique<ClubSettings>(*this)), offers(std::make_unique<OffersSetting>(*this)),
      microEvents(std::make_unique<MicroEventsSetting>(*this)), segmentation(std::make_unique<SegmentationSetting>(*this)),
      autoPopups(std::make_unique<AutoPopupsSetting>(*this)) {
    // The names of these settings are part of the saved data. AddSettings() is for settings that are never sent to the backend.
    SetName("setting");
    AddSettings(tournaments, handledOfflineTransactions, handledOnlineTransactions, soundEnabled, musicEnabled,
                notificationsEnabled, pushPermissionLevelReached);
    AddSyncedSettings(welcomeWagonTriggeredAt, welcomeWagonActiveUntil, welcomeWagonWinChance);
    AddSettings(progressSyncDate, isPayer, googlePlayLoginTried, autoLoginTried, thirdPartyLoggedIn, shopTier,
                focusLostTimeAt, selectedTileSetId, nextFreeGoldAt, useAutoZoom, lastAcknowledgedToS,
                lastAcknowledgedPrivacy, lastAcknowledgedSummary);
    AddSyncedSettings(helpClickedOnce, piggyGiftsAfterFullGiven);
    AddSettings(showPersonalizedAds, trackPersonalData, predictions, arePredictionsSent, updateRequired);
    AddSyncedSettings(requiresOrbixLinking, idfa, *club, *offers, *microEvents, *segmentation, pendingPurchases,
                      rejectedPendingPurchases, unverifiedGiftCodes, hasSeenCruiseShop, profile, isAdOriented,
                      newTileSetUpdated, oldTilesetCount, paidGoods.granted, paidGoods.latest);
    AddSettings(oldProfile.name, oldProfile.pictureSpriteId, oldProfile.borderSpriteId,
                oldProfile.wasConnectedToFacebook, activeExperimentId, activeExperimentVariantIndex);
    for (const OldFlag& flag : oldFlagNames) AddSetting(oldFlags.emplace_back(flag.name, flag.isSetAtFirst));
}

UserSettings::~UserSettings() = default;

void UserSettings::SetSelectedTileSetId(int id) {
    if (id == 0) oldTilesetCount.SetValue(GetOldTilesetCount() + 1);
    selectedTileSetId.SetValue(progress.GetConfiguration().HasTileSet(id) ? id : 0);
}

void UserSettings::SetTrackPersonalData(bool track) {
    if (GetTrackPersonalData() && !track && IAdjust::instance) IAdjust::instance->GdprForgetMe();
    trackPersonalData.SetValue(track);
}

void UserSettings::SetUnhandledOfflineTransaction(const std::string& transId, bool handledOnline) {
    auto unhandled = GetUnHandledOfflineTransactions();
    if (handledOnline) {
        std::erase(unhandled, transId);
    } else {
        Assert::IsTrue(std::ranges::find(unhandled, transId) == unhandled.end(), "unHandledList.Contains(transId)");
        unhandled.push_back(transId);
    }
    handledOfflineTransactions.SetFromList(unhandled);
}

void UserSettings::SetHandledTransaction(const std::string& transId) {
    auto handled = GetHandledOnlineTransactions();
    Assert::IsTrue(std::ranges::find(handled, transId) == handled.end());
    handled.push_back(transId);
    handledOnlineTransactions.SetFromList(handled);
}

void UserSettings::UpdatePayerState(int tier, const std::string& bundleId, const std::string& productId,
                                    bool overrideGold) {
    const bool isWithdrawn = !productId.empty() && !progress.GetConfiguration().GetProductById(productId);
    // If the product was removed from the configuration, its price is unknown. Assume at least the price of the last purchase.
    if (isWithdrawn) tier = std::max({tier, segmentation->GetLastTier(), 1});
    int& configuredTier = progress.GetConfiguration().ui.shopPopup.tier;
    configuredTier = std::max({tier, configuredTier, GetShopTier()});
    if (tier > 0) madePurchaseThisSession = true;
    SetShopTier(configuredTier);
    SetIsPayer(GetIsPayer() || configuredTier > 0);
    segmentation->UpdatePayerState(tier, bundleId, productId, overrideGold);
}

double UserSettings::CalculateGoldFactor() const {
    const auto& factors = progress.GetConfiguration().offersExtraGoldSinceLastPurchase;
    const auto factor = factors.lower_bound(segmentation->GetDaysSinceLastPurchase());
    return factor != factors.end() && factor->first != 0 ? factor->second : 1;
}

bool UserSettings::CanRestoreAd() const {
    const auto restoreAt = DataFramework::Get<GameConfigBehaviour>()->GetAdsConfiguration().GetRestoreAdsTimeStamp();
    if (madePurchaseThisSession || !DataFramework::Get<GameConfigBehaviour>()->GetConfigValue(&ConfigurationDelta::removeAdsDays) ||
        !restoreAt) {
        return false;
    }
    return *restoreAt - Clock::GetUnixMilliseconds() < 1;
}

void UserSettings::HandleLevelQuit(LeaveLevelType leaveType) {
    if (leaveType == LeaveLevelType::Win) segmentation->CountWonLevel();
}

bool UserSettings::ConvertOldFTUESettings() {
    RepairPlayedUndo(progress);
    auto played = progress.GetPlayedFTUEs();
    if (!played.empty()) return false;
    for (std::size_t i = 0; i < std::size(oldFlagNames); ++i) {
        if (oldFlagNames[i].tutorial && oldFlags[i].GetValue()) played.insert(oldFlagNames[i].tutorial);
    }
    if (progress.GetMaxLevel() > 0) played.insert({"StartGameFTUE", "FirstLvlFTUE"});
    for (auto& [tutorial, isOver] : tutorialsByLevel) {
        const WorldLevelIndex max = progress.GetMax();
        if (!max.IsFirstLevel() && (FTUEManager::GetInstance()->*isOver)(max)) played.insert(tutorial);
    }
    progress.SetPlayedFTUEs(played);
    RepairPlayedUndo(progress);
    return true;
}

double UserSettings::GetSecondsSinceSessionStop() {
    if (!focusLostTimeAt.IsModified()) return 0;
    const double seconds = focusLostTimeAt.GetSecondsSince();
    if (seconds >= 0 || didLogTimeErrorThisSession) return seconds;

    // The clock was set back.
    didLogTimeErrorThisSession = true;
    Logger::Log(Logger::LogCode::TimeSettingDiscrepancy, "Negative time difference",
                fmt::format(" SavedDate:{}Current: {}",
                            Extension::DateTimeExtension::ToAnalyticsDateString(focusLostTimeAt.GetDate()),
                            Extension::DateTimeExtension::ToAnalyticsDateString(Clock::GetUtc())));
    ResetSession();
    return 0;
}

void UserSettings::AddFocusEvent() {
    DataFramework::Get<GameConfigBehaviour>()->focusChanged.Add(this, &UserSettings::OnApplicationFocus);
}

void UserSettings::OnApplicationFocus(const FocusEventArgs& e) {
    if (e.focus) {
        didLogTimeErrorThisSession = false;
    } else {
        ResetSession();
    }
}

}  // namespace Corvex
