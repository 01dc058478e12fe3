#include "game/popups/rewards/InterfaceCurrency.h"

#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/widgets/ScreenTest.h"

namespace Corvex {

class InterfaceCurrencyTest : public ScreenTest {
protected:
    InterfaceCurrencyTest() {
        consumables.SetGold(100);
        bar = Show("<object name='Bar' extends='CurrencyBar'/>").GetComponentInChildren<InterfaceCurrency>();
    }
    int GetShown() { return std::stoi(bar->GetObject().Find("Bar/Amount")->GetComponent<Engine::Text>()->GetText()); }

    UserConsumables& consumables = GetPlayer().GetConsumables();
    Engine::Handle<InterfaceCurrency> bar;
};

TEST_F(InterfaceCurrencyTest, WhatIsWonCountsUpInEqualSteps) {
    constexpr struct {
        int won, step, steps;
    } changes[] = {{7, 1, 7}, {40, 4, 10}, {51, 3, 15}, {1000, 50, 20}, {5000, 166, 30}};
    for (auto& change : changes) {
        const int before = GetShown();
        bar->OnCurrencyChanged(0, false, before + change.won);
        std::vector<int> shown = {before};
        for (int frame = 0; frame < 80; ++frame) {
            Frames();
            if (GetShown() != shown.back()) shown.push_back(GetShown());
        }
        EXPECT_EQ(shown[1] - before, change.step) << change.won;
        EXPECT_EQ(shown.back(), before + change.won);
        EXPECT_NEAR(std::ssize(shown) - 1, change.steps, 1) << change.won;   // the last jump makes up for the rest
    }
}

TEST_F(InterfaceCurrencyTest, FollowsThePlayersGold) {
    EXPECT_EQ(GetShown(), 100);
    consumables.SetGold(30);
    Frames(2);
    EXPECT_EQ(GetShown(), 30) << "what is spent is gone at once";
    consumables.SetGold(50);
    Frames(20);
    EXPECT_EQ(GetShown(), 30) << "coins are still on their way";
    Frames(60);
    EXPECT_EQ(GetShown(), 50);

    consumables.SetGold(500);
    Frames(40);
    EXPECT_GT(GetShown(), 50);
    consumables.SetGold(20);
    Frames(2);
    EXPECT_EQ(GetShown(), 20);
    EXPECT_EQ(bar->GetTransform().GetLocalScale().x, 1) << "it swells while it counts";
}

TEST_F(InterfaceCurrencyTest, CountsWhatFliesOnceItArrives) {
    CommandLibrary::Token flight = consumables.Hold(GoodType::Gold, 50);
    consumables.SetGold(150);
    Frames(80);
    EXPECT_EQ(GetShown(), 100);
    consumables.SetGold(120);
    Frames(2);
    EXPECT_EQ(GetShown(), 70) << "what is spent is taken from what is seen";
    flight = nullptr;
    Frames(80);
    EXPECT_EQ(GetShown(), 120);

    flight = consumables.Hold(GoodType::Gold, 50);   // so late that all has been counted
    consumables.SetGold(110);
    Frames(2);
    EXPECT_EQ(GetShown(), 110);
    bar->GetObject().SetActive(false);
    bar->GetObject().SetActive(true);
    flight = nullptr;
    Frames(80);
    EXPECT_EQ(GetShown(), 110);
}

// He left it while it counted, and sees it again once the map's bar has counted more.
TEST_F(InterfaceCurrencyTest, BeginsWithWhatHeHadLast) {
    consumables.SetGold(128);
    while (GetShown() == 100) Frames();
    bar->GetObject().SetActive(false);
    InterfaceCurrency& other = *Show("<object name='Other' extends='CurrencyBar'/>").GetComponentInChildren<InterfaceCurrency>();
    consumables.SetGold(200);
    Frames(80);
    other.GetObject().SetActive(false);
    consumables.SetGold(230);
    bar->GetObject().SetActive(true);
    Frames();
    EXPECT_EQ(GetShown(), 200);
    EXPECT_EQ(bar->GetObject().Find("Added")->GetComponent<Engine::Text>()->GetAlpha(), 0) << "of what he had won then";
    EXPECT_EQ(bar->GetTransform().GetLocalScale().x, 1);
    Frames(80);
    EXPECT_EQ(GetShown(), 230);
}

// A box brings some while the bar is hidden. Then he wins more, which may fly as well, and sees it again.
TEST_F(InterfaceCurrencyTest, KnowsWhatHasArrivedElsewhere) {
    InterfaceCurrency& other = *Show("<object name='Other' extends='CurrencyBar'/>").GetComponentInChildren<InterfaceCurrency>();
    for (const bool fliesAgain : {false, true}) {
        const int before = consumables.GetGold();
        bar->GetObject().SetActive(false);
        other.GetObject().SetActive(true);
        CommandLibrary::Token flight = consumables.Hold(GoodType::Gold, 100);
        consumables.SetGold(before + 100);
        flight = nullptr;
        Frames(80);
        other.GetObject().SetActive(false);
        if (fliesAgain) flight = consumables.Hold(GoodType::Gold, 25);
        consumables.SetGold(before + 125);
        bar->GetObject().SetActive(true);
        Frames();
        EXPECT_EQ(GetShown(), before + 100) << fliesAgain;
        flight = nullptr;
        Frames(80);
        EXPECT_EQ(GetShown(), before + 125) << fliesAgain;
    }
}

// The map's bar is out of view meanwhile, and back a moment later.
TEST_F(InterfaceCurrencyTest, LeavesTheCountToThatOfAPopupToWhichItFlies) {
    InterfaceCurrency& other = *Show("<object name='Other' extends='CurrencyBar' startWithResourceListeners='false'/>")
                                    .GetComponentInChildren<InterfaceCurrency>();
    consumables.SetGold(150);
    Frames(20);
    other.OnCurrencyChanged(0, false);
    std::set<int> shown;
    for (int frame = 0; frame < 80; ++frame, Frames()) shown.insert(GetShown());
    EXPECT_EQ(shown, (std::set{100, 150}));
    consumables.SetGold(200);
    Frames(40);
    EXPECT_GT(bar->GetObject().Find("Added")->GetComponent<Engine::Text>()->GetAlpha(), 0) << "of what doesn't fly";
}

TEST_F(InterfaceCurrencyTest, WigglesForWhoHasTooLittle) {
    bar->PlayWiggleAnimation(100);
    EXPECT_FALSE(bar->IsAnimating());
    bar->PlayWiggleAnimation(101);
    EXPECT_TRUE(bar->IsAnimating());
    Frames(20);
    EXPECT_FALSE(bar->IsAnimating());
}

}  // namespace Corvex
