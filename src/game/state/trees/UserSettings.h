#pragma once

#include <deque>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "game/config/liveops/TournamentData.h"
#include "game/foundation/hub/FocusEventArgs.h"
#include "game/foundation/settings/SettingTimestamp.h"
#include "game/foundation/settings/SettingsDict.h"
#include "game/foundation/settings/SettingsGenericList.h"
#include "game/state/trees/IdfaSetting.h"
#include "game/state/trees/PaidGoods.h"
#include "game/state/trees/PendingPurchaseSetting.h"
#include "game/state/trees/ProfileSettings.h"
#include "game/state/trees/TournamentSetting.h"
#include "game/words/WorldLevelIndex.h"

namespace Corvex {

class AutoPopupsSetting;
class ClubSettings;
class MicroEventsSetting;
class OffersSetting;
class SegmentationSetting;
class UserProgress;
enum class LeaveLevelType;

// The player's preferences, and the state of their account: consents, purchases, logins, clubs and offers.
class UserSettings : public Setting<> {
public:
    explicit UserSettings(UserProgress& progress);
    ~UserSettings() override;

    UserProgress& GetProgress() const { return progress; }

    // The player's preferences. PROPERTY declares GetSoundEnabled() and SetSoundEnabled(), which read and change the saved value
    // `soundEnabled`, and so on.
    PROPERTY(bool, SoundEnabled, soundEnabled)
    PROPERTY(bool, MusicEnabled, musicEnabled)
    PROPERTY(bool, NotificationsEnabled, notificationsEnabled)
    PROPERTY(bool, PushPermissionLevelReached, pushPermissionLevelReached)   // true once the game may ask to send notifications
    PROPERTY(bool, UseAutoZoom, useAutoZoom)                                 // zooms in on the tiles that are left in a level
    PROPERTY(bool, HelpClickedOnce, helpClickedOnce)                         // true once the help button needs no highlight
    Engine::Event<Setting<>&>& SoundEnabledChanged() { return soundEnabled.changed; }
    Engine::Event<Setting<>&>& MusicEnabledChanged() { return musicEnabled.changed; }
    Engine::Event<Setting<>&>& NotificationsEnabledChanged() { return notificationsEnabled.changed; }
    Engine::Event<Setting<>&>& HelpClickedOnceChanged() { return helpClickedOnce.changed; }

    // The tile set that determines the pictures on the tiles. 0 if none is selected. Unknown IDs are replaced with 0.
    int GetSelectedTileSetId() const { return selectedTileSetId.GetValue(); }
    void SetSelectedTileSetId(int id);
    Engine::Event<Setting<>&>& SelectedTileSetIdChanged() { return selectedTileSetId.changed; }
    PROPERTY(bool, NewTilesetUpdated, newTileSetUpdated)   // true once the game has selected the default tile set for the player
    int GetOldTilesetCount() const { return oldTilesetCount.GetValue(); }

    // Consents. Policies are identified by their version.
    PROPERTY(bool, ShowPersonalizedAds, showPersonalizedAds)
    Engine::Event<Setting<>&>& ShowPersonalizedAdsChanged() { return showPersonalizedAds.changed; }
    bool GetTrackPersonalData() const { return trackPersonalData.GetValue(); }
    void SetTrackPersonalData(bool track);
    PROPERTY(int, LastAcknowledgedToS, lastAcknowledgedToS)
    PROPERTY(int, LastAcknowledgedPrivacy, lastAcknowledgedPrivacy)
    PROPERTY(int, LastAcknowledgedSummary, lastAcknowledgedSummary)
    IdfaSetting& GetIdfa() { return idfa; }

    // Logins, and data for the backend. PROPERTY declares functions that read and change a saved value, such as GetUpdateRequired()
    // and SetUpdateRequired().
    PROPERTY(bool, GooglePlayLoginTried, googlePlayLoginTried)   // nothing reads it, but saved games contain it
    // When the game starts, it logs the player in to the phone's games service. These two say whether it has ever tried that, and
    // whether the player was logged in there the last time.
    PROPERTY(bool, AutoLoginTried, autoLoginTried)
    PROPERTY(bool, ThirdPartyLoggedIn, thirdPartyLoggedIn)
    // The backend recognizes the phone by an ID that is called Orbix. True until this ID is connected with the player's account.
    PROPERTY(bool, RequiresOrbixLinking, requiresOrbixLinking)
    PROPERTY(std::string, ProgressSyncDate, progressSyncDate)    // nothing reads it, but saved games contain it
    PROPERTY(bool, UpdateRequired, updateRequired)               // true if this version of the game is too old for the backend
    ProfileSettings& GetProfile() { return profile; }

