#include "game/social/popups/PopupClubBadgeSelection.h"

#include <utility>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/content/AvatarsProvider.h"
#include "game/content/FallbackAddressable.h"
#include "game/content/ZuzivazAddressableManager.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/social/form/UpdateClubBehaviour.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(BadgeSelectionItem)
REGISTER_COMPONENT(PopupClubBadgeSelection)

void BadgeSelectionItem::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, badgeImage, selectButton); }

void BadgeSelectionItem::Init(const Engine::SpriteRef& picture, int badgeId, PopupClubBadgeSelection& popup) {
    badgeImage->SetSprite(picture);
    selectButton->clicked.Add(popup, [&popup, badgeId] { popup.SelectBadge(badgeId); });
}

void PopupClubBadgeSelection::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, clubBadge, badgeTemplate, badgeArea, badgesGrid, changeButton);
}

void PopupClubBadgeSelection::OnCreate() {
    PopupBase::OnCreate();
    changeButton->clicked.Add(this, &PopupClubBadgeSelection::OnChangeButtonClicked);
}

void PopupClubBadgeSelection::OnDisable() {
    for (const auto& badge : std::exchange(generatedBadges, {})) badge->GetObject().Destroy();
    PopupBase::OnDisable();
}

// Lists all badges from which a club can choose, and selects the one that the club has now. OnDisable() removes the list again.
void PopupClubBadgeSelection::UpdatePopup(const PopupData& newData) {
    data = Expect<ClubBadgeSelectionData>(newData);
    if (!data) return;
    SelectBadge(data->badgeId);
    FitCells();
    // The game contains the pictures of all badges, and may have downloaded newer ones.
    const auto avatars = DataFramework::Get<AddressableManager>()->GetBuiltInOrNewerAsset<AvatarsProviderAddressable>();
    if (!avatars) return;
    for (const auto& badge : avatars->GetClubBadges()) {
        BadgeSelectionItem& item = Engine::SceneObject::Instantiate(badgeTemplate, &*badgeArea);
        item.GetObject().SetName(fmt::format("Badge_{}", badge.index));
        item.Init(badge.sprite, badge.index, *this);
        item.GetObject().SetActive(true);
        generatedBadges.emplace_back(&item);
    }
}

// Makes the badges so large that a row fills the width of the popup.
void PopupClubBadgeSelection::FitCells() {
    const float margins = badgesGrid->padding.x + badgesGrid->padding.z;
    const float gaps = (AmountOfColumns - 1) * badgesGrid->spacing.x;
    const float size = (badgeArea->GetSize().x - margins - gaps) / AmountOfColumns;
    badgesGrid->columns = AmountOfColumns;
    badgesGrid->cellSize = {size, size};
    badgesGrid->MarkChanged();
}

void PopupClubBadgeSelection::SelectBadge(int badgeId) {
    selectedBadgeId = badgeId;
    clubBadge->SetBadge(badgeId);
}

void PopupClubBadgeSelection::OnChangeButtonClicked() {
    if (data->updateClubBehaviour) data->updateClubBehaviour->UpdateSelectedBadge(selectedBadgeId);
    ClosePopup();
}

}  // namespace Corvex::Zuzivaz
