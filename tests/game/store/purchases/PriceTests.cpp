#include "game/config/ConfigTest.h"
#include "game/store/purchases/CurrencyStringFormatter.h"
#include "game/store/purchases/IAPHelper.h"
#include "game/store/purchases/ProductMetadataExtension.h"

namespace Corvex {
namespace {

TEST(Prices, CurrencySignAndNumberAreSeparatedByASpace) {
    const std::pair<const char*, const char*> texts[] = {
        {"€4.99", "€ 4.99"}, {"4,99€", "4,99 €"}, {"4,99 €", "4,99 €"}, {"US$4.99", "US$4.99"}, {"₹", "₹"}, {"", ""},
    };
    for (const auto& [text, expected] : texts) EXPECT_EQ(ProductMetadataExtension::FormatCurrencyString(text), expected);
    EXPECT_EQ(ProductMetadataExtension::GetUserLocalizedPriceString({30, "NT$30.00", "TWD"}), "NT$30");
    EXPECT_EQ(ProductMetadataExtension::GetUserLocalizedPriceString({30, "NT$30", "TWD"}), "$ 30");
}

TEST(Prices, OldPriceIsFormattedLikeTheCurrentPrice) {
    struct Case {
        double old, price;
        const char *localized, *expected;
    };
    const Case cases[] = {
        {9.99, 4.99, "$ 4.99", "$ 9.99"},        {39.99, 19.99, "19,99 €", "39,99 €"}, {2400, 1199.5, "R$ 1.199,50", "R$ 2.400,00"},
        {12000, 5999, "5999 Ft", "12000 Ft"},    {9.99, 4.99, "free", "9.99"},
        {2598000, 1299000, "1.299.000 ₫", "2.598.000 ₫"},
    };
    for (const Case& each : cases) {
        EXPECT_EQ(CurrencyStringFormatter::AsFormattedPriceLike(each.old, each.price, each.localized), each.expected);
    }
}

using ValueTest = ConfigTest;

TEST_F(ValueTest, OriginalPricesAreBasedOnTheSmallestGoldPack) {
    auto& document = Use(R"({
        "products": [{"id": "small", "price": {"tier": 2, "storeId": "s"}}, {"id": "large", "price": {"tier": 10, "storeId": "l"}},
                     {"id": "hint", "price": {"gold": 50}}],
        "baseProductIds": {"PowerUpHint": "hint"},
        "bundles": [{"id": "large", "productId": "large", "goods": {"Gold": 2000}},
                    {"id": "small", "productId": "small", "goods": {"Gold": 199}},
                    {"id": "pack", "goods": {"Gold": 100, "PowerUpHint": 4}}],
        "ui": {"shopPopup": {"products": [{"productType": "Gold", "bundleId": "large"},
                                          {"productType": "Gold", "bundleId": "small"}]}}})");
    const Bundle pack = *document.GetBundleById("pack");
    EXPECT_DOUBLE_EQ(IAPHelper::GetGoldPrice(), 0.01);
    EXPECT_DOUBLE_EQ(IAPHelper::GetOriginalGoodPrice(pack, GoodType::PowerUpHint), 2);
    EXPECT_DOUBLE_EQ(IAPHelper::GetOriginalPrice(pack), 3);
}

}  // namespace
}  // namespace Corvex
