#include "game/backend/BuiltInBackendTest.h"
#include "game/config/GameConfigBehaviour.h"

namespace Corvex {

TEST_F(BuiltInBackendTest, PurchasesForShellsMatchTheShop) {
    const auto buy = [&](const std::string& productId) {
        return Get(Ask("phone", &Lambdas::BuyWithVC, {{"productId", productId}, {"additionalData", nullptr}}));
    };
    GameConfigurationWrapper& document = *DataFramework::Get<GameConfigBehaviour>()->GetGameConfiguration();
    for (const auto& box : document.ui.cruiseShop.products) {
        const Bundle shown = document.GetBundleById(box.bundleId).value();
        if (!shown.clubBundleId.empty()) {
            EXPECT_EQ(buy(shown.productId), ErrorCodes::clubNotFound);
            continue;
        }
        const Json result = buy(shown.productId);
        EXPECT_EQ(result["error"], "");
        EXPECT_EQ(result["bundle"], Engine::ToJson(shown));
    }
    EXPECT_EQ(buy("nothing"), ErrorCodes::genericPurchaseError);
    EXPECT_EQ(buy(document.GetBaseProduct(GoodType::PowerUpBomb)->id), ErrorCodes::nullPrice);
}

}  // namespace Corvex
