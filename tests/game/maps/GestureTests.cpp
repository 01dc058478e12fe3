#include "engine/graphics/Screen.h"
#include "engine/scene/World.h"
#include "engine/ui/ScrollView.h"
#include "game/maps/MapScroll.h"
#include "game/maps/MapTest.h"
#include "game/menu/BottomUi.h"
#include "game/menu/PageMaps.h"
#include "game/menu/PageStore.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex {
namespace {

using Engine::Vector2;
using Engine::World;

struct Gesture {
    const char* name;
    const char* page;        // where he begins
    Vector2 way;
    double seconds;
    float scrolled;          // how far the map or the list has moved in the end
    const char* pageAfter;
};

constexpr Gesture gestures[] = {
    {"a quick flick on the map",  "Map",   {30, -400}, 0.12, -1320, "Map"},
    {"an easy one",               "Map",   {30, -400}, 0.35, -920,  "Map"},
    {"a slow drag",               "Map",   {0, -300},  3,    -330,  "Map"},
    {"a tap",                     "Map",   {0, 0},     0.08, 0,     "Map"},
    {"a quick swipe",             "Map",   {-150, 60}, 0.08, 0,     "Club"},
    {"a slow one, too short",     "Map",   {-150, 0},  0.8,  0,     "Map"},
    {"a slow one, long enough",   "Map",   {300, 0},   0.8,  0,     "Events"},
    {"a quick flick in a list",   "Store", {0, 150},   0.12, 480,   "Store"},
    {"a slow drag in a list",     "Store", {0, 300},   3,    330,   "Store"},
    {"a quick swipe over a list", "Store", {-150, 60}, 0.08, 0,     "Events"},
};

class Gestures : public MapTest {
protected:
    static void Rest(double seconds, double frame = Play::frame) {
        for (; seconds > 0; seconds -= frame) World::Get().Step(frame);
    }
    // The screen reports the finger 120 times a second, and each frame hears of what came before it.
    static void Do(const Gesture& gesture, double frame, double firstFrame) {
        const Vector2 from = Engine::Screen::GetSize() * Vector2(0.3f, 0.6f);
        Engine::Input::Press(from);
        double told = 0;
        for (double now = firstFrame; told < gesture.seconds; now += frame) {
            while (told < std::min(now, gesture.seconds)) {
                told += 1.0 / 120;
                Engine::Input::Move(from + gesture.way * static_cast<float>(std::min(told / gesture.seconds, 1.0)));
            }
            if (told >= gesture.seconds) Engine::Input::Release(from + gesture.way);
            World::Get().Step(frame);
        }
        Rest(4, frame);
    }
};

TEST_F(Gestures, FeelTheSameOnASlowPhone) {
    Reach({0, 45});
    OpenMap();
    BottomUi& bar = *BottomUi::GetInstance();
    const auto scroll = map->GetComponent<MapScroll>();
    const auto list = World::Get().FindComponent<PageStore>(true)->GetComponentInChildren<Engine::ScrollView>(true);
    for (const Gesture& gesture : gestures) {
        for (const double rate : {60, 20}) {
            for (const double share : {0.1, 0.6}) {   // of a frame that is left when the finger comes
                SCOPED_TRACE(fmt::format("{}, {} frames a second, {}", gesture.name, rate, share));
                const bool isInStore = gesture.page == std::string_view("Store");
                bar.SelectElement(isInStore ? bar.GetIndex<PageStore>() : bar.GetIndex<PageMaps>());
                Rest(1);
                list->GetTransform().SetHeight(400);   // so that there is more than he sees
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

}  // namespace
}  // namespace Corvex
