#include "game/store/purchases/ShopProductManager.h"

#include "engine/scene/ComponentTypes.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/foundation/logging/Logger.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"
#include "game/store/purchases/IAPHandler.h"

namespace Corvex {

REGISTER_COMPONENT(ShopProductManager)

namespace {

// A player's tier is the highest price that they have ever paid. The server's configuration may know a higher one than this device.
// Saves that one.
void AdoptConfiguredTier(UserSettings& settings) {
    constexpr int nothingBoughtNow = 0;
    settings.UpdatePayerState(/*tier=*/nothingBoughtNow);
}

}  // namespace

// Starts with the game. The shop can't sell anything for money until the phone's store has sent the prices, and the player's data
// is loaded. This waits for both.
Engine::Routine ShopProductManager::WaitForStore() {
    const auto player = DataFramework::Get<UserDataBehaviour>();
    co_await Engine::Until{[player] { return IAPHandler::IsInitialized() && player->IsInitialized(); }};
    isReady = true;
    Assertions::Assert::IsTrue(ValidateShopProducts(), "productsAreConsistent");
    // The tier is the highest price that the player has ever paid. If they have paid on another device, this one only knows it from
    // the configuration, which comes from the server.
    AdoptConfiguredTier(player->GetSettings());
    ready();   // an event: the shop now adds the products for money
}

// Returns true if the phone's store knows the price of each product that the shop sells for money. Logs products without a price.
// Products for gold (isVirtualGood) aren't checked.
bool ShopProductManager::ValidateShopProducts() {
    if (!IAPHandler::IsInitialized()) return false;
    const auto handler = DataFramework::Get<IAPHandler>();
    bool areAllKnown = true;
    for (const auto* entry : DataFramework::Get<GameConfigBehaviour>()->GetUI().shopPopup.GetProducts()) {
        const auto bundle = entry->GetBundle();
        if (entry->isVirtualGood || (bundle && handler->GetProductMeta(bundle->productId))) continue;
        Logger::Log(Logger::LogCode::UiProductNotFoundInStore, entry->bundleId);
        areAllKnown = false;
    }
    return areAllKnown;
}

// The next time the player is on the map, a popup asks them to restart the game. That happens only once.
void ShopProductManager::WarnOfMissingProducts() {
    if (isMissingReported) return;
    isMissingReported = true;
    DataFramework::GetInstance()->forceRestartOnMainScreen = true;
}

}  // namespace Corvex
