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
    {"HighlightBoostFTUE", &FTUEManager::IsAfterLevelOf<HighlightBoostFTUE>},
    {"TeddyFTUE", &FTUEManager::IsAfterLevelOf<TeddyFTUE>},
    {"IntermatchablesFTUE", &FTUEManager::IsAfterLevelOf<IntermatchablesFTUE>},
    {"SpecialTilesFTUE", &FTUEManager::IsAfterLevelOf<SpecialTilesFTUE>},
    {"StoneFTUE", &FTUEManager::IsAfterLevelOf<StoneFTUE>},
    {"GoldFTUE", &FTUEManager::IsAfterLevelOf<GoldFTUE>},
    {"SuperStoneFTUE", &FTUEManager::IsAfterLevelOf<SuperStoneFTUE>},
    {"BlockFTUE", &FTUEManager::IsAfterLevelOf<BlockFTUE>},
};

// Very old saved games list the tutorial for the highlight booster as played, but not the one for undo. Without this
// repair, the game would assume that the player can't use undo yet.
void AddMissingUndoTutorial(UserProgress& progress) {
    auto played = progress.GetPlayedFTUEs();
    const bool isPastUndo = FTUEManager::GetInstance()->IsAfterLevelOf<UndoFTUE>(progress.GetMax());
    const bool isMissing = played.contains("HighlightBoostFTUE") && !played.contains("UndoFTUE");
    if (!isPastUndo || !isMissing) return;
    played.insert("UndoFTUE");
    progress.SetPlayedFTUEs(played);
}

}  // namespace

