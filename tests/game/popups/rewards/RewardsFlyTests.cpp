#include "engine/text/Text.h"
#include "game/popups/PopupTest.h"
#include "game/popups/rewards/PopupRewardsFly.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"

namespace Corvex::Zuzivaz {
namespace {

using Popup::PopupTest;

TEST_F(PopupTest, WonLivesAreCountedAsTheyArrive) {
    GetPlayer().GetConsumables().SetHearts(3);   // two of them are on their way
    PopupRewardsFlyData data;
    data.bundles.resize(1);
    data.bundles[0].goods = {{GoodType::Heart, 2}};
    manager.ShowPU<PopupRewardsFly>(Popup::OpenFlags::None, data);
    const auto readCount = [] {
        const auto text = Play::Find("PopupRewardsFly/Top/Hearts/Bar/Heart/Amount");
        return text ? text->GetComponent<Engine::Text>()->GetText() : "";
    };
    Play::Until([&] { return !readCount().empty(); });
    for (int frame = 0; frame < 60; ++frame, Play::For(Play::frame)) EXPECT_EQ(readCount(), "1");
    Play::Until([&] { return readCount() == "3"; });
    Play::Until([] { return !Play::IsShown("PopupRewardsFly"); });
}

}  // namespace
}  // namespace Corvex::Zuzivaz
