#include "game/events/OOMWithExtraBoosterManager.h"

#include <algorithm>

#include "game/analytics/records/LevelFeatureRecords.h"
#include "game/board/model/GameModel.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/LevelTest.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex::Zuzivaz {

class ExtraBoosterTest : public LevelTest {
protected:
    ExtraBoosterTest() {
        OOMWithExtraBooster offer;
        offer.dogTilesAmount = offer.bombTilesAmount = 4;
        offer.settings = {{2, 40, "Bomb", "None", "Hint"}, {4, 0, "Dog", "Bomb", "None"}};
        GetConfiguration().oomWithExtraBooster = {offer};
        GetPlayer().GetProgress().SetPlayedFTUEs({"DogBoostFTUE", "BombBoostFTUE", "HighlightPrelevelBoostFTUE"});
    }
    OOMWithExtraBoosterManager& boosters = *DataFramework::Get<OOMWithExtraBoosterManager>();
};

TEST_F(ExtraBoosterTest, EachLossHasItsStep) {
    struct Case {
        int continuesUsed;
        const char* added;   // none: a plain shuffle
        int price;
        std::size_t shown;
    };
    for (const auto& [used, added, price, shown] :
         {Case{4, "Dog_Bomb_None", 0, 2}, Case{0, "", 0, 0}, Case{1, "Bomb_None_Hint", 40, 2}, Case{2, "Bomb_None_Hint", 40, 2}}) {
        boosters.PrepareOOMConfig(used);
        AnalyticsDataDispatching::AnalyticsContinueData record;
        boosters.AddAnalyticsData(record);
        EXPECT_EQ(boosters.IsOOMWithExtraBoosterEnabled(), *added != 0) << used;
        EXPECT_EQ(record.GetPLBsAdded().value_or(""), added);
        EXPECT_EQ(boosters.GetOverridePrice(), price);
        EXPECT_EQ(boosters.GetBoostersForLayout().size(), shown);
    }
    boosters.PrepareOOMConfig(1);
    GetPlayer().GetProgress().SetPlayedFTUEs({});
    EXPECT_FALSE(boosters.IsOOMWithExtraBoosterEnabled()) << "he doesn't know them yet";
}

TEST_F(ExtraBoosterTest, TheyTakeTheTilesThatAreLeftAndComeOnce) {
    Start(DrawRow("oooooo"));
    const auto count = [this](auto isOne) { return std::ranges::count_if(GetModel().GetAvailableTiles(), isOne); };
    const auto isDog = [](const TileRef& tile) {
        return tile->Is<FaceTileModel>() && tile->As<FaceTileModel>()->GetFaceType() == FaceType::Bunny;
    };
    const auto isBomb = [](const TileRef& tile) { return tile->Is<SpecialTileModel>(); };
    boosters.PrepareOOMConfig(3);
    boosters.AddBoosters(GetModel());
    EXPECT_EQ(count(isDog), 4);
    EXPECT_EQ(count(isBomb), 2);
    EXPECT_FALSE(boosters.IsOOMWithExtraBoosterEnabled());
}

}  // namespace Corvex::Zuzivaz
