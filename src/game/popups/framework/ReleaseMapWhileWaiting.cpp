#include "game/popups/framework/ReleaseMapWhileWaiting.h"

#include "engine/core/Clock.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GoodsFlight.h"

namespace Corvex::Popup {

using CommandLibrary::CommandDelegate;

CommandDelegate ReleaseMapWhileWaiting(CommandDelegate command, Attention attention) {
    constexpr double maxIdleSeconds = 1;
    return [=, lastActive = Engine::Clock::GetUnscaledTime()](double& deltaTime) mutable {
        const double now = Engine::Clock::GetUnscaledTime();
        if (PopupManager::GetInstance().IsPlayerBusy() || GoodsFlight::IsUnderWay()) lastActive = now;
        if (now - lastActive > maxIdleSeconds) attention.ReleaseKept();
        return command(deltaTime);
    };
}

}  // namespace Corvex::Popup
