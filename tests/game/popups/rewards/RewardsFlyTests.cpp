#include "engine/graphics/Particles.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/popups/PopupTest.h"
#include "game/popups/rewards/PopupRewardsFly.h"
#include "game/popups/rewards/RewardFlyObject.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"

namespace Corvex::Zuzivaz {
namespace {

using Popup::PopupTest;

TEST_F(PopupTest, WonLivesAreCountedAsTheyArrive) {
    GetPlayer().GetConsumables().SetHearts(3);   // two of these lives are still flying
    PopupRewardsFlyData data;
    data.bundles.resize(1);
    data.bundles[0].goods = {{GoodType::Heart, 2}};
    manager.ShowPopup<PopupRewardsFly>(Popup::OpenFlags::None, data);
    const auto readCount = [] {
        const auto text = Play::Find("PopupRewardsFly/Top/Hearts/Bar/Heart/Amount");
        return text ? text->GetComponent<Engine::Text>()->GetText() : "";
    };
    Play::Until([&] { return !readCount().empty(); });
    int burst = 0;
    const auto particles = Play::Find("PopupRewardsFly/Top/Hearts/Hearts")->GetComponent<Engine::ParticleEmitter>();
    particles->born.Add([&](int count) { burst += count; });
    EXPECT_FALSE(Play::Happens([&] { return readCount() != "1"; }, 1)) << readCount();
    Play::Until([&] { return readCount() == "3"; });
    Play::Until([] { return !Play::IsShown("PopupRewardsFly"); });
    EXPECT_EQ(burst, 2 * 35);
}

// The player spends gold between two rewards.
TEST_F(PopupTest, FlyingGoldStartsWithTheCurrentAmount) {
    const auto fly = [this](int gold, int won) {
        GetPlayer().GetConsumables().SetGold(gold);
        PopupRewardsFlyData data;
        data.bundle.emplace().Set(GoodType::Gold, won);
        manager.ShowPopup<PopupRewardsFly>(Popup::OpenFlags::None, data);
        Play::Until([] { return Play::IsShown("PopupRewardsFly"); });
        Play::For(0.1);
        const std::string first = Play::Find("PopupRewardsFly/Top/CurrencyBar/Bar/Amount")->GetComponent<Engine::Text>()->GetText();
        Play::Until([] { return !Play::IsShown("PopupRewardsFly"); });
        return first;
    };
    EXPECT_EQ(fly(500, 100), "400");
    EXPECT_EQ(fly(160, 60), "100");
}

TEST_F(PopupTest, GoodsLieSideBySideUntilTheyAreClaimed) {
    PopupRewardsFlyData data;
    data.bundles.resize(1);
    data.bundles[0].goods = {{GoodType::PowerUpHint, 1}, {GoodType::PowerUpUndo, 1}};
    data.claimButton = Engine::SceneObject::Instantiate("GreenButton").GetComponent<Engine::Button>();
    bool haveLanded = false;
    data.onAnimationFinish = [&] { haveLanded = true; };
    manager.ShowPopup<PopupRewardsFly>(Popup::OpenFlags::None, data);
    Play::Until([&] { return haveLanded; });
    const auto goods = Play::Find("PopupRewardsFly")->GetComponentsInChildren<RewardFlyObject>();
    ASSERT_EQ(goods.size(), 2u);
    EXPECT_NE(goods[0]->GetTransform().GetPosition().x, goods[1]->GetTransform().GetPosition().x);
}

TEST_F(PopupTest, RewardShowsItsNewAmountEvenIfItWasCountingUp) {
    const auto reward = Engine::SceneObject::Instantiate("RewardItem").GetComponent<RewardItemCreator>();
    reward->CreateReward(GoodType::Gold, 10);
    reward->UpdateAmount(50);
    reward->UpdateAmount(20);
    Wait(1);
    EXPECT_EQ(reward->GetObject().Find("Amount/Number")->GetComponent<Engine::Text>()->GetText(), "20");
}

}  // namespace
}  // namespace Corvex::Zuzivaz
