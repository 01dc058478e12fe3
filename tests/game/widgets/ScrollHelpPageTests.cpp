#include "game/widgets/help/ScrollHelpPage.h"

#include "game/widgets/ScreenTest.h"

namespace Corvex::Zuzivaz {

// Opens pages of 600 × 400 pixels, and swipes them with a finger.
class ScrollHelpPageTest : public ScreenTest {
protected:
    void Open(const std::string& pages) {
        auto& shown = Show(fmt::format(R"(
            <object name="Pages" pivot="0 0" position="-300 -200" size="600 400">
                <ScrollHelpPage pagesTrans="{}" dragArea="Area"/>
                <object name="Area" anchor="all"><TapArea/>
                    <ScrollHelpPageDropArea pagesTrans="../Row" useScaledIndicator="true"
                                            indicators="../Dots/1, ../Dots/2, ../Dots/3"/>
                </object>
                <object name="Row" anchor="left"><object name="1"/><object name="2"/><object name="3"/></object>
                <object name="Dots">
                    <object name="1"><ScrollHelpPageIndicator/></object>
                    <object name="2"><ScrollHelpPageIndicator/></object>
                    <object name="3"><ScrollHelpPageIndicator/></object>
                </object>
            </object>)", pages));
        help = shown.GetComponentInChildren<ScrollHelpPage>();
        area = shown.GetComponentInChildren<ScrollHelpPageDropArea>();
        row = shown.Find("Pages/Row")->GetTransform();
        dots = shown.Find("Pages/Dots")->GetTransform();
        help->Init(0);
        Frames(6);
    }
    void Drag(float by) {
        Engine::Input::Press(center);
        Frames();
        for (int i = 1; i <= 10; ++i) {
            finger = center + Engine::Vector2(by * static_cast<float>(i) / 10, 0);
            Engine::Input::Move(finger);
            Frames();
        }
    }
    void Release() {
        Engine::Input::Release(finger);
        Frames(8);
    }
    float GetX() const { return row->GetAnchoredPosition().x; }

    Engine::Handle<ScrollHelpPage> help;
    Engine::Handle<ScrollHelpPageDropArea> area;
    Engine::Handle<Engine::Transform> row, dots;
    Engine::Vector2 finger = center;
};

TEST_F(ScrollHelpPageTest, PagesFollowTheFingerAndSnapToTheNearestPage) {
    Open("Row/1, Row/2, Row/3");
    Drag(300);
    EXPECT_FLOAT_EQ(GetX(), 20) << "there is no page before the first one";
    Release();
    EXPECT_FLOAT_EQ(GetX(), 0);
    Drag(-350);
    Release();
    EXPECT_FLOAT_EQ(GetX(), -600);
    EXPECT_FLOAT_EQ(dots->GetChild(1).GetLocalScale().x, 1);
    EXPECT_FLOAT_EQ(dots->GetChild(2).GetLocalScale().x, 0.3f);
    for (int i = 0; i < 3; ++i) area->MoveToNextPage();
    Frames(8);
    EXPECT_FLOAT_EQ(GetX(), -1200);
    help->Init(3);   // this page doesn't exist
    EXPECT_EQ(area->GetCurrentPage(), 2);
}

TEST_F(ScrollHelpPageTest, MouseWheelTurnsPages) {
    Open("Row/1, Row/2, Row/3");
    for (const auto& [notches, page] : {std::pair{-1, 1}, {-1, 2}, {-1, 2}, {1, 1}}) {
        Engine::Input::Scroll(center, {0, notches});
        Frames(16);
        EXPECT_EQ(area->GetCurrentPage(), page);
    }
}

TEST_F(ScrollHelpPageTest, SinglePageCannotBeSwiped) {
    Open("Row/1");
    Drag(-350);
    Release();
    EXPECT_FLOAT_EQ(GetX(), 0);
    EXPECT_FLOAT_EQ(dots->GetChild(0).GetLocalScale().x, 1);
}

}  // namespace Corvex::Zuzivaz
