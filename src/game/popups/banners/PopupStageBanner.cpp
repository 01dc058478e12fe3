#include "game/popups/banners/PopupStageBanner.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupStageBanner)

void PopupStageBanner::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, bannerText);
}

void PopupStageBanner::OnCreate() {
    PopupBase::OnCreate();
    ASSERT_PRESENT(bannerText);
}

void PopupStageBanner::UpdatePopup(const PopupData& newData) {
    if (const auto data = Expect<StageBannerData>(newData)) bannerText->SetText(data->text);
}

}  // namespace Corvex::Zuzivaz