    // Purchases
    SettingsDict<PendingPurchaseSetting>& GetPendingPurchases() { return pendingPurchases; }
    SettingsDict<PendingPurchaseSetting>& GetRejectedPendingPurchases() { return rejectedPendingPurchases; }
    PaidGoods& GetPaidGoods() { return paidGoods; }
    const std::vector<std::string>& GetUnHandledOfflineTransactions() const {
        return unhandledOfflineTransactions.GetList();
    }
    const std::vector<std::string>& GetHandledOnlineTransactions() const { return handledOnlineTransactions.GetList(); }
    void SetUnhandledOfflineTransaction(const std::string& transId, bool handledOnline);
    void SetHandledTransaction(const std::string& transId);
    SettingsGenericList<std::string>& GetUnverifiedGiftCodes() { return unverifiedGiftCodes; }
    PROPERTY(bool, IsPayer, isPayer)
    PROPERTY(int, ShopTier, shopTier)
    Engine::Event<Setting<>&>& IsPayerChanged() { return isPayer.changed; }
    Engine::Event<Setting<>&>& ShopTierChanged() { return shopTier.changed; }
    // `hasPiggyGold` is true if the bundle came with the gold from the player's piggy bank.
    void UpdatePayerState(int tier, const std::string& bundleId = {}, const std::string& productId = {},
                          bool hasPiggyGold = false);
    double CalculateGoldFactor() const;      // above 1 if the last purchase was long ago
    bool SeesAdsAgain() const;               // true if ads that were removed for a while may be shown again
    PROPERTY(bool, IsAdOriented, isAdOriented)
    double GetFreeGoldTimeoutSecondsLeft(Deadline::Seconds maxDuration) const { return nextFreeGoldAt.GetSecondsLeft(maxDuration); }
    void SetFreeGoldTimeoutSeconds(double seconds) { nextFreeGoldAt.SetSecondsLeft(seconds); }
    PROPERTY(int, PiggyGiftsAfterFullGiven, piggyGiftsAfterFullGiven)

    // The state of other features
    TournamentSetting& GetTournamentSetting(TournamentTypes type) { return tournaments[static_cast<int>(type)]; }
    ClubSettings& GetClubSettings() { return *club; }
    MicroEventsSetting& GetMicroEvents() { return *microEvents; }
    OffersSetting& GetOffers() { return *offers; }
    SegmentationSetting& GetSegmentation() { return *segmentation; }
    AutoPopupsSetting& GetAutoPopups() { return *autoPopups; }
    SettingsDict<Setting<bool>>& GetPredictions() { return predictions; }
    Setting<bool>& GetHasSeenCruiseShop() { return hasSeenCruiseShop; }
    SettingTimestamp& GetWelcomeWagonTriggeredAt() { return welcomeWagonTriggeredAt; }
    SettingTimestamp& GetWelcomeWagonActiveUntil() { return welcomeWagonActiveUntil; }
    Setting<float>& GetWelcomeWagonWinChance() { return welcomeWagonWinChance; }
    int GetTileSetEventCachedLevelIndex() const { return tileSetEventCachedIndex.levelIndex; }
    void SetTileSetEventCachedLevelIndex(int index) { tileSetEventCachedIndex.levelIndex = index; }
    int GetTileSetEventCachedWorldIndex() const { return tileSetEventCachedIndex.worldIndex; }
    void SetTileSetEventCachedWorldIndex(int index) { tileSetEventCachedIndex.worldIndex = index; }
    void ResetTilesetLevel() { tileSetEventCachedIndex = noLevel; }

    void HandleLevelQuit(LeaveLevelType leaveType);
    bool ConvertOldFTUESettings();           // converts tutorials from older versions; false if that isn't necessary

    // The time since the game was last moved to the background. It can be negative if the device's clock was set back.
    double GetSecondsSinceSessionStop();
    void SaveSessionStop() { focusLostTimeAt.SetDate(Engine::Clock::GetUtc()); }
    void AddFocusEvent();

    // Profile data from older versions
    struct OldProfile {
        Setting<std::string> name{"profileName", "Guest"};
        Setting<int> pictureSpriteId{"profilePictureSpriteId", 0};
        Setting<int> borderSpriteId{"profileBorderSpriteId", 0};
        Setting<bool> wasConnectedToFacebook{"wasConnectedToFacebook", false};
    };
    const OldProfile& GetOldProfile() const { return oldProfile; }

private:
    static constexpr WorldLevelIndex noLevel = {-1, -1};

