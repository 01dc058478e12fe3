#include "game/popups/banners/PopupStageBannerFirstWins.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/foundation/logging/Assert.h"
#include "game/widgets/effects/SnowGlobeItem.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupStageBannerFirstWins)

void PopupStageBannerFirstWins::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, snowGlobe, bannerButton);
}

void PopupStageBannerFirstWins::OnCreate() {
    PopupBase::OnCreate();
    ASSERT_PRESENT(snowGlobe);
    bannerButton->clicked.Add(this, &PopupStageBannerFirstWins::OnBannerClicked);
}

// The snow globe shows how much the first win of this level is worth. Each lost attempt makes it worth less.
void PopupStageBannerFirstWins::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<StageBannerFirstWinsData>(newData);
    if (!data) return;
    snowGlobe->UpdateGlobe(data->retryCount);
    clickAction = data->clickAction;   // closes the banner early
}

void PopupStageBannerFirstWins::OnBannerClicked() {
    if (clickAction) clickAction();
}

}  // namespace Corvex::Zuzivaz
