#include "game/menu/InterfaceSideButton.h"
#include "game/widgets/ScreenTest.h"

namespace Corvex {
namespace {

TEST_F(ScreenTest, TheColumnOfSideButtonsHasNoGaps) {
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
    column.Find("Second")->SetActive(true);
    EXPECT_EQ(getHeights(), (std::vector<float>{0, -120, -220}));
    column.Find("First")->Destroy();
    Frames();
    column.GetComponent<InterfaceSideButtonContainer>()->AddButton(
        Engine::SceneObject::Create("New").AddComponent<InterfaceSideButton>());
    EXPECT_EQ(getHeights(), (std::vector<float>{0, -100, -180}));
}

}  // namespace
}  // namespace Corvex
