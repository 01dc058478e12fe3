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

TEST_F(InterfaceCurrencyTest, CounterGoesUpInEqualSteps) {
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
        EXPECT_NEAR(std::ssize(shown) - 1, change.steps, 1) << change.won;   // the last step covers the remainder
    }
}

TEST_F(InterfaceCurrencyTest, CounterFollowsThePlayersGold) {
    EXPECT_EQ(GetShown(), 100);
    consumables.SetGold(30);
    Frames(2);
    EXPECT_EQ(GetShown(), 30) << "spending must show at once";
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
    EXPECT_EQ(bar->GetTransform().GetLocalScale().x, 1) << "the bar must return to its normal size";
}

TEST_F(InterfaceCurrencyTest, FlyingGoldIsCountedWhenItArrives) {
    CommandLibrary::Token flight = consumables.HideFromCounters(GoodType::Gold, 50);
    consumables.SetGold(150);
    Frames(80);
    EXPECT_EQ(GetShown(), 100);
    consumables.SetGold(120);
    Frames(2);
    EXPECT_EQ(GetShown(), 70) << "spending reduces the shown amount";
    flight = nullptr;
    Frames(80);
    EXPECT_EQ(GetShown(), 120);

    flight = consumables.HideFromCounters(GoodType::Gold, 50);   // the bar already shows this gold, and must not count back
    consumables.SetGold(110);
    Frames(2);
    EXPECT_EQ(GetShown(), 110);
    bar->GetObject().SetActive(false);
    bar->GetObject().SetActive(true);
    flight = nullptr;
    Frames(80);
    EXPECT_EQ(GetShown(), 110);
}

// The player leaves the screen while its bar is counting up. Then another bar counts up more gold.
TEST_F(InterfaceCurrencyTest, ReopenedCounterStartsWithTheLastShownAmount) {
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
    EXPECT_EQ(bar->GetObject().Find("Added")->GetComponent<Engine::Text>()->GetAlpha(), 0) << "the old amount must be hidden";
    EXPECT_EQ(bar->GetTransform().GetLocalScale().x, 1);
    Frames(80);
    EXPECT_EQ(GetShown(), 230);
}

// Gold arrives while the bar is hidden. Then the player wins more gold, and sees the bar again.
TEST_F(InterfaceCurrencyTest, CounterIncludesGoldThatArrivedElsewhere) {
    InterfaceCurrency& other = *Show("<object name='Other' extends='CurrencyBar'/>").GetComponentInChildren<InterfaceCurrency>();
    for (const bool fliesAgain : {false, true}) {
        const int before = consumables.GetGold();
        bar->GetObject().SetActive(false);
        other.GetObject().SetActive(true);
        CommandLibrary::Token flight = consumables.HideFromCounters(GoodType::Gold, 100);
        consumables.SetGold(before + 100);
        flight = nullptr;
        Frames(80);
        other.GetObject().SetActive(false);
        if (fliesAgain) flight = consumables.HideFromCounters(GoodType::Gold, 25);
        consumables.SetGold(before + 125);
        bar->GetObject().SetActive(true);
        Frames();
        EXPECT_EQ(GetShown(), before + 100) << fliesAgain;
        flight = nullptr;
        Frames(80);
        EXPECT_EQ(GetShown(), before + 125) << fliesAgain;
    }
}

// While gold flies to the counter of a popup, the popup covers the map's counter. Later, the map's counter must show the
// new amount at once, without counting up.
TEST_F(InterfaceCurrencyTest, OnlyThePopupsCounterCountsGoldThatFliesThere) {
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
    EXPECT_GT(bar->GetObject().Find("Added")->GetComponent<Engine::Text>()->GetAlpha(), 0)
        << "the bar must announce gold that doesn't fly to it";
}

TEST_F(InterfaceCurrencyTest, CounterWigglesIfThePlayerHasTooLittle) {
    bar->PlayWiggleAnimation(100);
    EXPECT_FALSE(bar->IsAnimating());
    bar->PlayWiggleAnimation(101);
    EXPECT_TRUE(bar->IsAnimating());
    Frames(20);
    EXPECT_FALSE(bar->IsAnimating());
}

}  // namespace Corvex
