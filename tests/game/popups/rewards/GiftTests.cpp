#include "engine/core/Clock.h"
#include "engine/graphics/Image.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/maps/EmptyMap.h"
#include "game/popups/PopupTest.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/popups/rewards/GiftEffect.h"
#include "game/popups/rewards/GoodsCounter.h"
#include "game/popups/rewards/GoodsFlight.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"

namespace Corvex::Zuzivaz {

using Popup::OpenFlags;

TEST(GiftBox, LargeAmountsAreSplitIntoPiecesOfDifferentSizes) {
    using Amounts = std::vector<int>;
    const std::pair<int, Amounts> counts[] = {
        {0, {}}, {5, {1, 1, 1, 1, 1}}, {6, {3, 1, 1, 1}}, {10, {3, 3, 1, 1, 1, 1}}, {12, {5, 3, 1, 1, 1, 1}}};
    for (auto& [count, amounts] : counts) EXPECT_EQ(GiftBox::SplitCount(count), amounts) << count;
    EXPECT_EQ(GiftBox::SplitCount(1500).size(), 43u);

    EXPECT_EQ(GiftBox::SplitGold(11), (Amounts{10, 1}));
    EXPECT_EQ(GiftBox::SplitGold(101), (Amounts{100, 1}));
    EXPECT_EQ(GiftBox::SplitGold(100).size(), 19u);
    EXPECT_EQ(GiftBox::SplitGold(5000).size(), 32u);
    EXPECT_EQ(GiftBox::SplitGold(2'000'000'000).size(), 200u);
}

class GiftEffectTest : public Popup::PopupTest {
protected:
    GiftEffectData MakeGift(std::map<GoodType, int> goods) {
        GiftEffectData data;
        data.gift.giftType = GiftType::RandomColoredGift;
        data.gift.goods.goods = std::move(goods);
        data.onClose = [closed = closed] { ++*closed; };
        return data;
    }
    std::map<IconType, int> Count(const PopupBase& popup) {
        std::map<IconType, int> counted;
        for (const auto& counter : popup.GetComponentInChildren<RewardCollection>()->GetItems()) {
            counted[counter->GetIconType()] += counter->GetAmount();
        }
        return counted;
    }

    const std::shared_ptr<int> closed = std::make_shared<int>(0);   // shared, because a popup may outlive the test
};

TEST_F(GiftEffectTest, GiftCanBeClosedOnceAllGoodsAreCounted) {
    auto& popup = manager.ShowPopup<GiftEffect>(
        OpenFlags::None, MakeGift({{GoodType::Gold, 12}, {GoodType::PowerUpHint, 6}, {GoodType::UnlimitedHeart, 90}}));
    Wait(1.5);
    popup.TryBackButtonTrigger();
    Wait(3);
    EXPECT_EQ(manager.GetCurrentPopupName(), "GiftEffect");
    EXPECT_EQ(Count(popup), (std::map<IconType, int>{
                                {IconType::Gold, 12}, {IconType::PowerUpHint, 6}, {IconType::UnlimitedHearts, 1}}));

    TapOn(popup, "CloseButton");
    TapOn(popup, "CloseButton");
    Wait(1);
    EXPECT_TRUE(manager.IsClear());
    EXPECT_EQ(*closed, 1);
}

TEST_F(GiftEffectTest, UnknownAvatarsHaveADefaultPicture) {
    GiftEffectData gift = MakeGift({});
    gift.gift.goods.pictureIds = {9999};
    gift.gift.goods.profileBorderSpriteIds = {9999};
    auto& popup = manager.ShowPopup<GiftEffect>(OpenFlags::None, gift);
    Wait(3);
    std::set<std::string> pictures;
    for (const auto& image : popup.GetComponentInChildren<RewardCollection>()->GetComponentsInChildren<Engine::Image>()) {
        if (image->GetSprite()) pictures.insert(image->GetSprite()->name);
    }
    EXPECT_TRUE(pictures.contains("avatars/0") && pictures.contains("frames/0"));
}

TEST_F(GiftEffectTest, TapSkipsToTheEndOfTheAnimation) {
    auto& popup = manager.ShowPopup<GiftEffect>(OpenFlags::None, MakeGift({{GoodType::Gold, 120}, {GoodType::PowerUpHint, 6}}));
    Wait(1);
    TapOn(popup, "CloseButton");
    Wait(0.4);
    EXPECT_EQ(manager.GetCurrentPopupName(), "GiftEffect") << "the player must see what the gift contains";
    EXPECT_EQ(Count(popup), (std::map<IconType, int>{{IconType::Gold, 120}, {IconType::PowerUpHint, 6}}));
    EXPECT_EQ(Engine::Clock::GetScale(), 1);
    const auto good = popup.GetComponentInChildren<RewardCollection>()->GetItems().front();
    Play::Tap(good->GetObject().Find("Look/Amount")->GetTransform());   // a tap on a number closes the gift, too
    Wait(1);
    EXPECT_TRUE(manager.IsClear());
}

TEST_F(GiftEffectTest, ManyKindsOfGoodsFitOnTheScreen) {
    auto& popup = manager.ShowPopup<GiftEffect>(
        OpenFlags::None, MakeGift({{GoodType::Gold, 1}, {GoodType::PowerUpHint, 1}, {GoodType::PowerUpShuffle, 1},
                                   {GoodType::PowerUpBomb, 1}, {GoodType::BoostHighlight, 1}, {GoodType::BoostBombs, 1},
                                   {GoodType::BoostBunny, 1}, {GoodType::UnlimitedHeart, 60}}));
    Wait(2);
    const auto& counters = popup.GetComponentInChildren<RewardCollection>()->GetItems();
    EXPECT_EQ(counters.size(), 8u);
    for (const auto& counter : counters) {
        const Engine::Transform& place = counter->GetTransform();
        for (const float side : {-0.6f, 0.6f}) {
            const Engine::Vector3 edge = place.TransformPoint({side * place.GetSize().x, 0, 0});
            const float x = manager.GetPopupCamera()->WorldToScreen(edge).x;
            EXPECT_TRUE(x > 0 && x < 750) << x;
        }
    }
}

TEST_F(GiftEffectTest, CountersBelowChangeWhenTheGoodsArrive) {
    UserConsumables& consumables = GetPlayer().GetConsumables();
    consumables.SetGold(100);
    consumables.SetHearts(2);
    Engine::SceneObject& screen = Show("<object name='Screen'><object name='Gold' extends='CurrencyBar'/>"
                                       "<object name='Lives' extends='HeartsBar' position='-250 -62'/></object>");
    const auto read = [&](std::string_view path) { return screen.Find(path)->GetComponent<Engine::Text>()->GetText(); };
    const auto readBoth = [&] { return read("Screen/Gold/Bar/Amount") + " " + read("Screen/Lives/Bar/Heart/Amount"); };
    consumables.SetGold(112);
    consumables.SetHearts(3);
    auto& popup = manager.ShowPopup<GiftEffect>(
        OpenFlags::None, MakeGift({{GoodType::Gold, 12}, {GoodType::Heart, 1}, {GoodType::PowerUpBomb, 1}}));
    Wait(4);
    EXPECT_EQ(readBoth(), "100 2");
    TapOn(popup, "CloseButton");
    Wait(4);
    EXPECT_EQ(readBoth(), "112 3");
    EXPECT_FALSE(GoodsFlight::IsUnderWay());
}

// The player gets the goods immediately, but their gift box may open much later, or never.
TEST_F(GiftEffectTest, UnseenGoodsAreCountedWhenTheirBoxOpensOrALevelStarts) {
    using namespace AnalyticsDataDispatching;
    UserConsumables& consumables = GetPlayer().GetConsumables();
    consumables.SetGold(100);
    const Engine::SceneObject& bar = Show("<object name='Gold' extends='CurrencyBar'/>");
    const auto read = [&] { return bar.Find("Gold/Bar/Amount")->GetComponent<Engine::Text>()->GetText(); };
    const auto grant = [&] {
        Bundle gift;
        gift.Set(GoodType::Gold, 12);
        consumables.GrantUnseen({ItemAction::Bonus, ItemReceivedReason::Dog, ItemReceivedReasonGroup::Dog}, gift);
        Wait(4);
        return gift;
    };
    const Bundle first = grant();
    EXPECT_EQ(read(), "100");
    GiftEffectData box = MakeGift({});
    box.gift.goods = first;
    auto& popup = manager.ShowPopup<GiftEffect>(OpenFlags::None, box);
    Wait(4);
    EXPECT_EQ(read(), "100");
    TapOn(popup, "CloseButton");
    Wait(4);
    EXPECT_EQ(read(), "112");

    const Bundle second = grant();
    EXPECT_EQ(read(), "112");
    consumables.HandleLevelStart(true);
    Wait(4);
    EXPECT_EQ(read(), "124");
    grant();
    Wait(4);
    EXPECT_EQ(read(), "136") << "the bundle is gone, so no box will show it";
}

TEST_F(GiftEffectTest, UnrequestedPopupWaitsUntilTheGoldIsCounted) {
    EmptyMap::Show();
    GetPlayer().GetConsumables().SetGold(900);
    const Engine::SceneObject& bar = Show("<object name='Gold' extends='CurrencyBar'/>");
    auto& popup = manager.ShowPopup<GiftEffect>(OpenFlags::None, MakeGift({{GoodType::Gold, 900}}));
    Wait(6);
    TapOn(popup, "CloseButton");
    Wait(0.5);
    CommandLibrary::Commands::RunOn(manager.ShowIfFree<PopupMessage>(MessageData()), manager);
    for (int i = 0; i < 200 && !manager.IsOpening(); ++i) Wait(0.05);
    EXPECT_TRUE(manager.IsOpening());
    EXPECT_EQ(bar.Find("Gold/Bar/Amount")->GetComponent<Engine::Text>()->GetText(), "900");
}

TEST_F(GiftEffectTest, BoxDoesNotHopWhileItGrows) {
    GiftBox& box = *Show("<object name='Box' extends='GiftBox' active='true'/>").Find("Box")->GetComponent<GiftBox>();
    Wait(1);
    box.SetGiftType(GiftType::BlueGift);
    box.ChangeLookTo(GiftType::PurpleGift);
    Wait(0.4);
    box.GetComponent<Engine::Animator>()->SetTrigger("IdleJump");
    Wait(2);
    EXPECT_EQ(box.GetObject().Find("Box/Gleam")->GetComponent<Engine::CanvasGroup>()->alpha, 0);
}

// The player may start a level before the gift opens, and needs the goods there.
TEST_F(GiftEffectTest, GoodsAreUsableBeforeTheirGiftOpens) {
    const PopupData gift = MakeGift({{GoodType::PowerUpBomb, 2}});
    manager.ShowPopup<GiftEffect>(OpenFlags::None, MakeGift({}));
    Wait(1);
    CommandLibrary::Commands::RunOn(manager.ShowWhenFree<GiftEffect>(gift), manager);
    Wait(3);
    EXPECT_EQ(GetPlayer().GetConsumables().GetHiddenAmount(GoodType::PowerUpBomb), 0);
}

// The popup that opens before a level moves the counter off the screen, and shows the number of boosters itself.
TEST_F(GiftEffectTest, BoostersAreCountedEvenIfTheirCounterIsOffScreen) {
    Show("<object name='Bar' position='0 -5000'><GoodsCounter/></object>");
    auto& popup = manager.ShowPopup<GiftEffect>(OpenFlags::None, MakeGift({{GoodType::BoostBombs, 2}}));
    Wait(4);
    TapOn(popup, "CloseButton");
    Wait(4);
    EXPECT_EQ(GetPlayer().GetConsumables().GetHiddenAmount(GoodType::BoostBombs), 0);
}

TEST_F(GiftEffectTest, AvatarsFlyToTheirPlaceOnTheVisiblePage) {
    Engine::SceneObject& screen = Show("<object name='Screen'>"
                                       "<object name='Map' position='0 -500'><GoodsCounter/></object>"
                                       "<object name='Page'><CanvasGroup/>"
                                       "<object name='Gear' position='300 500'><GoodsCounter goods='Avatar, Frame'/></object>"
                                       "</object></object>");
    const auto gear = screen.Find("Screen/Page/Gear");
    GiftEffectData data = MakeGift({});
    data.gift.goods.pictureIds = {1};
    auto& popup = manager.ShowPopup<GiftEffect>(OpenFlags::None, data);
    Wait(4);
    TapOn(popup, "CloseButton");
    bool hasArrived = false;
    for (int i = 0; i < 40; ++i) {
        Wait(0.05);
        hasArrived |= gear->GetTransform().GetLocalScale().x > 1.1f;
    }
    EXPECT_TRUE(hasArrived);
    EXPECT_FALSE(GoodsFlight::IsUnderWay());

    screen.Find("Screen/Page")->GetComponent<Engine::CanvasGroup>()->alpha = 0;
    EXPECT_EQ(GoodsCounter::Find(IconType::Avatar)->GetName(), "Map");
}

TEST_F(GiftEffectTest, PreCloseActionRunsBeforeTheGiftCloses) {
    std::function<void()> goOn;
    GiftEffectData data = MakeGift({});
    data.preCloseAction = [&](std::function<void()> close) { goOn = std::move(close); };
    auto& popup = manager.ShowPopup<GiftEffect>(OpenFlags::None, data);
    Wait(3);
    TapOn(popup, "CloseButton");
    Wait(1);
    ASSERT_TRUE(goOn);
    EXPECT_FALSE(manager.IsClear());
    EXPECT_FALSE(popup.GetComponentInChildren<GiftBox>());
    goOn();
    Wait(1);
    EXPECT_TRUE(manager.IsClear());
}

// The second gift opens above the first one. The first gift must close even while the second one is still closing.
TEST_F(GiftEffectTest, GiftClosesRightAfterThePopupAboveIt) {
    auto& popup = manager.ShowPopup<GiftEffect>(OpenFlags::None, MakeGift({}));
    Wait(3);
    manager.ShowPopup<GiftEffect>(OpenFlags::None, MakeGift({}));
    Wait(3);
    manager.ClosePopup();
    popup.ClosePopup();
    Wait(2);
    EXPECT_TRUE(manager.IsClear());
    EXPECT_EQ(*closed, 2);
}

}  // namespace Corvex::Zuzivaz
