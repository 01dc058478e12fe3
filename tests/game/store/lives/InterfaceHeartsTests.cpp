#include "game/store/lives/InterfaceHearts.h"

#include "engine/core/Clock.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/widgets/ScreenTest.h"

namespace Corvex::Zuzivaz {
namespace {

TEST_F(ScreenTest, LivesCounterShowsTheTimeUntilTheNextLife) {
    Engine::Clock::Stop();
    UserConsumables& consumables = GetPlayer().GetConsumables();
    Engine::SceneObject& bar = *Show("<object name='Bar' extends='HeartsBar'/>").Find("Bar");
    const auto counter = bar.GetComponent<InterfaceHearts>();
    const auto read = [&] {
        Frames();
        return bar.Find("Bar/Heart/Amount")->GetComponent<Engine::Text>()->GetText() + " " +
               bar.Find("Bar/Next")->GetComponent<Engine::Text>()->GetText();
    };
    consumables.SetHearts(consumables.GetMaxHearts());
    EXPECT_EQ(read(), fmt::format("{} Full", consumables.GetMaxHearts()));

    consumables.SetHearts(2);
    consumables.SetLastHeartAt(Engine::Clock::GetUtc());
    Engine::Clock::Advance(consumables.GetHeartRespawnSeconds() - 75.5);
    EXPECT_EQ(read(), "2 01:15");

    auto flight = counter->Hold(GoodType::Heart, 1);
    EXPECT_EQ(read(), "1 01:15");
    flight = consumables.HideFromCounters(GoodType::Heart, 2);
    EXPECT_EQ(read(), "0 01:15");
    flight = nullptr;
    EXPECT_EQ(read(), "2 01:15");
}

// Popups are used again, and their counters with them.
TEST_F(ScreenTest, LivesThatArriveWhileTheCounterIsHiddenArentAnnouncedLater) {
    Engine::Clock::Stop();
    Engine::SceneObject& bar = *Show("<object name='Bar' extends='WonHearts'/>").Find("Bar");
    auto gift = GetPlayer().GetConsumables().HideFromCounters(GoodType::UnlimitedHeart, 30);
    Frames();
    bar.SetActive(false);
    gift = nullptr;
    bar.SetActive(true);
    Frames(10);
    EXPECT_EQ(bar.Find("Added")->GetComponent<Engine::Text>()->GetAlpha(), 0);
}

}  // namespace
}  // namespace Corvex::Zuzivaz
