#pragma once

#include <string>

#include "game/foundation/settings/Setting.h"

namespace Corvex {

class UserSettings;

// The player's profile, as other players see it.
class ProfileSettings : public Setting<> {
public:
    explicit ProfileSettings(UserSettings& userSettings);

    PROPERTY(std::string, UserName, userName)
    PROPERTY(int, PictureSpriteId, pictureSpriteId)
    PROPERTY(int, BorderSpriteId, borderSpriteId)
    PROPERTY(bool, WasConnectedToFacebook, wasConnectedToFacebook)

    // The name as the player has typed it. It is saved URL-escaped. Everything after a zero-width space is ignored.
    static std::string ReadName(const std::string& escapedName);
    std::string GetDisplayName() const { return ReadName(GetUserName()); }
    void SetDisplayName(const std::string& name);

    void ConvertOldSettings();   // copies the profile from the old settings, once

private:
    UserSettings& userSettings;
    Setting<std::string> userName{"userName", "Guest"};
    Setting<int> pictureSpriteId{"pictureSpriteId", 0};
    Setting<int> borderSpriteId{"borderSpriteId", 0};
    Setting<bool> wasConnectedToFacebook{"wasConnectedToFacebook", false};
    Setting<bool> areSettingsTransitioned{"areSettingsTransitioned", false};
};

}  // namespace Corvex
