#include <gtest/gtest.h>

#include "game/config/liveops/CorvexOffer.h"
#include "game/content/EventAddressables.h"
#include "game/content/OfferAddressables.h"
#include "game/content/RuntimeAddressables.h"

namespace Corvex {
namespace {

TEST(AddressableKinds, AddressesAreLowerCaseExceptForTheirSuffix) {
    const CityAddressable city("Hoi An");
    EXPECT_EQ(city.GetCityDataAssetAddress(), "cities/hoi an/CityData.asset");
    EXPECT_EQ(city.GetAssetAddresses().size(), 6);
    EXPECT_EQ(city, RuntimeCityAddressable("HOI AN"));
    EXPECT_EQ(MicroEventAddressable("Spring").GetEventOnTileWatermarkSpriteAddress(), "microevents/spring/tilewatermark");
}

TEST(AddressableKinds, OfferAddressesDependOnTheOfferType) {
    struct Case {
        std::optional<OfferType> type;
        std::string address, last;
        std::size_t count;
    };
    const Case cases[] = {
        {{}, "standardoffers/spring", "standardoffers/spring/OfferPanel.png", 5},
        {OfferType::CityPassImmediate, "immediateoffers/spring",
         "immediateoffers/spring/ImmediateOfferCustomSkinComposition.prefab", 16},
        {OfferType::Ladder, "ladderoffers/spring", "ladderoffers/spring/OfferWarning.png", 8},
        {OfferType::PageLadder, "pageladderoffers/spring", "pageladderoffers/spring/pageassets[panel_99]", 110},
    };
    for (const Case& each : cases) {
        CorvexOffer offer;
        offer.type = each.type;
        EXPECT_FALSE(OfferAddressable::Get(offer));
        offer.appearance.emplace().skins = {"Spring"};
        const Addressable kind = OfferAddressable::Get(offer);
        ASSERT_TRUE(kind);
        EXPECT_EQ(kind->GetAddress(), each.address);
        EXPECT_EQ(kind->GetAssetAddresses().back(), each.last);
        EXPECT_EQ(kind->GetAssetAddresses().size(), each.count);
    }
}

}  // namespace
}  // namespace Corvex
