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
    AddSettings(showPersonalizedAds, trackPersonalData, predictions, updateRequired);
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

// Unused. Keeps a list of purchases that were made without a connection to the backend. When such a purchase has reached the
// backend, `handledOnline` removes it from the list.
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

// Called when the player has got the goods for which they have paid. The phone's store may report the same payment again. With this
// list, the game then knows that it mustn't grant them twice.
void UserSettings::SetHandledTransaction(const std::string& transId) {
    auto handled = GetHandledOnlineTransactions();
    Assert::IsTrue(std::ranges::find(handled, transId) == handled.end());
    handled.push_back(transId);
    handledOnlineTransactions.SetFromList(handled);
}

// Called when the player has bought something for money. `tier` is the price in whole dollars, rounded up. The game saves the
// highest price that the player has ever paid, because it determines which offers they see.
//
// Also called with tier 0 when the backend has sent a new configuration. That contains the highest price, too, which may come from
// another phone of the player.
void UserSettings::UpdatePayerState(int tier, const std::string& bundleId, const std::string& productId,
                                    bool hasPiggyGold) {
    // The product may have been removed from the game after the player has ordered it. Then its price is unknown. Assume that it
    // cost as much as the player's last purchase, and at least one dollar.
    const bool isPriceUnknown = !productId.empty() && !progress.GetConfiguration().GetProductById(productId);
    if (isPriceUnknown) tier = std::max({tier, segmentation->GetLastTier(), 1});

    int& tierFromBackend = progress.GetConfiguration().ui.shopPopup.tier;
    const int highestTier = std::max({tier, tierFromBackend, GetShopTier()});
    tierFromBackend = highestTier;   // offers read the value there, and must not wait for the next configuration
    if (tier > 0) madePurchaseThisSession = true;   // hides ads until the next start
    SetShopTier(highestTier);
    if (highestTier > 0) SetIsPayer(true);
    segmentation->UpdatePayerState(tier, bundleId, productId, hasPiggyGold);
}

// Offers can contain more gold if the player hasn't bought anything for some days. Returns the factor by which the gold is
// multiplied. For example, the configuration can say that it is 1.5 for up to 7 days, and 2 for up to 30 days.
double UserSettings::CalculateGoldFactor() const {
    const auto& factorsByMaxDays = progress.GetConfiguration().offersExtraGoldSinceLastPurchase;
    const int daysSincePurchase = static_cast<int>(segmentation->GetDaysSinceLastPurchase());
    const auto entry = factorsByMaxDays.lower_bound(daysSincePurchase);   // the first one whose days haven't passed yet
    if (entry == factorsByMaxDays.end()) return 1;
    const auto& [maxDays, factor] = *entry;
    const bool isOnlyForDayOfPurchase = maxDays == 0;   // such an entry never gives additional gold, whatever its factor is
    return isOnlyForDayOfPurchase ? 1 : factor;
}

// Players who buy something for money see no more ads, either forever or for some days. Returns true if these days have passed.
bool UserSettings::SeesAdsAgain() const {
    if (madePurchaseThisSession) return false;   // the days have just started again, but the backend may not know that yet
    const auto configuration = DataFramework::Get<GameConfigBehaviour>();
    const bool areRemovedForever = !configuration->GetConfigValue(&ConfigurationDelta::removeAdsDays);   // no number of days is set
    if (areRemovedForever) return false;
    const auto restoreAt = configuration->GetAdsConfiguration().GetRestoreAdsTimeStamp();   // comes from the backend
    return restoreAt && *restoreAt <= Clock::GetUnixMilliseconds();
}

void UserSettings::HandleLevelQuit(LeaveLevelType leaveType) {
    if (leaveType == LeaveLevelType::Win) segmentation->CountWonLevel();
}

// The game saves a list of the tutorials (FTUEs) that the player has played, so that they don't start again. Older versions had no
// such list. Called after the player's progress was loaded. If the list is empty, fills it from what an older version has saved.
// Returns false if that wasn't necessary.
bool UserSettings::ConvertOldFTUESettings() {
    AddMissingUndoTutorial(progress);   // corrects a mistake of older versions, but leaves an empty list empty
    if (!progress.GetPlayedFTUEs().empty()) return false;
    progress.SetPlayedFTUEs(FindTutorialsPlayedInOldVersion());
    AddMissingUndoTutorial(progress);   // the new list can have the same mistake
    return true;
}

// Returns the names of the tutorials that the player has played in an older version of the game. That version saved a flag for some
// tutorials. The player must have played the others if they have passed the levels to which these belong.
std::set<std::string> UserSettings::FindTutorialsPlayedInOldVersion() const {
    std::set<std::string> played;
    for (std::size_t i = 0; i < std::size(oldFlagNames); ++i) {
        const char* tutorial = oldFlagNames[i].tutorial;   // null if the flag has another meaning
        if (tutorial && oldFlags[i].GetValue()) played.insert(tutorial);
    }
    // These two belong to the first level of the game. They may be missing from the list if the player is in a later city, where
    // GetMaxLevel() starts with 0 again. But these tutorials never start there.
    if (progress.GetMaxLevel() > 0) played.insert({"StartGameFTUE", "FirstLvlFTUE"});
    const WorldLevelIndex furthestLevel = progress.GetMax();
    if (furthestLevel.IsFirstLevel()) return played;
    for (auto& [tutorial, isPast] : tutorialsByLevel) {
        if ((FTUEManager::GetInstance()->*isPast)(furthestLevel)) played.insert(tutorial);
    }
    return played;
}

// Returns how long ago the player has stopped playing, which is when the game was last moved to the background. If the phone's
// clock was set back since then, returns 0 or a negative number. Callers treat both the same.
double UserSettings::GetSecondsSinceSessionStop() {
    if (!focusLostTimeAt.IsModified()) return 0;   // the player has just started the game for the first time
    const double seconds = focusLostTimeAt.GetSecondsSince();
    const bool isClockSetBack = seconds < 0;
    if (!isClockSetBack || didLogTimeErrorThisSession) return seconds;
    // Only logs and corrects this once per session. If the player sets the clock back once more, the result is negative.
    didLogTimeErrorThisSession = true;
    LogClockSetBack(/*savedDate=*/focusLostTimeAt.GetDate());
    SaveSessionStop();   // replaces the saved time, which is in the future, by the current one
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
