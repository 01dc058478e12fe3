#include "game/social/tabs/ClubTabsGroup.h"

#include "engine/scene/ComponentTypes.h"
#include "game/foundation/scene/TransformExtension.h"
#include "game/social/tabs/MyClubTab.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(ClubTabToggle)
REGISTER_COMPONENT(ClubTabsGroup)

namespace {

bool IsInClub() { return GetPlayer().GetSettings().GetClubSettings().IsInClub(); }

}  // namespace

void ClubTabsGroup::Describe(Engine::Fields& fields) {
    TabsGroup::Describe(fields);
    LIST_FIELDS(fields, clubInfoGO, tabsContainerRectTransform, joinRequestsIndicator);
}

void ClubTabsGroup::UpdateActiveState(const ClubTab& tab, bool isInClub) {
    const bool isOpen = IsForMembers(tab.GetType()) == isInClub;
    tab.GetObject().SetActive(isOpen && tab.GetToggle()->IsOn());
    tab.GetToggle()->GetObject().SetActive(isOpen);
}

// Shows the tabs for members, or those for players without a club.
void ClubTabsGroup::ShowAvailableTabs(bool selectsDefaultTab) {
    const bool isInClub = IsInClub();
    for (const auto& tab : tabs) UpdateActiveState(*tab, isInClub);
    if (selectsDefaultTab) ShowDefaultTab();
    clubInfoGO->SetActive(isInClub);
    const int joinRequests = CountJoinRequests();
    const bool hasNumberChanged = joinRequestsIndicator->GetCurrentAmount() != joinRequests;
    if (hasNumberChanged) joinRequestsIndicator->SetAmount(joinRequests, /*skipAnimation=*/false);   // the badge moves each time
    Extension::TransformExtension::SetAnchorY(*tabsContainerRectTransform,
                                              isInClub ? TabsYOffsetWithClub : TabsYOffsetWithoutClub);
}

void ClubTabsGroup::ShowDefaultTab() { Choose(IsInClub() ? ClubTabType::Chat : ClubTabType::Join); }

}  // namespace Corvex::Zuzivaz
