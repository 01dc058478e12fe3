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

bool AutoPopupSetting::CanShowConfigurable(const CorvexConfigurable& autoPopup) {
    if (!HasBegun(autoPopup) || !ConfigurableSetting::CanShowConfigurable(autoPopup)) return false;
    const auto& conditions = dynamic_cast<const AutoPopup&>(autoPopup).triggers;
    const ClubSettings& club = autoPopups.GetUserSettings().GetClubSettings();
    return !conditions || (conditions->hasClubsAccess.value_or(club.HasClubsAccess()) == club.HasClubsAccess() &&
                           conditions->hasClub.value_or(club.IsInClub()) == club.IsInClub());
}

AutoPopupsSetting::AutoPopupsSetting(UserSettings& userSettings) : userSettings(userSettings) {
    SetName("popups");
    AddSyncedSetting(autoPopups);
}

AutoPopupSetting& AutoPopupsSetting::Assign(const AutoPopup& autoPopup) {
    AutoPopupSetting& setting = autoPopups[autoPopup.id];
    const std::string& lastShown = setting.GetCurrentConfigurableSubId();
    if (!lastShown.empty() && lastShown != autoPopup.GetSubId()) setting.Reset();
    if (!setting.IsAssigned()) setting.Assign(autoPopup);
    return setting;
}

}  // namespace Corvex