UserSettings::UserSettings(UserProgress& progress)
    : progress(progress), club(std::make_unique<ClubSettings>(*this)), offers(std::make_unique<OffersSetting>(*this)),
      microEvents(std::make_unique<MicroEventsSetting>(*this)), segmentation(std::make_unique<SegmentationSetting>(*this)),
      autoPopups(std::make_unique<AutoPopupsSetting>(*this)) {
    // The names of these settings and their order are part of the saved data. AddSettings() is for settings that are never sent to
    // the backend.
    SetName("setting");
    AddSettings(tournaments, unhandledOfflineTransactions, handledOnlineTransactions, soundEnabled, musicEnabled,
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

// Adds a purchase to the list of unhandled ones, or removes it if it was handled online.
void UserSettings::SetUnhandledOfflineTransaction(const std::string& transId, bool handledOnline) {
    auto unhandled = GetUnHandledOfflineTransactions();
    if (handledOnline) {
        std::erase(unhandled, transId);
    } else {
        Assert::IsTrue(std::ranges::find(unhandled, transId) == unhandled.end(), "unHandledList.Contains(transId)");
        unhandled.push_back(transId);
    }
    unhandledOfflineTransactions.SetFromList(unhandled);
}

void UserSettings::SetHandledTransaction(const std::string& transId) {
    auto handled = GetHandledOnlineTransactions();
    Assert::IsTrue(std::ranges::find(handled, transId) == handled.end());
    handled.push_back(transId);
    handledOnlineTransactions.SetFromList(handled);
}

// Called after a purchase, and with tier 0 when a configuration has arrived. A tier is a price, rounded up to whole dollars. Offers
// can depend on the player's highest tier so far.
void UserSettings::UpdatePayerState(int tier, const std::string& bundleId, const std::string& productId,
                                    bool isGoldReplaced) {
    const bool isWithdrawn = !productId.empty() && !progress.GetConfiguration().GetProductById(productId);
    // If the product was removed from the configuration, its price is unknown. Assume at least the price of the last purchase.
    if (isWithdrawn) tier = std::max({tier, segmentation->GetLastTier(), 1});
    int& configuredTier = progress.GetConfiguration().ui.shopPopup.tier;
    const int highestTier = std::max({tier, configuredTier, GetShopTier()});
    configuredTier = highestTier;   // until the next configuration arrives
    if (tier > 0) madePurchaseThisSession = true;
    SetShopTier(highestTier);
    SetIsPayer(GetIsPayer() || highestTier > 0);
    segmentation->UpdatePayerState(tier, bundleId, productId, isGoldReplaced);
}

// Offers can contain more gold, depending on how many days ago the player's last purchase was. Each factor in the configuration
// applies up to a certain number of days. An entry for 0 days is only found if the time since the purchase is unknown, or negative
// because of a wrong date. In that case, there is no extra gold.
double UserSettings::CalculateGoldFactor() const {
    const auto& factorsByDays = progress.GetConfiguration().offersExtraGoldSinceLastPurchase;
    const auto entry = factorsByDays.lower_bound(segmentation->GetDaysSinceLastPurchase());
    if (entry == factorsByDays.end()) return 1;
    const auto& [days, factor] = *entry;
    return days != 0 ? factor : 1;
}

// Players who buy something see no more ads. If the configuration has `removeAdsDays`, the shop only promises that for this number
// of days. The configuration also has the date on which the ads come back.
bool UserSettings::SeesAdsAgain() const {
    if (madePurchaseThisSession) return false;
    const auto configuration = DataFramework::Get<GameConfigBehaviour>();
    const bool areRemovedForever = !configuration->GetConfigValue(&ConfigurationDelta::removeAdsDays);
    const auto restoreAt = configuration->GetAdsConfiguration().GetRestoreAdsTimeStamp();
    return !areRemovedForever && restoreAt && *restoreAt <= Clock::GetUnixMilliseconds();
}

void UserSettings::HandleLevelQuit(LeaveLevelType leaveType) {
    if (leaveType == LeaveLevelType::Win) segmentation->CountWonLevel();
}

// Older versions of the game saved a flag for each tutorial. Now there is a list of the tutorials that were played. Creates this
// list if it is empty. Returns false if that isn't necessary.
bool UserSettings::ConvertOldFTUESettings() {
    AddMissingUndoTutorial(progress);   // some existing lists lack it
    auto played = progress.GetPlayedFTUEs();
    if (!played.empty()) return false;
    for (std::size_t i = 0; i < std::size(oldFlagNames); ++i) {
        if (oldFlagNames[i].tutorial && oldFlags[i].GetValue()) played.insert(oldFlagNames[i].tutorial);
    }
    if (progress.GetMaxLevel() > 0) played.insert({"StartGameFTUE", "FirstLvlFTUE"});
    for (auto& [tutorial, isPast] : tutorialsByLevel) {
        const WorldLevelIndex max = progress.GetMax();
        if (!max.IsFirstLevel() && (FTUEManager::GetInstance()->*isPast)(max)) played.insert(tutorial);
    }
    progress.SetPlayedFTUEs(played);
    AddMissingUndoTutorial(progress);   // the new list may lack it, too
    return true;
}

// Returns how long ago the game was moved to the background. If the device's clock was set back since then, logs that and returns
// 0, but only once until the player returns to the game again. After that, the result can be negative.
double UserSettings::GetSecondsSinceSessionStop() {
    if (!focusLostTimeAt.IsModified()) return 0;
    const double seconds = focusLostTimeAt.GetSecondsSince();
    const bool isClockSetBack = seconds < 0;
    if (!isClockSetBack || didLogTimeErrorThisSession) return seconds;

    didLogTimeErrorThisSession = true;
    Logger::Log(Logger::LogCode::TimeSettingDiscrepancy, "Negative time difference",
                fmt::format(" SavedDate:{}Current: {}",
                            Extension::DateTimeExtension::ToAnalyticsDateString(focusLostTimeAt.GetDate()),
                            Extension::DateTimeExtension::ToAnalyticsDateString(Clock::GetUtc())));
    SaveSessionStop();
    return 0;
}

void UserSettings::AddFocusEvent() {
    DataFramework::Get<GameConfigBehaviour>()->focusChanged.Add(this, &UserSettings::OnApplicationFocus);
}

// Saves the time at which the game is moved to the background.
void UserSettings::OnApplicationFocus(const FocusEventArgs& e) {
    if (e.focus) {
        didLogTimeErrorThisSession = false;
    } else {
        SaveSessionStop();
    }
}

}  // namespace Corvex
