#include "engine/graphics/Screen.h"
#include "engine/scene/World.h"
#include "engine/ui/ScrollView.h"
#include "game/maps/MapScroll.h"
#include "game/maps/MapTest.h"
#include "game/menu/BottomUi.h"
#include "game/menu/MenuUI.h"
#include "game/menu/PageMaps.h"
#include "game/menu/PageStore.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex {
namespace {

using Engine::Vector2;
using Engine::World;

struct Gesture {
    const char* name;
    const char* page;        // where the gesture begins
    Vector2 movement;
    double seconds;
    float scrolled;          // how far the map or the list moves
    const char* pageAfter;
};

constexpr Gesture gestures[] = {
    {"a quick flick on the map",  "Map",   {30, -400}, 0.12, -1320, "Map"},
    {"a gentle flick on the map", "Map",   {30, -400}, 0.35, -920,  "Map"},
    {"a slow drag on the map",    "Map",   {0, -300},  3,    -330,  "Map"},
    {"a tap on the map",          "Map",   {0, 0},     0.08, 0,     "Map"},
    {"a quick swipe on the map",  "Map",   {-150, 60}, 0.08, 0,     "Club"},
    {"a slow swipe, too short",   "Map",   {-150, 0},  0.8,  0,     "Map"},
    {"a slow swipe, long enough", "Map",   {300, 0},   0.8,  0,     "Events"},
    {"a quick flick in a list",   "Store", {0, 150},   0.12, 480,   "Store"},
    {"a slow drag in a list",     "Store", {0, 300},   3,    330,   "Store"},
    {"a quick swipe over a list", "Store", {-150, 60}, 0.08, 0,     "Events"},
};

class Gestures : public MapTest {
protected:
    static void Rest(double seconds, double frame = Play::frame) {
        for (; seconds > 0; seconds -= frame) World::Get().Step(frame);
    }
    // Like a real screen, reports the finger's position 120 times a second. Each frame handles all reports since the last frame.
    static void Do(const Gesture& gesture, double frame, double firstFrame) {
        const Vector2 from = Engine::Screen::GetSize() * Vector2(0.3f, 0.6f);
        Engine::Input::Press(from);
        double reported = 0;
        for (double now = firstFrame; reported < gesture.seconds; now += frame) {
            while (reported < std::min(now, gesture.seconds)) {
                reported += 1.0 / 120;
                Engine::Input::Move(from + gesture.movement * static_cast<float>(std::min(reported / gesture.seconds, 1.0)));
            }
            if (reported >= gesture.seconds) Engine::Input::Release(from + gesture.movement);
            World::Get().Step(frame);
        }
        Rest(4, frame);
    }
};

TEST_F(Gestures, GesturesHaveTheSameEffectAtLowFrameRates) {
    Reach({0, 45});
    OpenMap();
    BottomUi& bar = *BottomUi::GetInstance();
    const auto scroll = map->GetComponent<MapScroll>();
    const auto list = World::Get().FindComponent<PageStore>(true)->GetComponentInChildren<Engine::ScrollView>(true);
    for (const Gesture& gesture : gestures) {
        for (const double rate : {60, 20}) {
            for (const double share : {0.1, 0.6}) {   // part of a frame that is left when the finger goes down
                SCOPED_TRACE(fmt::format("{}, {} frames a second, {}", gesture.name, rate, share));
                const bool isInStore = gesture.page == std::string_view("Store");
                bar.SelectElement(isInStore ? bar.GetIndex<PageStore>() : bar.GetIndex<PageMaps>());
                Rest(1);
                list->GetTransform().SetHeight(400);   // so that the list can scroll
                list->SetNormalizedPosition({0, 1});
                scroll->FocusViewInstantly(25);
                Rest(0.5);
                const Engine::Transform& content = isInStore ? *list->content : scroll->GetContent();
                const float before = content.GetAnchoredPosition().y;
                Do(gesture, 1 / rate, share / rate);
                const float scrolled = content.GetAnchoredPosition().y - before;
                EXPECT_NEAR(scrolled, gesture.scrolled, std::abs(gesture.scrolled) * 0.15f + 0.1f);
                EXPECT_EQ(bar.GetSelectedPage()->GetName(), gesture.pageAfter);
                EXPECT_TRUE(Popup::PopupManager::GetInstance().IsClear());
            }
        }
    }
}

TEST_F(Gestures, SettingsStayOpenAfterTheMapWasScrolled) {
    Reach({0, 45});
    OpenMap();
    const auto& settings = map->GetMenuUi()->GetSettings();
    const auto scroll = map->GetComponent<MapScroll>();
    for (const float speed : {-300.0f, 300.0f}) {   // up the road, and beyond the lower end of the map
        SCOPED_TRACE(speed);
        scroll->FocusViewInstantly(-1);
        scroll->GetContent().GetComponentInParent<Engine::ScrollView>()->velocity = {0, speed};
        Rest(1);
        TapOn(*settings);
        Rest(0.5);
        EXPECT_TRUE(settings->IsOpen());
        settings->CloseOptions();
        Rest(0.5);
    }
}

}  // namespace
}  // namespace Corvex
