#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/menu/BottomUi.h"
#include "game/tutorials/FTUEManager.h"
#include "game/widgets/ScreenTest.h"
#include "game/widgets/motion/InterfaceTransition.h"

namespace Corvex {
namespace {

using Engine::Input;
using Zuzivaz::ButtonBlockManager;

// Records its name when it comes into view, and its name with a "-" in front when the player leaves it.
class ListeningPage : public UIPageBase {
public:
    void OnScreenScrolledIn() override { notifications.push_back(GetName()); }
    void OnScreenScrolledOut() override { notifications.push_back("-" + GetName()); }

    static inline std::vector<std::string> notifications;
};
REGISTER_COMPONENT(ListeningPage)

constexpr int frame = 50;   // in milliseconds

struct Swipe {
    float distance;       // in pixels; negative to the left
    int duration;         // in milliseconds
    int pauseAfter = 1000;
};

class Menu : public ScreenTest {
protected:
    Menu() {
        Show(R"(
            <object name='0' anchor='high'><CanvasGroup/><ListeningPage canvasGroup='.'/></object>
            <object name='1' anchor='high'><CanvasGroup/><ListeningPage canvasGroup='.'/></object>
            <object name='2' anchor='high'>
                <CanvasGroup/><ListeningPage canvasGroup='.'/>
                <object name='List' size='700 900'>
                    <TapArea/><ScrollViewExtended content='Content'/><object name='Content' size='700 3000'/>
                </object>
            </object>
            <object name='3' anchor='high'><CanvasGroup/><ListeningPage canvasGroup='.'/></object>
            <object name='4' anchor='high'><CanvasGroup/><ListeningPage canvasGroup='.'/></object>
            <object name='Bar' extends='BottomUi' pages='../0, ../1, ../2, ../3, ../4'/>)");
        ListeningPage::notifications.clear();
        Frames(2);
    }

    void Do(const Swipe& swipe) {
        const int steps = std::max(swipe.duration / frame, 1);
        Input::Press(center);
        Frames();
        for (int i = 1; i <= steps; ++i) {
            Input::Move(center + Engine::Vector2(swipe.distance * static_cast<float>(i) / static_cast<float>(steps), 0));
            Frames();
        }
        Input::Release(center + Engine::Vector2(swipe.distance, 0));
        Frames(swipe.pauseAfter / frame);
    }
    BottomUi& GetBar() const { return *BottomUi::GetInstance(); }
    void TapButton(int index) {
        Tap(Engine::Vector2(GetBar().GetElements()[index]->GetTransform().GetPosition()) * 100.0f + center +
            Engine::Vector2(0, 60));
    }
    void ExpectAtRest(const std::string& page, const std::vector<std::string>& notifications) {
        EXPECT_EQ(GetBar().GetSelectedPage()->GetName(), page);
        EXPECT_EQ(GetBar().GetSelectedPage()->GetTransform().GetAnchoredPosition().x, 0);
        EXPECT_EQ(ListeningPage::notifications, notifications);
        EXPECT_FALSE(ButtonBlockManager::GetButtonsBlocked());
        for (int i = 0; i < std::ssize(GetBar().GetElements()); ++i) {   // only the selected button shows its name
            const auto label = GetBar().GetElements()[i]->GetObject().Find("Label")->GetComponent<Engine::Text>();
            EXPECT_EQ(label->GetAlpha(), std::to_string(i) == page ? 1 : 0) << i;
        }
    }
};

TEST_F(Menu, ListsDoNotScrollWhilePagesAreSwiped) {
    const Engine::Transform& content = *GetBar().GetTransform().GetParent()->Find("2/List/Content");
    const auto drag = [&](Engine::Vector2 by) {
        const float before = content.GetAnchoredPosition().y;
        Input::Press(center);
        Frames();
        for (int i = 1; i <= 4; ++i) {
            Input::Move(center + by * static_cast<float>(i));
            Frames();
        }
        const float moved = content.GetAnchoredPosition().y - before;
        Input::Release(center + by * 4.0f);
        Frames(20);
        return moved;
    };
    EXPECT_EQ(drag({-30, 12}), 0);
    GetBar().SelectElement(2);
    Frames(20);
    EXPECT_GT(drag({5, 40}), 40);
}

struct SwipeCase {
    const char* name;
    std::vector<Swipe> swipes;
    std::string page;
    std::vector<std::string> notifications;

