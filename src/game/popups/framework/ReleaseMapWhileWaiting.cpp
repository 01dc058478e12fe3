#include "game/popups/framework/ReleaseMapWhileWaiting.h"

#include "engine/core/Clock.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GoodsFlight.h"

namespace Corvex::Popup {

using CommandLibrary::CommandDelegate;

// Lets a command lock the level map only as long as the player sees that something happens. `attention` keeps the lock. If no
// popup, spinner, tutorial or flying reward has been visible for a second, the map is unlocked, and the command goes on.
CommandDelegate ReleaseMapWhileWaiting(CommandDelegate command, Attention attention) {
    constexpr double maxIdleSeconds = 1;
    return [=, lastVisible = Engine::Clock::GetUnscaledTime()](double& deltaTime) mutable {
        const double now = Engine::Clock::GetUnscaledTime();
        const bool isShowingSomething = PopupManager::GetInstance().IsPlayerBusy() || GoodsFlight::IsUnderWay();
        if (isShowingSomething) lastVisible = now;
        if (now - lastVisible > maxIdleSeconds) attention.ReleaseKept();   // unlocks the map
        return command(deltaTime);
    };
}

}  // namespace Corvex::Popup
