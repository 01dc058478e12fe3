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

void MapAdButton::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, button, adCoinText); }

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

// Shows this button if the player can watch a video now, and get gold for it. Players who have ever paid for something in the game
// don't see it.
void MapAdButton::UpdateButton() {
    const bool hasEverPaid = GetPlayer().GetSettings().GetShopTier() > 0;   // the tier is the highest price so far
    const bool isOffered = !isTutorialRunning && GetManager().IsOffered() && !hasEverPaid;
    if (!isOffered) isReported = false;    // so that analytics also hears about the next offer
    if (!GetObject().IsActive()) return;   // the page with the button is hidden
    if (isOffered && !isReported) {
        isReported = true;
        GetManager().ReportButtonShown(AdPlacement::MainMenu, RewardedVideoType::FreeGold);   // only for analytics
    }
    if (isOffered && adCoinText) adCoinText->SetText(std::to_string(GetManager().GetBaseBundle()[GoodType::Gold]));
    button->GetObject().SetActive(isOffered);
}

void MapAdButton::OnPressed() {
    GetManager().ReportButtonClick(AdPlacement::MainMenu, RewardedVideoType::FreeGold);
    GetManager().PlayVideos();
}

}  // namespace Corvex::Zuzivaz
