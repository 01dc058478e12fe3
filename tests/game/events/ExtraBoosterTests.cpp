#include "game/events/OOMWithExtraBoosterManager.h"

#include <algorithm>

#include "game/analytics/records/LevelFeatureRecords.h"
#include "game/board/model/GameModel.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/EventManager.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/LevelTest.h"
#include "game/play/hud/PowerUpManager.h"
#include "game/play/popups/PopupContinue.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/BoosterSaleSetting.h"
#include "game/state/liveops/MicroEventsSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"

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

TEST_F(ExtraBoosterTest, BoostersAndPriceDependOnTheNumberOfContinues) {
    struct Case {
        int continuesUsed;
        const char* added;   // boosters that the shuffle adds; empty for a normal shuffle
        int price;
        std::size_t shown;
    };
    for (const auto& [used, added, price, shown] :
         {Case{4, "Dog_Bomb_None", 0, 2}, Case{0, "", 0, 0}, Case{1, "Bomb_None_Hint", 40, 2}, Case{2, "Bomb_None_Hint", 40, 2}}) {
        boosters.ChooseExtraBoosters(used);
        AnalyticsDataDispatching::AnalyticsContinueData record;
        boosters.AddAnalyticsData(record);
        EXPECT_EQ(boosters.IsOOMWithExtraBoosterEnabled(), *added != 0) << used;
        EXPECT_EQ(record.GetPLBsAdded().value_or(""), added);
        EXPECT_EQ(boosters.GetOverridePrice(), price);
        EXPECT_EQ(boosters.GetBoosterNames().size(), shown);
    }
    boosters.ChooseExtraBoosters(1);
    GetPlayer().GetProgress().SetPlayedFTUEs({});
    EXPECT_FALSE(boosters.IsOOMWithExtraBoosterEnabled()) << "the player hasn't seen the tutorials for these boosters yet";
}

// In the shop, shuffles are sold in packs, and cost less during the sale. The extra booster offer must always sell one shuffle at
// its own price. Only happy hours reduce this price, because they promise cheaper shuffles.
TEST_F(ExtraBoosterTest, ExtraBoosterOfferSellsOneShuffleAtItsOwnPrice) {
    const auto calendar = DataFramework::Get<EventManager>();
    GetPlayer().GetProgress().SetContinueFTUEPlayedSetting(SpecialType::Shuffle, true);
    for (const auto& [event, price] : {std::pair<std::string_view, int>("", 40), {"saturdaySale", 40}, {"happyHours", 28}}) {
        if (event == "saturdaySale") {
            const auto& events = calendar->GetParsedCorvexEvents();
            calendar->ActivateEvent(GetPlayer().GetProgress().GetEvent<BoosterSaleSetting>(),
                                    **std::ranges::find(events, event, &CorvexEvent::id), Placements::None, "", true);
        } else if (event == "happyHours") {
            MicroEvent& hours = *std::ranges::find(GetConfiguration().microEvents, event, &MicroEvent::id);
            for (auto& effect : hours.effects) effect.effectValue = 0.3f;
            MicroEventSetting& setting = GetPlayer().GetSettings().GetMicroEvents()[hours];
            setting.MakeAvailable();
            setting.Activate(hours, Placements::DebugMenu, "");
        }
        Start(DrawRow("aabbccddeeff"));
        boosters.ChooseExtraBoosters(1);
        ContinuePUData data;
        data.level = level;
        data.levelContext = controller->GetLevelContext();
        data.gameController = controller;
        data.powerUpManager = controller->GetPowerUpManager();
        data.specialType = SpecialType::Shuffle;
        data.powerUpManager->GetShuffle()->SetBoughtCount(1);
        GetPlayer().GetConsumables().SetGold(100);
        Popup::PopupManager::GetInstance().ShowPopup<PopupContinueNoShuffle>(Popup::OpenFlags::None, data);
        StepUntil([] { return Popup::PopupManager::GetInstance().GetCurrentPopupName() == "PopupContinueNoShuffle"; });
        Step(1);
        TapPopup("Panel/Yes");
        StepUntil([] { return Popup::PopupManager::GetInstance().IsClear(); });
        EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), 100 - price) << event;
        EXPECT_EQ(GetPlayer().GetConsumables().GetPowerUpAmount(SpecialType::Shuffle), 0) << event;
    }
}

TEST_F(ExtraBoosterTest, ExtraBoostersReplaceRemainingTilesOnlyOnce) {
    Start(DrawRow("oooooo"));
    const auto count = [this](auto isOne) { return std::ranges::count_if(GetModel().GetAvailableTiles(), isOne); };
    const auto isDog = [](const TileRef& tile) {
        return tile->Is<FaceTileModel>() && tile->As<FaceTileModel>()->GetFaceType() == FaceType::Bunny;
    };
    const auto isBomb = [](const TileRef& tile) { return tile->Is<SpecialTileModel>(); };
    boosters.ChooseExtraBoosters(3);
    boosters.AddBoosters(GetModel());
    EXPECT_EQ(count(isDog), 4);
    EXPECT_EQ(count(isBomb), 2);
    EXPECT_FALSE(boosters.IsOOMWithExtraBoosterEnabled());
}

}  // namespace Corvex::Zuzivaz
