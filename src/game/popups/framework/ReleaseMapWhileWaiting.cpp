#include "game/popups/framework/ReleaseMapWhileWaiting.h"

#include "engine/core/Clock.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GoodsFlight.h"

namespace Corvex::Popup {

using CommandLibrary::CommandDelegate;

// While `command` shows something on the level map, such as a gift, the map is locked: it ignores touches. But `command` may also
// have to wait, for example for the server. If the player has seen nothing happen for a second, the map is unlocked.
CommandDelegate ReleaseMapWhileWaiting(CommandDelegate command, Attention attention) {
    constexpr double maxIdleSeconds = 1;
    // The result is a command that does the same as `command`. The game calls it in each frame until it is over.
    return [=, lastVisible = Engine::Clock::GetUnscaledTime()](double& deltaTime) mutable {
        const double now = Engine::Clock::GetUnscaledTime();
        const bool isShowingSomething = PopupManager::GetInstance().IsPlayerBusy() || GoodsFlight::IsUnderWay();
        if (isShowingSomething) lastVisible = now;
        if (now - lastVisible > maxIdleSeconds) attention.ReleaseTokens();   // one of these tokens has locked the map
        return command(deltaTime);
    };
}

}  // namespace Corvex::Popup
