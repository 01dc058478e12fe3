#include "game/ads/buttons/MapAdButton.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/ads/FreeGoldAdManager.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(MapAdButton)

namespace {

FreeGoldAdManager& GetManager() { return *DataFramework::Get<FreeGoldAdManager>(); }

}  // namespace

void MapAdButton::Describe(Engine::Fields& fields) { AUTHORED(fields, button, adCoinText); }

void MapAdButton::OnCreate() {
    button->clicked.Add(this, &MapAdButton::OnPressed);
    GetManager().freeGoldAdStateChanged.Add(this, &MapAdButton::UpdateButton);
    GetPlayer().GetSettings().ShopTierChanged().Add(*this, [this](Setting<>&) { UpdateButton(); });
}

void MapAdButton::SetFTUEMode(bool active) {
    if (active == isTutorialRunning) return;
    isTutorialRunning = active;
    UpdateButton();
}

// Shows the button if the player can watch a video for gold now. Analytics learns once about each such offer.
void MapAdButton::UpdateButton() {
    const bool hasEverPaid = GetPlayer().GetSettings().GetShopTier() > 0;   // the tier is the highest price so far
    const bool isOffered = !isTutorialRunning && GetManager().IsOffered() && !hasEverPaid;
    if (!isOffered) isReported = false;    // the next offer must be reported again
    if (!GetObject().IsActive()) return;   // the player can't see the button yet
    if (isOffered && !isReported) {
        isReported = true;
        GetManager().ReportButtonShown(AdPlacement::MainMenu, RewardedVideoType::FreeGold);
    }
    if (isOffered && adCoinText) adCoinText->SetText(std::to_string(GetManager().GetBaseBundle()[GoodType::Gold]));
    button->GetObject().SetActive(isOffered);
}

void MapAdButton::OnPressed() {
    GetManager().ReportButtonClick(AdPlacement::MainMenu, RewardedVideoType::FreeGold);
    GetManager().PlayVideos();
}

}  // namespace Corvex::Zuzivaz
