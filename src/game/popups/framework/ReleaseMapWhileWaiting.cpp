#include "game/popups/framework/ReleaseMapWhileWaiting.h"

#include "engine/core/Clock.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GoodsFlight.h"

namespace Corvex::Popup {

using CommandLibrary::CommandDelegate;

// Runs a command while the level map is locked. `attention` keeps the token that locks the map. If the player has seen no popup,
// spinner, tutorial or flying reward for a second, for example because the command waits for the server, releases this token.
CommandDelegate ReleaseMapWhileWaiting(CommandDelegate command, Attention attention) {
    constexpr double maxIdleSeconds = 1;
    return [=, lastVisible = Engine::Clock::GetUnscaledTime()](double& deltaTime) mutable {
        const double now = Engine::Clock::GetUnscaledTime();
        const bool isShowingSomething = PopupManager::GetInstance().IsPlayerBusy() || GoodsFlight::IsUnderWay();
        if (isShowingSomething) lastVisible = now;
        if (now - lastVisible > maxIdleSeconds) attention.ReleaseTokens();   // unlocks the map; the command goes on
        return command(deltaTime);
    };
}

}  // namespace Corvex::Popup
