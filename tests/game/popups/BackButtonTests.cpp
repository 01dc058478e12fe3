#include "engine/scene/ComponentTypes.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/PopupTest.h"
#include "game/popups/framework/GoogleBackButtonManager.h"
#include "game/popups/messages/PopupMessage.h"

namespace Corvex {
namespace {

using Popup::PopupTest;

class TListener : public Engine::Component, public IBackButtonListener {
public:
    bool passes = false;
    int presses = 0;

    bool OnGoogleBackButtonPressed() override { return ++presses, passes; }
};
REGISTER_COMPONENT(TListener)

TEST_F(ScreenTest, BackButtonStopsAtTheFirstListenerThatHandlesIt) {
    const auto manager = DataFramework::Get<GoogleBackButtonManager>();
    auto& shown = Show("<object name='Map'><TListener/></object><object name='Level'><TListener/></object>");
    const auto map = shown.Find("Map")->GetComponent<TListener>(), level = shown.Find("Level")->GetComponent<TListener>();
    manager->RegisterListener(map, BackButtonListener::LevelMap);
    manager->RegisterListener(level, BackButtonListener::GameController);
    const auto press = [&] {
        Engine::Input::PressBack();
        Frames();
        return std::pair(level->presses, map->presses);
    };
    EXPECT_EQ(press(), std::pair(1, 0));
    EXPECT_EQ(press(), std::pair(1, 0));   // ignored, because it comes too soon after the last press
    Frames(5);
    level->passes = true;
    EXPECT_EQ(press(), std::pair(2, 1));
    Frames(5);
    manager->RemoveListener(BackButtonListener::GameController);
    EXPECT_EQ(press(), std::pair(2, 2));
}

TEST_F(PopupTest, BackButtonDoesNotReachTheMapDuringTransitions) {
    const auto map = Show("<object name='Map'><TListener/></object>").Find("Map")->GetComponent<TListener>();
    DataFramework::Get<GoogleBackButtonManager>()->RegisterListener(map, BackButtonListener::LevelMap);
    const auto press = [&] {
        Engine::Input::PressBack();
        Wait(0.3);
    };
    manager.TransitionIn(Popup::TransitionType::Plane);
    for (int i = 0; i < 5; ++i) press();
    manager.ShowPopup<Zuzivaz::PopupMessage>(Popup::OpenFlags::None, Zuzivaz::MessageData(), true);   // opens above the transition
    Wait(1);
    press();
    Wait(1);
    EXPECT_TRUE(manager.IsClear());
    manager.TransitionOut();
    press();
    EXPECT_EQ(map->presses, 0);
    Wait(2);
    press();
    EXPECT_EQ(map->presses, 1);
}

}  // namespace
}  // namespace Corvex
