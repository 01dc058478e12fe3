#include <random>

#include "engine/core/Random.h"
#include "engine/scene/World.h"
#include "engine/ui/Button.h"
#include "game/play/LevelTest.h"
#include "game/play/controller/DartMode.h"
#include "game/play/controller/Hints.h"
#include "game/play/hud/PowerUpManager.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex::Zuzivaz {

using Popup::PopupManager;

// Taps at random, uses every power-up, presses any button of each popup, and leaves the game now and then.
class RandomTapsTest : public LevelTest {
protected:
    RandomTapsTest() {
        Engine::Random::Seed(7);
        GetPlayer().GetProgress().SetMaxLevel(20);   // all power-ups are unlocked
    }

    int Draw(int count) { return std::uniform_int_distribution(0, count - 1)(random); }

    void Act() {
        if (const auto popup = PopupManager::GetInstance().GetCurrentPopup()) return PressAnyButton(*popup);
        if (controller->GetBlockInput()) return;
        if (Draw(60) == 0) return Engine::World::Get().SetFocus(false);
        if (Draw(60) == 0) return static_cast<void>(controller->OnGoogleBackButtonPressed());
        if (Draw(20) == 0) return UsePowerUp();
        if (Draw(2) == 0) return PlayMove();
        const TileList& tiles = GetModel().GetAvailableTiles();
        Tap(tiles[Draw(std::ssize(tiles))]->GetBounds().position);
    }

    void PressAnyButton(const PopupBase& popup) {
        auto buttons = popup.GetComponentsInChildren<Engine::Button>();
        // The settings popup would lead out of the level.
        std::erase_if(buttons, [](const auto& button) { return button->GetObject().GetName() == "Settings"; });
        if (!buttons.empty()) TapAt(buttons[Draw(std::ssize(buttons))]->GetTransform());
    }

    // Sometimes taps twice at once. Sometimes there is no stock, so the power-up must be bought first.
    void UsePowerUp() {
        using enum SpecialType;
        constexpr SpecialType types[] = {Bomb, Hint, Shuffle, Undo, Undo, Dart};
        const SpecialType type = types[Draw(std::size(types))];
        Setting<int>& stock = *GetPlayer().GetConsumables().GetGoodSetting(*UserConsumables::GetPowerUpGoodType(type));
        stock.SetValue(Draw(4));
        const int before = stock.GetValue();
        const TileList tiles = GetModel().GetAvailableTiles(), lit = controller->GetHints().GetCurrentTiles();
        auto buttons = controller->GetPowerUpManager()->GetComponentsInChildren<PowerUpBase>();
        const auto button = std::ranges::find(buttons, type, [](const auto& each) { return each->GetType(); });
        for (int taps = 1 + Draw(2); taps > 0; --taps) controller->GetPowerUpManager()->OnPowerUpButtonPressed(**button);
        if (stock.GetValue() == before) return;
        ++used;
        EXPECT_EQ(stock.GetValue(), before - 1);
        const bool hasChanged = GetModel().GetAvailableTiles() != tiles || controller->GetHints().GetCurrentTiles() != lit;
        EXPECT_TRUE(hasChanged || type == Shuffle) << static_cast<int>(type) << " did nothing";
    }

    std::mt19937 random{7};
    int used = 0;
};

TEST_F(RandomTapsTest, RandomTapsNeverLockTheGame) {
    constexpr double seconds = 600, interval = 0.25, maxWait = 20;
    constexpr const char* names[] = {"lisbon/06", "lisbon/12", "lisbon/32"};
    int levels = 0;
    double waited = 0;
    for (double time = 0; time < seconds && !HasFailure(); time += interval) {
        if (levels == 0 || starter->leaveType) Start(LoadLevel(names[levels++ % std::size(names)]));
        Act();
        Step(interval - 0.05);
        const bool canAct = !controller->GetBlockInput();
        if (canAct) ExpectViewsAgree();
        if (controller->GetDart().IsOn()) ASSERT_FALSE(GetModel().GetDartableTiles().empty()) << "after " << time << " s";
        waited = canAct || PopupManager::GetInstance().GetCurrentPopup() ? 0 : waited + interval;
        ASSERT_LT(waited, maxWait) << "after " << time << " s";
    }
    EXPECT_GT(levels, 10);
    EXPECT_GT(used, 5);
}

}  // namespace Corvex::Zuzivaz
