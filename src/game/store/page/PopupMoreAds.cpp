#include "game/store/page/PopupMoreAds.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/foundation/extensions/Translation.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupMoreAds)

void PopupMoreAds::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, collectedAmount, addingAmount, rewardText, moreAdsObject, collectButton, increaseButton);
}

void PopupMoreAds::OnCreate() {
    PopupBase::OnCreate();
    collectButton->clicked.Add(this, &PopupMoreAds::ClosePopup);
    increaseButton->clicked.Add(*this, [this] { CloseAndThen(&FreeGoldAdManager::StartNextAd); });
}

// This popup opens between two videos for which the player gets gold. It shows how much they have already got.
void PopupMoreAds::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<PopupMoreAdsData>(newData);
    if (!data) return;
    adManager = data->adManager;
    OnUpdate();   // fills in the amounts before the popup becomes visible
}

// Shows how much gold the player has got for the videos so far, and how much they get for the next one. That video may become
// available or unavailable while the popup is open.
void PopupMoreAds::OnUpdate() {
    if (!adManager) return;
    const int collected = adManager->GetCurrentBundle()[GoodType::Gold];
    rewardText->SetText(Translate("pu_moreAds_reward", collected));
    collectedAmount->SetText(fmt::to_string(collected));
    addingAmount->SetText(fmt::format("+{}", adManager->GetAdditionalBundle()[GoodType::Gold]));
    moreAdsObject->SetActive(adManager->HasNextAd());
}

void PopupMoreAds::ClosePopup() { CloseAndThen(&FreeGoldAdManager::ShowReward); }

// When the popup has closed, either the next video starts, or the player gets the gold from all videos so far.
void PopupMoreAds::CloseAndThen(void (FreeGoldAdManager::*nextStep)()) {
    Close([videos = adManager, nextStep] {
        if (videos) (videos.Get()->*nextStep)();
    });
}

}  // namespace Corvex::Zuzivaz
