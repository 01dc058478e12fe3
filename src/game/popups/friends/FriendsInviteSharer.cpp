#include "game/popups/friends/FriendsInviteSharer.h"

#include "engine/core/Barrier.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/device/IShareSheet.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex {

// Opens the phone's share dialog with a text that invites friends to the game, and contains a link to it.
void FriendsInviteSharer::ShareInvite() {
    if (!IShareSheet::instance) return;   // the device has no such dialog
    const auto share = [] {
        // The configuration contains the link. Experiments can replace it for a part of the players.
        const std::string link = GetExperimentLink(&ConfigurationDelta::inviteLink);
        IShareSheet::instance->Share({.title = Translate("button_invite"),
                                      .subject = Translate("invite_subject"),
                                      .text = Translate("invite_text", link)});
    };
    Engine::Guard(share, "while an invitation is shared");   // only logs errors
}

std::string GetExperimentLink(std::string ConfigurationDelta::*link) {
    return DataFramework::Get<GameConfigBehaviour>()->GetConfigValue(link, [](const std::string& value) { return !value.empty(); });
}

}  // namespace Corvex
