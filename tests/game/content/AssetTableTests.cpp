#include <gtest/gtest.h>

#include "game/content/AvatarsProvider.h"
#include "game/content/TournamentAssets.h"
#include "game/widgets/items/GoodAssets.h"

namespace Corvex {
namespace {

TEST(AssetTables, PicturesAreFoundByNumber) {
    const AvatarsProvider avatars = LoadAvatars();
    EXPECT_EQ(avatars.GetPlayerAvatar(7)->name, "avatars/7");
    EXPECT_EQ(avatars.GetPlayerAvatar(700), avatars.GetDefaultPlayerAvatar());
    EXPECT_EQ(avatars.GetPlayerFrame(-1), avatars.GetDefaultPlayerFrame());
    EXPECT_EQ(avatars.GetClubBadge(-3)->name, "badges/0");
    EXPECT_EQ(avatars.GetClubBadge(1000)->name, "badges/15");
    for (const auto& each : avatars.GetPlayerAvatars()) EXPECT_TRUE(each.sprite) << each.index;
    for (int league = 0; league <= static_cast<int>(LeagueType::Diamond); ++league) {
        EXPECT_TRUE(LeagueAssets::GetBadge(LeagueType(league))) << league;
    }
    EXPECT_TRUE(TournamentIcons::GetIconSet(TournamentTypes::UserEOC).glow);
}

TEST(AssetTables, GoldPilesGrowWithTheAmount) {
    const std::pair<int, int> cases[] = {{250, 1}, {251, 2}, {1000, 3}, {2500, 4}, {5000, 5}, {5001, 6}};
    for (const auto& [amount, pile] : cases) {
        EXPECT_EQ(GoodAssets::GetGoldIcon(amount)->name, fmt::format("goods/gold_pile_{}", pile)) << amount;
    }
    EXPECT_EQ(GoodAssets::GetGoldIcon(10, 5)->name, "goods/gold_pile_6");
    for (const auto& [amount, size] : {std::pair(999, "small"), {1000, "medium"}, {4999, "medium"}, {5000, "large"}}) {
        EXPECT_EQ(GoodAssets::GetShopGoldIcon(amount)->name, fmt::format("shop/gold_{}", size)) << amount;
    }
    EXPECT_EQ(GoodAssets::GetShopGoldIcon(5000, 0)->name, "shop/gold_small");
}

}  // namespace
}  // namespace Corvex
