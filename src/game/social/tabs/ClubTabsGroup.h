#pragma once

#include "game/social/tabs/ClubTabs.h"
#include "game/widgets/buttons/Indicator.h"
#include "game/widgets/tabs/TabsGroup.h"

namespace Corvex::Zuzivaz {

// Members talk and see their club, others join one or found their own.
class ClubTabsGroup : public UI::TabsGroup<ClubTabType, ClubTab> {
public:
    void UnlockClubs(bool shouldShowFirstPage);   // shows the tabs that are for the player now
    void ShowDefaultTab() override;

    void Describe(Engine::Fields& fields) override;

private:
    static constexpr float TabsYOffsetWithoutClub = 0, TabsYOffsetWithClub = -125;

    static void UpdateActiveState(const ClubTab& tab, bool isInClub);

    Engine::Handle<Engine::SceneObject> clubInfoGO;   // the club's name and badge
    Engine::Handle<Engine::RectTransform> tabsContainerRectTransform;
    Engine::Handle<UI::Indicator> joinRequestsIndicator;   // on the tab where they are answered
};

}  // namespace Corvex::Zuzivaz