    friend void PrintTo(const SwipeCase& each, std::ostream* out) { *out << each.name; }
};

class Swipes : public Menu, public testing::WithParamInterface<SwipeCase> {};

TEST_P(Swipes, SwipeChangesThePageAndNotifiesIt) {
    for (const Swipe& swipe : GetParam().swipes) Do(swipe);
    ExpectAtRest(GetParam().page, GetParam().notifications);
}
INSTANTIATE_TEST_SUITE_P(All, Swipes, testing::Values(
    SwipeCase{"quick and short", {{-40, 100}}, "3", {"3", "-2"}},
    SwipeCase{"slow and too short", {{-200, 600}}, "2", {}},
    SwipeCase{"slow and long enough", {{240, 600}}, "1", {"1", "-2"}},
    SwipeCase{"over the right end", {{-90, 100}, {-90, 100}, {-300, 100}}, "4", {"3", "-2", "4", "-3"}},
    SwipeCase{"over the left end", {{90, 100}, {90, 100}, {700, 600}}, "0", {"1", "-2", "0", "-1"}},
    SwipeCase{"two in a row", {{-90, 100, 100}, {-90, 100}}, "4", {"4", "-2"}},
    SwipeCase{"there and back", {{-90, 100, 100}, {90, 100}}, "2", {}}));

struct PageLesson : FTUEBehaviour {
    bool EnsureTargetReachable(bool) const override { return true; }
    int GetStep() const override { return 0; }
    FTUEType GetType() const override { return FTUEType::Menu; }
    CommandLibrary::CommandEnumerator Run() override {
        isGameBlocked = mapScrollBlocked = true;
        for (;;) co_yield nullptr;
    }
    void StepFTUE(FTUEGameState, Engine::Handle<Engine::Transform>) override {}
};

TEST_F(Menu, LessonThatStartsDuringASwipeRestoresThePage) {
    FTUEManager& lessons = *FTUEManager::GetInstance();
    FTUEManager::Register("PageLesson", []() -> std::shared_ptr<FTUEBehaviour> { return std::make_shared<PageLesson>(); });
    for (const int frames : {2, 12}) {   // a quick swipe, and a slow one
        Input::Press(center);
        Frames();
        for (int i = 1; i <= frames; ++i) {
            Input::Move(center - Engine::Vector2(400 * i / frames, 0));
            Frames();
        }
        lessons.areTutorialsEnabled = true;
        lessons.TryStartFTUE<PageLesson>({});
        lessons.Update(0);
        Frames(20);
        EXPECT_TRUE(lessons.GetMapScrollBlocked());
        ExpectAtRest("2", {});
        lessons.EndFTUE();
        lessons.areTutorialsEnabled = false;
        Input::Release(center);
        Frames(20);
    }
}

// The swipe starts right above the bar.
TEST_F(Menu, PageFollowsTheFingerAtAnyWindowSize) {
    for (const Engine::Vector2 window : {Engine::Vector2(405, 721), {1170, 2532}, {1536, 2048}, {1920, 1080}}) {
        SCOPED_TRACE(window.x);
        Engine::Screen::SetSize(window);
        Frames(3);
        const float unit = Engine::Canvas::GetScaleFactor();
        const Engine::Vector2 start = {window.x / 2, 175 * unit};
        const Engine::Transform& page = GetBar().GetSelectedPage()->GetTransform();
        Input::Press(start);
        Frames();
        for (const float distance : {50, 200, 60}) {   // the finger ends too close to the start to change the page
            Input::Move(start + Engine::Vector2(distance * unit, 0));
            Frames(30);
            EXPECT_NEAR(page.GetAnchoredPosition().x, distance, 1);
        }
        Input::Release(start);
        Frames(20);
        ExpectAtRest("2", {});
    }
}

TEST_F(Menu, ButtonsFitTheBarAfterResizingDuringAPageChange) {
    GetBar().SelectElement(4);
    Frames(3);
    Engine::Screen::SetSize({1920, 1080});
    Frames(20);
    ExpectAtRest("4", {"4", "-2"});
    float end = -GetBar().GetTransform().GetSize().x / 2;
    for (const auto& element : GetBar().GetElements()) {   // buttons must be next to each other
        const Engine::Transform& place = element->GetTransform();
        EXPECT_NEAR(place.GetAnchoredPosition().x, end + place.GetSize().x / 2, 3);
        end += place.GetSize().x;
    }
    EXPECT_NEAR(end, GetBar().GetTransform().GetSize().x / 2, 3);
}

// While the player resizes the window, each frame has another size.
TEST_F(Menu, PageFillsAResizedWindowInTheFirstFrame) {
    Engine::Screen::SetSize({1920, 1080});
    Frames(1);
    const Engine::Transform& page = GetBar().GetSelectedPage()->GetTransform();
    EXPECT_NEAR(page.GetSize().x, GetBar().GetTransform().GetSize().x, 3);
}

TEST_F(Menu, SwipeDuringAPageChangePressesNoButton) {
    GetBar().SelectElement(3);
    Frames(4);
    Input::Press(center);
    Frames();
    for (int i = 1; i <= 12; ++i) {
        Input::Move(center - Engine::Vector2(20 * i, 0));
        Frames();
        EXPECT_TRUE(ButtonBlockManager::IsBlocked(UI::ButtonTag::Default)) << i;
    }
    Input::Release(center);
    Frames(20);
    ExpectAtRest("4", {"4", "-2"});
}

TEST_F(Menu, TapsChangeThePage) {
    TapButton(0);
    Frames(20);
    ExpectAtRest("0", {"0", "-2"});
    TapButton(0);
    Frames(20);
    TapButton(4);
    TapButton(3);   // taps while the other page is still moving
    Frames(20);
    ExpectAtRest("3", {"0", "-2", "3", "-0"});
}

TEST_F(Menu, MenuHiddenDuringAPageChangeIsAtRestAfterwards) {
    GetBar().SelectElement(3);
    Frames(3);
    EXPECT_TRUE(ButtonBlockManager::GetButtonsBlocked());
    Engine::SceneObject& shown = *GetBar().GetObject().GetParent();
    shown.SetActive(false);
    Frames(10);
    EXPECT_FALSE(ButtonBlockManager::GetButtonsBlocked());
    shown.SetActive(true);
    Frames(2);
    ExpectAtRest("3", {"3", "-2"});
}

TEST_F(Menu, QueueWaitsUntilThePageHasArrived) {
    const auto queue = GetBar().SelectElement(4, 0.2);
    EXPECT_EQ(GetBar().GetSelectedPage()->GetName(), "4");
    EXPECT_FALSE(queue.Process());
    Frames(6);
    EXPECT_TRUE(queue.Process());
    EXPECT_TRUE(GetBar().SelectElement(4, 0.2).Process());   // the page is there already
}

TEST_F(ScreenTest, HiddenBarStaysHiddenWhenTheWindowIsResized) {
    auto& shown = Show(R"(
        <CanvasScalerInitializer/>
        <InterfaceTransition><transitionsList><part transform='Bar' moveVector='0 260'/></transitionsList></InterfaceTransition>
        <object name='Page' anchor='high'><CanvasGroup/><ListeningPage canvasGroup='.'/></object>
        <object name='Bar' extends='BottomUi' pages='../Page, ../Page, ../Page, ../Page, ../Page'/>)");
    Frames(3);
    const auto transition = shown.GetComponent<Zuzivaz::InterfaceTransition>();
    transition->HideAll();
    Frames(60);
    Engine::Screen::SetSize({1080, 2400});
    Frames(3);
    EXPECT_NEAR(BottomUi::GetInstance()->GetTransform().GetAnchoredPosition().y, -260, 0.1);
    transition->ShowAll();
    Frames(60);
    EXPECT_NEAR(BottomUi::GetInstance()->GetTransform().GetAnchoredPosition().y, 0, 0.1);
}

}  // namespace
}  // namespace Corvex