    void AddSettingsOfOlderVersions();
    std::set<std::string> FindTutorialsPlayedInOldVersion() const;
    void OnApplicationFocus(const FocusEventArgs& e);

    UserProgress& progress;

    SettingsDict<TournamentSetting> tournaments{"tournaments"};   // the key is the number of the tournament type
    SettingsGenericList<std::string> unhandledOfflineTransactions{"handledOfflineTransactions"};   // the saved name is wrong
    SettingsGenericList<std::string> handledOnlineTransactions{"handledOnlineTransactions"};
    Setting<bool> soundEnabled{"soundEnabled", true};
    Setting<bool> musicEnabled{"musicEnabled", true};
    Setting<bool> notificationsEnabled{"notificationsEnabled", true};
    Setting<bool> pushPermissionLevelReached{"pushPermissionLevelReached", false};
    SettingTimestamp welcomeWagonTriggeredAt{"welcomeWagonTriggeredAt", 0};
    SettingTimestamp welcomeWagonActiveUntil{"welcomeWagonActiveUntil", 0};
    Setting<float> welcomeWagonWinChance{"welcomeWagonWinChance", 0};
    Setting<std::string> progressSyncDate{"progressSyncDate", ""};
    Setting<bool> isPayer{"isPayer", false};
    Setting<bool> googlePlayLoginTried{"googlePlayLoginTried", false};
    Setting<bool> autoLoginTried{"autoLoginTried", false};
    Setting<bool> thirdPartyLoggedIn{"thirdPartyLoggedIn", false};
    Setting<int> shopTier{"shopTier", 0};
    SettingTimestamp focusLostTimeAt{"focusLostTimeAt", 0};
    Setting<int> selectedTileSetId{"selectedTileSetId", 0};
    SettingTimestamp nextFreeGoldAt{"nextFreeGoldAt", 0};
    Setting<bool> useAutoZoom{"useAutoZoom", true};
    Setting<int> lastAcknowledgedToS{"lastAcknowledgedToS", -1};
    Setting<int> lastAcknowledgedPrivacy{"lastAcknowledgedPrivacy", -1};
    Setting<int> lastAcknowledgedSummary{"lastAcknowledgedSummary", -1};
    Setting<bool> helpClickedOnce{"helpClickedOnce", false};
    Setting<int> piggyGiftsAfterFullGiven{"piggyGiftsAfterFullGiven", 0};
    Setting<bool> showPersonalizedAds{"showPersonalizedAds", true};
    Setting<bool> trackPersonalData{"trackpersonalData", true};
    SettingsDict<Setting<bool>> predictions{"predictions"};
    Setting<bool> updateRequired{"updateRequired", false};
    Setting<bool> requiresOrbixLinking{"requiresOrbixLinking", true};
    IdfaSetting idfa;
    std::unique_ptr<ClubSettings> club;
    std::unique_ptr<OffersSetting> offers;
    std::unique_ptr<MicroEventsSetting> microEvents;
    std::unique_ptr<SegmentationSetting> segmentation;
    SettingsDict<PendingPurchaseSetting> pendingPurchases{"pendingPurchases"};
    SettingsDict<PendingPurchaseSetting> rejectedPendingPurchases{"rejectedPendingPurchases"};
    PaidGoods paidGoods;
    SettingsGenericList<std::string> unverifiedGiftCodes{"unverifiedGiftCodes"};
    Setting<bool> hasSeenCruiseShop{"hasSeenCruiseShop", false};
    ProfileSettings profile{*this};
    Setting<bool> isAdOriented{"isAdOriented", false};
    Setting<bool> newTileSetUpdated{"newTileSetUpdated", false};
    Setting<int> oldTilesetCount{"oldTilesetCount", 0};

    OldProfile oldProfile;
    std::deque<Setting<bool>> oldFlags;
    Setting<std::string> activeExperimentId{"activeExperimentId", ""};   // unused, but still saved
    Setting<int> activeExperimentVariantIndex{"activeExperimentVariantIndex", -1};

    // Not saved
    std::unique_ptr<AutoPopupsSetting> autoPopups;
    WorldLevelIndex tileSetEventCachedIndex = noLevel;
    bool didLogTimeErrorThisSession = false;
    bool madePurchaseThisSession = false;
};

}  // namespace Corvex
