#include "game/state/trees/AutoPopupsSetting.h"

#include "game/state/events/ClubSettings.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {
namespace {

// Returns true if the popup's schedule has started. Always returns true for popups that repeat without an end, for example each
// Monday.
bool HasBegun(const CorvexConfigurable& autoPopup) {
    const bool repeatsForever = !autoPopup.start.startCron.empty() && autoPopup.end.endCron.empty();
    return repeatsForever || autoPopup.GetStartTimestamp() <= Engine::Clock::GetUnixMilliseconds();
}

}  // namespace

AutoPopupSetting::AutoPopupSetting(AutoPopupsSetting& autoPopups)
    : ConfigurableSetting(autoPopups.GetUserSettings().GetProgress()), autoPopups(autoPopups) {}

// Returns true if the popup is due, and if the player meets its conditions. A condition that isn't set is always met.
bool AutoPopupSetting::CheckIfDue(const CorvexConfigurable& autoPopup) {
    if (!HasBegun(autoPopup) || !ConfigurableSetting::CheckIfDue(autoPopup)) return false;
    const auto& conditions = dynamic_cast<const AutoPopup&>(autoPopup).triggers;
    if (!conditions) return true;
    const ClubSettings& club = autoPopups.GetUserSettings().GetClubSettings();
    const auto isMet = [](const std::optional<bool>& condition, bool fact) { return !condition || *condition == fact; };
    return isMet(conditions->hasClubsAccess, club.HasClubsAccess()) && isMet(conditions->hasClub, club.IsInClub());
}

AutoPopupsSetting::AutoPopupsSetting(UserSettings& userSettings) : userSettings(userSettings) {
    SetName("popups");
    AddSyncedSetting(autoPopups);
}

// Some popups open by themselves on certain dates, for example each Monday. Returns what the game remembers about such a popup, for
// example that the player has already seen it. This is forgotten when the popup's next date comes.
AutoPopupSetting& AutoPopupsSetting::GetState(const AutoPopup& autoPopup) {
    AutoPopupSetting& setting = autoPopups[autoPopup.id];
    // A sub-ID stands for one of the dates, for example "news_2024030110". It is empty if the popup was never shown.
    const std::string& lastShown = setting.GetCurrentConfigurableSubId();
    const bool wasShownOnEarlierDate = !lastShown.empty() && lastShown != autoPopup.GetSubId();
    if (wasShownOnEarlierDate) setting.Reset();
    if (!setting.IsAssigned()) setting.Assign(autoPopup);   // saves the popup's ID
    return setting;
}

}  // namespace Corvex
