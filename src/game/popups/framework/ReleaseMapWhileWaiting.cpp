#include "game/popups/framework/ReleaseMapWhileWaiting.h"

#include <optional>

#include "engine/core/Clock.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GoodsFlight.h"
#include "game/tutorials/FTUEManager.h"

namespace Corvex::Popup {

using CommandLibrary::CommandDelegate;

// While `command` shows something on the level map, such as a gift, the map is locked: it ignores touches. But `command` may also
// have to wait, for example for the server. If the player has seen nothing happen for a second, the map is unlocked until the next
// popup opens by itself.
CommandDelegate ReleaseMapWhileWaiting(CommandDelegate command, Attention attention) {
    constexpr double maxIdleSeconds = 1;
    // The result is a command that does the same as `command`. The game calls it in each frame until it is over.
    return [=, lastVisible = Engine::Clock::GetUnscaledTime(), countAtRelease = std::optional<int>()](double& deltaTime) mutable {
        const PopupManager& popups = PopupManager::GetInstance();
        const double now = Engine::Clock::GetUnscaledTime();
        const bool isShowingSomething = popups.IsPlayerBusy() || GoodsFlight::IsWatched();
        if (isShowingSomething) lastVisible = now;
        if (now - lastVisible > maxIdleSeconds) {
            attention.ReleaseTokens();   // one of these tokens has locked the map
            countAtRelease = PopupManager::unrequestedCount;
        }
        // Lock the map again for the popups that follow. But not for popups that the player has opened, because these can lead to a
        // level, and not during a tutorial, which may ask the player to tap the map.
        const bool hasNextOpened = countAtRelease && PopupManager::unrequestedCount > *countAtRelease && !popups.IsClear();
        if (hasNextOpened && popups.GetLevelMap() && !FTUEManager::GetInstance()->IsRunning()) {
            attention.KeepUntilOver(popups.GetLevelMap()->Lock());
            countAtRelease.reset();
        }
        return command(deltaTime);
    };
}

}  // namespace Corvex::Popup
