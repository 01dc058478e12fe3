#include "game/popups/framework/GiveWay.h"

#include "engine/core/Clock.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GoodsFlight.h"

namespace Corvex::Popup {

using CommandLibrary::CommandDelegate;

CommandDelegate GiveWay(CommandDelegate command, std::function<void()> unlock) {
    constexpr double longestSilence = 1;
    return [=, shown = Engine::Clock::GetUnscaledTime()](double& deltaTime) mutable {
        const double now = Engine::Clock::GetUnscaledTime();
        if (PopupManager::GetInstance().IsPlayerBusy() || GoodsFlight::IsUnderWay()) shown = now;
        if (now - shown > longestSilence) unlock();
        return command(deltaTime);
    };
}

}  // namespace Corvex::Popup
