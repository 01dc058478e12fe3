#include "game/popups/framework/GiveWay.h"

#include "engine/core/Clock.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GoodsFlight.h"

namespace Corvex::Popup {

using CommandLibrary::CommandDelegate;

CommandDelegate GiveWay(CommandDelegate command, Attention attention) {
    constexpr double longestSilence = 1;
    return [=, shown = Engine::Clock::GetUnscaledTime()](double& deltaTime) mutable {
        const double now = Engine::Clock::GetUnscaledTime();
        if (PopupManager::GetInstance().IsPlayerBusy() || GoodsFlight::IsUnderWay()) shown = now;
        if (now - shown > longestSilence) attention.GiveBack();
        return command(deltaTime);
    };
}

}  // namespace Corvex::Popup
