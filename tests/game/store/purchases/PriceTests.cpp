#include <gtest/gtest.h>

#include "game/store/purchases/CurrencyStringFormatter.h"
#include "game/store/purchases/ProductMetadataExtension.h"

namespace Corvex {
namespace {

TEST(Prices, ABlankStandsBetweenSignAndNumber) {
    const std::pair<const char*, const char*> texts[] = {
        {"€4.99", "€ 4.99"}, {"4,99€", "4,99 €"}, {"4,99 €", "4,99 €"}, {"US$4.99", "US$4.99"}, {"₹", "₹"}, {"", ""},
    };
    for (const auto& [text, expected] : texts) EXPECT_EQ(ProductMetadataExtension::FormatCurrencyString(text), expected);
    EXPECT_EQ(ProductMetadataExtension::GetUserLocalizedPriceString({30, "NT$30.00", "TWD"}), "NT$30");
    EXPECT_EQ(ProductMetadataExtension::GetUserLocalizedPriceString({30, "NT$30", "TWD"}), "$ 30");
}

TEST(Prices, AStruckOutPriceLooksLikeTheOneThatHolds) {
    struct Case {
        double old, price;
        const char *localized, *expected;
    };
    const Case cases[] = {
        {9.99, 4.99, "$ 4.99", "$ 9.99"},        {39.99, 19.99, "19,99 €", "39,99 €"}, {2400, 1199.5, "R$ 1.199,50", "R$ 2.400,00"},
        {12000, 5999, "5999 Ft", "12000 Ft"},    {9.99, 4.99, "free", "9.99"},
    };
    for (const Case& each : cases) {
        EXPECT_EQ(CurrencyStringFormatter::AsFormattedPriceLike(each.old, each.price, each.localized), each.expected);
    }
}

}  // namespace
}  // namespace Corvex
