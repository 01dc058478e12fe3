#include "game/menu/InterfaceSideButton.h"

#include "engine/core/Clock.h"
#include "game/Play.h"
#include "game/widgets/ScreenTest.h"

namespace Corvex {
namespace {

TEST_F(ScreenTest, SideButtonColumnHasNoGaps) {
    Engine::SceneObject& column = Show(R"(
        <InterfaceSideButtonContainer sceneButtons='First, Second, Third'/>
        <object name='First'><InterfaceSideButton slotHeight='120'/></object>
        <object name='Second' active='false'><InterfaceSideButton slotHeight='100'/></object>
        <object name='Third'><InterfaceSideButton slotHeight='80'/></object>)");
    const auto getHeights = [&] {
        std::vector<float> heights;
        for (const auto& button : column.GetComponentsInChildren<InterfaceSideButton>()) {
            heights.push_back(button->GetTransform().GetAnchoredPosition().y);
        }
        return heights;
    };
    EXPECT_EQ(getHeights(), (std::vector<float>{0, -120}));
    Engine::Clock::SetScale(25);   // the player fast-forwards the animations on the map
    column.Find("Second")->SetActive(true);
    Frames();
    EXPECT_GT(getHeights().back(), -220) << "the button must move to its new place smoothly";
    Play::For(0.3);
    Engine::Clock::SetScale(1);
    EXPECT_EQ(getHeights(), (std::vector<float>{0, -120, -220}));
    column.Find("First")->Destroy();
    Frames();
    column.GetComponent<InterfaceSideButtonContainer>()->AddButton(
        Engine::SceneObject::Create("New").AddComponent<InterfaceSideButton>());
    Play::For(0.3);
    EXPECT_EQ(getHeights(), (std::vector<float>{0, -100, -180}));
}

// If there are too many side buttons for the height of the column, they move closer together. Hidden buttons take no space.
TEST_F(ScreenTest, ManySideButtonsMoveCloserTogether) {
    Engine::SceneObject& column = Show(R"(
        <object name='Column' size='100 200'>
            <InterfaceSideButtonContainer sceneButtons='First, Second, Third, Fourth'/>
            <object name='First'><InterfaceSideButton slotHeight='120'/></object>
            <object name='Second'><InterfaceSideButton slotHeight='100' look='Look'/><object name='Look'/></object>
            <object name='Third'><InterfaceSideButton slotHeight='180'/></object>
            <object name='Fourth'><InterfaceSideButton slotHeight='120'/></object>
        </object>)");
    const auto getHeight = [&](const char* name) {
        return column.Find(std::string("Column/") + name)->GetTransform().GetAnchoredPosition().y;
    };
    Play::For(0);
    EXPECT_FLOAT_EQ(getHeight("Second"), -60);
    EXPECT_FLOAT_EQ(getHeight("Third"), -110);
    EXPECT_FLOAT_EQ(getHeight("Fourth"), -200);
    const auto first = column.Find("Column/First")->GetComponent<InterfaceSideButton>();
    first->SetFooterHeight(20);
    Play::For(0.3);
    EXPECT_FLOAT_EQ(getHeight("Second"), -74) << "the text below the first button must keep its height";
    EXPECT_FLOAT_EQ(getHeight("Fourth"), -200);
    first->SetFooterHeight(0);
    column.Find("Column/Second/Look")->SetActive(false);
    Play::For(0.3);
    EXPECT_FLOAT_EQ(getHeight("Third"), -80);
    EXPECT_FLOAT_EQ(getHeight("Fourth"), -200);
}

}  // namespace
}  // namespace Corvex
