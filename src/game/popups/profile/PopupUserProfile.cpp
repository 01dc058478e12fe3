#include "game/popups/profile/PopupUserProfile.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/content/RuntimeAddressables.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupUserProfile)

namespace {

constexpr int iconRetries = 3;

}  // namespace

void PopupUserProfile::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, tilesetIcon, playerImage, profileNameText, locationNameText, goldenStarsText, blueStarsText, locationGroup);
}

// Only one profile can be open or loading at a time. If this popup may open, this function also registers it as that profile, so
// that a second tap can't open another.
ErrorType PopupUserProfile::CheckOpenConditions(const PopupData& data) {
    const auto profile = Expect<UserProfilePuData>(data);
    if (!profile || !profile->userProfile || loadingOrOpenProfile) return ErrorType::Silent;
    loadingOrOpenProfile = this;   // until ReturnToPool() is called, which also happens if the popup fails to open
    return ErrorType::None;
}

void PopupUserProfile::ReturnToPool() {
    if (loadingOrOpenProfile == this) loadingOrOpenProfile = nullptr;
    PopupBase::ReturnToPool();
}

// Shows what everybody may know about a player. The city is only shown if the caller knows it.
void PopupUserProfile::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<UserProfilePuData>(newData);
    if (!data || !data->userProfile) return;
    const FacebookUserProfile& profile = *data->userProfile;
    playerImage->SetProfile(profile, /*club=*/nullptr, /*canShowLaurelWreath=*/true);
    profileNameText->SetPlainText(profile.GetProfileNameOrDefault());
    goldenStarsText->SetText(std::to_string(profile.goldenStarCount));
    blueStarsText->SetText(std::to_string(profile.blueStarCount));
    const auto* city = data->currentLocation ? GetConfiguration().GetCity(*data->currentLocation) : nullptr;
    locationGroup->SetActive(city != nullptr);
    if (city) locationNameText->SetText(Translate("pu_profile_location", city->GetLocalizedName()));
    LoadTileSetIcon(profile.selectedTileSetId);
}

// Shows the tiles with which this player plays. Their picture may have to be downloaded first.
void PopupUserProfile::LoadTileSetIcon(int tileSetId) {
    shownTileSetId = tileSetId;
    tilesetIcon->SetEnabled(false);
    if (!GetConfiguration().HasTileSet(tileSetId)) return;
    const auto showIcon = [self = Engine::Handle(this), tileSetId](const Engine::SpriteRef& icon) {
        if (!self || self->shownTileSetId != tileSetId) return;   // the popup shows another profile now
        self->tilesetIcon->SetSprite(icon);
        self->tilesetIcon->SetEnabled(true);
    };
    const RuntimeTileSetAddressable tileSet(GetConfiguration().GetTileSetName(tileSetId));
    tileSet.GetIconAsync(showIcon, /*errorCallback=*/{}, iconRetries);
}

}  // namespace Corvex::Zuzivaz
