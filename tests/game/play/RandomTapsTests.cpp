#include <random>

#include "engine/core/Random.h"
#include "engine/scene/World.h"
#include "engine/ui/Button.h"
#include "game/play/LevelTest.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex::Zuzivaz {

using Popup::PopupManager;

// Somebody who taps without looking, uses every power-up, presses whatever button pops up, and is called away now and
// then.
class RandomTapsTest : public LevelTest {
protected:
    RandomTapsTest() { Engine::Random::Seed(7); }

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
        std::erase_if(buttons, [](const auto& button) { return button->GetObject().GetName() == "Settings"; });   // they lead out of the level
        if (!buttons.empty()) TapAt(buttons[Draw(std::ssize(buttons))]->GetTransform());
    }

    void UsePowerUp() {
        using enum SpecialType;
        constexpr SpecialType types[] = {Bomb, Hint, Shuffle, Undo, Undo, Dart, HighlightBoost};
        const SpecialType type = types[Draw(std::size(types))];
        if (type != Undo || controller->CanUndo()) controller->OnSpecialButtonClicked(type);
    }

    std::mt19937 random{7};
};

TEST_F(RandomTapsTest, NeverLockTheGame) {
    constexpr double seconds = 600, interval = 0.25, longestWait = 20;
    constexpr const char* names[] = {"lisbon/06", "lisbon/12", "lisbon/32"};
    int levels = 0;
    double waited = 0;
    for (double time = 0; time < seconds && !HasFailure(); time += interval) {
        if (levels == 0 || starter->leaveType) Start(LoadLevel(names[levels++ % std::size(names)]));
        Act();
        Step(interval - 0.05);
        const bool canAct = !controller->GetBlockInput();
        if (canAct) ExpectViewsAgree();
        waited = canAct || PopupManager::GetInstance().GetCurrentPopup() ? 0 : waited + interval;
        ASSERT_LT(waited, longestWait) << "after " << time << " s";
    }
    EXPECT_GT(levels, 10);
}

}  // namespace Corvex::Zuzivaz
