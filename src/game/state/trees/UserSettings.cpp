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

void LogClockSetBack(Engine::UtcTime savedDate) {
    Logger::Log(Logger::LogCode::TimeSettingDiscrepancy, "Negative time difference",
                fmt::format(" SavedDate:{}Current: {}",
                            Extension::DateTimeExtension::ToAnalyticsDateString(savedDate),
                            Extension::DateTimeExtension::ToAnalyticsDateString(Clock::GetUtc())));
}

}  // namespace

// Lists what the game saves about the player, apart from their progress and their goods: for example, whether they want music, and
// what they have bought. AddSettings() is for values that are only saved on this device. Those in AddSyncedSettings() are also sent
// to the backend, so that the player has them on other devices, too.
//
// The calls alternate because the values are saved in the order of this list. `autoPopups` isn't in the list, because its values
// are only needed until the game ends.
UserSettings::UserSettings(UserProgress& progress)
    : progress(progress), club(std::make_unique<ClubSettings>(*this)), offers(std::make_unique<OffersSetting>(*this)),
      microEvents(std::make_unique<MicroEventsSetting>(*this)), segmentation(std::make_unique<SegmentationSetting>(*this)),
      autoPopups(std::make_unique<AutoPopupsSetting>(*this)) {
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
    AddSettingsOfOlderVersions();
}

// Adds settings that only older versions of the game have used. The game still loads them, because it converts some of their values
// to newer settings.
void UserSettings::AddSettingsOfOlderVersions() {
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

// Keeps a list of purchases that the player has made while the device was offline. When the game has handled a purchase online, it
// is removed from the list.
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

// Called after a purchase, and with tier 0 when a new configuration has arrived. A tier is a price, rounded up to whole dollars.
// Updates the highest tier that the player has ever paid. It is saved on this device, and the backend also sends it with each
// configuration. Either of them may be out of date.
void UserSettings::UpdatePayerState(int tier, const std::string& bundleId, const std::string& productId,
                                    bool hasPiggyGold) {
    const bool isWithdrawn = !productId.empty() && !progress.GetConfiguration().GetProductById(productId);
    // If the product was removed from the configuration, its price is unknown. Assume at least the price of the last purchase.
    if (isWithdrawn) tier = std::max({tier, segmentation->GetLastTier(), 1});
    int& configuredTier = progress.GetConfiguration().ui.shopPopup.tier;
    const int highestTier = std::max({tier, configuredTier, GetShopTier()});
    configuredTier = highestTier;   // changes the configuration in memory, where offers read it
    if (tier > 0) madePurchaseThisSession = true;
    SetShopTier(highestTier);
    SetIsPayer(GetIsPayer() || highestTier > 0);
    segmentation->UpdatePayerState(tier, bundleId, productId, hasPiggyGold);
}

// Offers can contain more gold if the player's last purchase was some time ago. Returns the factor for the gold. The configuration
// has a list of factors. Each of them applies up to a certain number of days.
double UserSettings::CalculateGoldFactor() const {
    const auto& factorsByDays = progress.GetConfiguration().offersExtraGoldSinceLastPurchase;
    const int fullDaysSincePurchase = static_cast<int>(segmentation->GetDaysSinceLastPurchase());
    const auto entry = factorsByDays.lower_bound(fullDaysSincePurchase);
    if (entry == factorsByDays.end()) return 1;
    const auto& [maxDays, factor] = *entry;
    const bool isFirstDay = maxDays == 0;   // offers never contain more gold on the first day after a purchase
    return isFirstDay ? 1 : factor;
}

// Players who buy something see no more ads, either forever, or for the number of days in `removeAdsDays`. In the second case, the
// backend decides when the ads come back, and sends that date. Returns true if the date has passed.
bool UserSettings::SeesAdsAgain() const {
    if (madePurchaseThisSession) return false;
    const auto configuration = DataFramework::Get<GameConfigBehaviour>();
    const bool areRemovedForever = !configuration->GetConfigValue(&ConfigurationDelta::removeAdsDays);
    if (areRemovedForever) return false;
    const auto restoreAt = configuration->GetAdsConfiguration().GetRestoreAdsTimeStamp();
    return restoreAt && *restoreAt <= Clock::GetUnixMilliseconds();
}

void UserSettings::HandleLevelQuit(LeaveLevelType leaveType) {
    if (leaveType == LeaveLevelType::Win) segmentation->CountWonLevel();
}

// The game saves a list of the tutorials that the player has played. Older versions didn't have this list. If it is empty, creates
// it from what these versions have saved. Returns false if that isn't necessary.
bool UserSettings::ConvertOldFTUESettings() {
    AddMissingUndoTutorial(progress);   // some lists lack it; an empty list stays empty
    auto played = progress.GetPlayedFTUEs();
    if (!played.empty()) return false;
    // Older versions had a flag for each of these tutorials.
    for (std::size_t i = 0; i < std::size(oldFlagNames); ++i) {
        if (oldFlagNames[i].tutorial && oldFlags[i].GetValue()) played.insert(oldFlagNames[i].tutorial);
    }
    // There were no flags for the following ones. The player must have played them if they have passed their levels.
    // The next two can only start in the first city. So it doesn't matter that GetMaxLevel() is 0 again when a later city begins.
    if (progress.GetMaxLevel() > 0) played.insert({"StartGameFTUE", "FirstLvlFTUE"});
    for (auto& [tutorial, isPast] : tutorialsByLevel) {
        const WorldLevelIndex max = progress.GetMax();
        if (!max.IsFirstLevel() && (FTUEManager::GetInstance()->*isPast)(max)) played.insert(tutorial);
    }
    progress.SetPlayedFTUEs(played);
    AddMissingUndoTutorial(progress);   // the new list may lack it, too
    return true;
}

// Returns how long ago the game was moved to the background. If the device's clock was set back since then, returns 0 or a negative
// number. Callers treat both the same.
double UserSettings::GetSecondsSinceSessionStop() {
    if (!focusLostTimeAt.IsModified()) return 0;
    const double seconds = focusLostTimeAt.GetSecondsSince();
    const bool isClockSetBack = seconds < 0;
    if (!isClockSetBack || didLogTimeErrorThisSession) return seconds;   // the log only needs one message
    didLogTimeErrorThisSession = true;
    LogClockSetBack(/*savedDate=*/focusLostTimeAt.GetDate());
    SaveSessionStop();   // from now on, counts from the current time
    return 0;
}

void UserSettings::AddFocusEvent() {
    DataFramework::Get<GameConfigBehaviour>()->focusChanged.Add(this, &UserSettings::OnApplicationFocus);
}

// Called when the game moves to the background, or returns from there. Saves the time at which it moves to the background.
void UserSettings::OnApplicationFocus(const FocusEventArgs& e) {
    if (e.focus) {
        didLogTimeErrorThisSession = false;   // if the clock was set back meanwhile, GetSecondsSinceSessionStop() may log it again
    } else {
        SaveSessionStop();
    }
}

}  // namespace Corvex
