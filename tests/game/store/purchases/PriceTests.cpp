#include <unicode/locid.h>

#include "game/config/ConfigTest.h"
#include "game/store/purchases/CurrencyStringFormatter.h"
#include "game/store/purchases/IAPHelper.h"
#include "game/store/purchases/ProductMetadataExtension.h"

namespace Corvex {
namespace {

TEST(Prices, CurrencySignAndNumberAreSeparatedByASpace) {
    const std::pair<const char*, const char*> texts[] = {
        {"€4.99", "€ 4.99"}, {"4,99€", "4,99 €"}, {"4,99 €", "4,99 €"}, {"4,99\u00a0€", "4,99\u00a0€"},
        {"US$4.99", "US$4.99"}, {"₹", "₹"}, {"", ""},
    };
    for (const auto& [text, expected] : texts) EXPECT_EQ(ProductMetadataExtension::FormatCurrencyString(text), expected);
    EXPECT_EQ(ProductMetadataExtension::GetUserLocalizedPriceString({30, "NT$30.00", "TWD"}), "NT$30");
    EXPECT_EQ(ProductMetadataExtension::GetUserLocalizedPriceString({30, "NT$30", "TWD"}), "$ 30");
}

TEST(Prices, OldPriceIsFormattedLikeTheCurrentPrice) {
    struct Case {
        const char* device;
        double old, price;
        const char *localized, *expected;
    };
    const Case cases[] = {
        {"en_US", 9.99, 4.99, "$ 4.99", "$ 9.99"},
        {"de_DE", 39.99, 19.99, "19,99 €", "39,99 €"},
        {"fr_FR", 1599.99, 799.99, "799,99 €", "1\u202F599,99 €"},
        {"pt_BR", 2400, 1199.5, "R$ 1.199,50", "R$ 2.400,00"},
        {"en_IN", 1599.99, 799.5, "₹ 799.50", "₹ 1,599.99"},
        {"ja_JP", 1249.99, 748, "¥ 748", "¥ 1,250"},
        {"de_DE", 1249.99, 748, "748 ¥", "1.250 ¥"},
        {"hu_HU", 12000, 5999, "5999 Ft", "12000 Ft"},
        {"vi_VN", 2598000, 1299000, "1.299.000 ₫", "2.598.000 ₫"},
        {"en_KW", 12.5, 1.525, "KWD 1.525", "KWD 12.500"},
        {"de_DE", 1599.99, 4.99, "$ 4.99", "$ 1,599.99"},   // the store doesn't use the phone's language
        {"en_US", 9.99, 4.99, "free", "9.99"},
    };
    const icu::Locale usual = icu::Locale::getDefault();
    UErrorCode error = U_ZERO_ERROR;
    for (const Case& each : cases) {
        icu::Locale::setDefault(icu::Locale::createFromName(each.device), error);
        EXPECT_EQ(CurrencyStringFormatter::AsFormattedPriceLike(each.old, each.price, each.localized), each.expected);
    }
    icu::Locale::setDefault(usual, error);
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
