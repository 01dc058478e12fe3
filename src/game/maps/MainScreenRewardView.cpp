#include "game/maps/MainScreenRewardView.h"

#include "engine/scene/ComponentTypes.h"
#include "game/play/popups/WinPUGiftSection.h"

namespace Corvex {

REGISTER_COMPONENT(MainScreenRewardView)

void MainScreenRewardView::OnCreate() {
    Zuzivaz::WinPUGiftSection::goldWon.Add(this, &MainScreenRewardView::RefreshGoldWon);
}

void MainScreenRewardView::PlayMainScreenRewardsAnimation(const ProgressStruct&, std::function<void()> onComplete) {
    initialGoldAmount += goldToAdd;
    goldToAdd = 0;
    if (onComplete) onComplete();
}

}  // namespace Corvex
