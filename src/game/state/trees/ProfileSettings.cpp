#include "game/state/trees/ProfileSettings.h"

#include "engine/core/Encoding.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/extensions/Visible.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {

ProfileSettings::ProfileSettings(UserSettings& userSettings) : userSettings(userSettings) {
    SetName("profile");
    AddSyncedSettings(userName, pictureSpriteId, borderSpriteId, wasConnectedToFacebook, areSettingsTransitioned);
}

// Returns a name as players see it. Nobody sees what comes after a zero-width space. Players without a visible name are called
// "Guest", translated into the language of the game.
std::string ProfileSettings::ReadName(const std::string& escapedName) {
    std::string name = Engine::UnescapeUrl(escapedName);
    name = name.substr(0, name.find("\u200B"));
    return escapedName == "Guest" || !Extension::IsVisible(name) ? Translate("profileName_guest") : name;
}

void ProfileSettings::SetDisplayName(const std::string& name) { SetUserName(Engine::EscapeUrl(name)); }

// Older versions of the game saved the profile in UserSettings. Copies it from there, once.
void ProfileSettings::ConvertOldSettings() {
    if (areSettingsTransitioned.GetValue()) return;
    const UserSettings::OldProfile& old = userSettings.GetOldProfile();
    SetUserName(old.name.GetValue());
    SetPictureSpriteId(old.pictureSpriteId.GetValue());
    SetBorderSpriteId(old.borderSpriteId.GetValue());
    SetWasConnectedToFacebook(old.wasConnectedToFacebook.GetValue());
    areSettingsTransitioned.SetValue(true);
}

}  // namespace Corvex
