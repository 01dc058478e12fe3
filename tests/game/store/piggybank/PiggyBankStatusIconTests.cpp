#include "game/store/piggybank/PiggyBankStatusIcon.h"

#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/widgets/ScreenTest.h"

namespace Corvex {

struct PiggyBankStatusIconTest : ScreenTest {
    PiggyBankStatusIconTest() { DataFramework::GetInstance()->Init(); }

    Engine::SceneObject& shown = Show("<object name='Icon' extends='PiggyBankIcon'/>");
    Engine::Handle<PiggyBankStatusIcon> icon = shown.GetComponentInChildren<PiggyBankStatusIcon>();
    std::string GetCount() const { return icon->GetObject().Find("Bar/Gold")->GetComponent<Engine::Text>()->GetText(); }
};

TEST_F(PiggyBankStatusIconTest, PiggyBankIconFillsUpWithGold) {
    const struct { int coins; bool notifies; float level, fill; bool isFullSeen; } cases[] = {
        {0, true, 0, 0, false}, {1500, true, 42.5f, 0.5f, false}, {3000, false, 90, 1, false}, {3000, true, 90, 1, true}};
    for (const auto& [coins, notifies, level, fill, isFullSeen] : cases) {
        SCOPED_TRACE(coins);
        icon->ForceUpdate(coins, 3000, notifies, false);
        EXPECT_FLOAT_EQ(icon->GetObject().Find("Pig/Level")->GetTransform().GetSize().y, level);
        EXPECT_FLOAT_EQ(icon->GetObject().Find("Pig/Gold")->GetComponent<Engine::Image>()->GetFillAmount(), fill);
        EXPECT_EQ(icon->GetObject().Find("Full")->IsActive(), isFullSeen);
        EXPECT_EQ(icon->GetObject().Find("Pig/Shine")->IsActive(), isFullSeen);
    }
}

TEST_F(PiggyBankStatusIconTest, CounterStopsWhenTheBankIsFull) {
    icon->ForceUpdate(2998, 3000, false, false);
    CommandLibrary::Commands::RunOn(icon->ShowProgress(2998, 3003, 3000), *icon);
    std::vector<std::string> counts;
    for (int i = 0; i < 40; ++i) {
        Frames();
        if (counts.empty() || counts.back() != GetCount()) counts.push_back(GetCount());
    }
    EXPECT_EQ(counts, (std::vector<std::string>{"2998", "2999", "3000"}));
    EXPECT_TRUE(icon->GetObject().Find("Full")->IsActive());
    EXPECT_FLOAT_EQ(icon->GetObject().Find("Pig/Gold")->GetComponent<Engine::Image>()->GetFillAmount(), 1);
}

// The icon is used again in the next won level. Players often leave the last one while the gold is still being counted.
TEST_F(PiggyBankStatusIconTest, NewGoldOfTheLastLevelIsNotShownAgain) {
    CommandLibrary::Commands::RunOn(icon->ShowProgress(100, 157, 3000), *icon);
    Frames(30);
    const auto getNewGold = [this] { return icon->GetObject().Find("Added")->GetComponent<Engine::CanvasGroup>()->alpha; };
    EXPECT_GT(getNewGold(), 0);
    for (const bool isShown : {false, true}) shown.SetActive(isShown);
    EXPECT_EQ(getNewGold(), 0);
    EXPECT_FALSE(icon->GetObject().Find("Coins")->IsActive());
}

}  // namespace Corvex
