#pragma once

#include "game/social/tabs/ClubTabs.h"
#include "game/widgets/buttons/Indicator.h"
#include "game/widgets/tabs/TabsGroup.h"

namespace Corvex::Zuzivaz {

// The tabs of the club screen. Members see their chat and their club. Other players can join or create a club.
class ClubTabsGroup : public UI::TabsGroup<ClubTabType, ClubTab> {
public:
    void ShowAvailableTabs(bool selectsDefaultTab);
    void ShowDefaultTab() override;

    void Describe(Engine::Fields& fields) override;

private:
    static constexpr float TabsYOffsetWithoutClub = 0, TabsYOffsetWithClub = -125;

    static void UpdateActiveState(const ClubTab& tab, bool isInClub);

    Engine::Handle<Engine::SceneObject> clubInfoGO;   // the club's name and badge
    Engine::Handle<Engine::RectTransform> tabsContainerRectTransform;
    Engine::Handle<UI::Indicator> joinRequestsIndicator;   // number of join requests, on the tab MyClub
};

}  // namespace Corvex::Zuzivaz
