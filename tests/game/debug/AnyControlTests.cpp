#include <cstdlib>
#include <map>
#include <random>
#include <set>

#include "engine/core/Log.h"
#include "engine/scene/World.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/InputField.h"
#include "game/backend/BackendTroubles.h"
#include "game/debug/DebugMenu.h"
#include "game/debug/DevelopmentRun.h"
#include "game/foundation/extensions/TimeHelper.h"
#include "game/maps/MapScroll.h"
#include "game/maps/MapTest.h"
#include "game/maps/city/LevelButton.h"
#include "game/maps/world/WorldMapMenu.h"
#include "game/play/ZuzivazSceneManager.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/trees/UserConsumables.h"
#include "services/Services.h"

namespace Corvex {

using Popup::PopupManager;

struct OnlineRun : DevelopmentRun {
    OnlineRun() { Services::Install(); }
};

// Presses random controls of the debug menu, on the map and in a level. The game must go on afterwards.
class AnyControlTest : OnlineRun, public MapTest {
protected:
    ~AnyControlTest() override {
        Engine::Log::RemoveListener(listener);
        errors = std::move(exceptions);   // only exceptions are reported, because the test makes services fail, which logs errors
    }

    static void PressAnything(double seconds) {
        const auto menu = Engine::World::Get().FindComponent<DebugMenu>();
        for (double passed = 0; passed < seconds && !HasFailure(); passed += secondsBetween) {
            for (int frames = 5; frames > 0; --frames) Engine::World::Get().Step(secondsBetween / 5);   // as on a slow phone
            if (Play::IsShown("SafeArea/Menu")) {
                Press(*menu);
            } else if (!IsAnyPopupOpen() || OneOf(3)) {
                menu->OpenDebugMenu();
            } else {
                PopupManager::GetInstance().ClearAllStack();
            }
        }
        menu->CloseDebugMenu();
        TimeHelper::SetBaseScale(1);
        for (const auto& trouble : menu->GetComponentsInChildren<DebugMenuTab>(true)) {
            if (trouble->GetTabType() != DebugMenuTab::Type::Settings) continue;
            for (const auto& toggle : trouble->GetComponentsInChildren<Engine::Toggle>(true)) toggle->SetOn(false);
        }
        Play::For(10);
        if (Play::IsShown("AdScreen/Close")) Play::Tap("AdScreen/Close");
        const auto closeNext = [] {   // closes one popup, and returns true if it was the last
            if (IsAnyPopupOpen()) PopupManager::GetInstance().ClosePopup();
            Play::For(2);
            return !IsAnyPopupOpen();
        };
        EXPECT_TRUE(Play::Happens(closeNext, 1)) << PopupManager::GetInstance().GetStackedPopupNames();
    }

    // Starts a level, and closes all popups that open before.
    void EnterAnyLevel() {
        GetPlayer().GetConsumables().RefillHearts();
        Play::Until([this] {
            Play::For(1);
            const std::string open = PopupManager::GetInstance().GetCurrentPopupName();
            if (open == "PopupPlay") {
                Play::Tap("PopupPlay/Panel/Play");
            } else if (open == "PopupYesNo") {
                Play::Tap("PopupYesNo/Panel/Yes");   // confirms that the level is played again
            } else if (!open.empty()) {
                PopupManager::GetInstance().ClosePopup();
            } else if (WorldMapMenu::IsActive()) {
                WorldMapMenu::GetInstance()->OnGoogleBackButtonPressed();
            } else if (Play::IsShown("EndOfContent/Play")) {   // the last press may have unlocked all cities
                Play::Tap("EndOfContent/Play");
            } else if (map->IsActivated() && map->IsLevelMapReady()) {
                map->GetComponent<MapScroll>()->FocusViewInstantly(0);
                TapOn(*map->GetButton(0));
            }
            return !Zuzivaz::ZuzivazSceneManager::IsNull();
        }, 1);
        controller = Zuzivaz::ZuzivazSceneManager::GetInstance().GetGameController();
        StepUntil([this] { return controller->GetModel() != nullptr; });   // the level starts after its scene has loaded
        WaitForPlayer();
    }

private:
    std::vector<std::string> exceptions;
    const int listener = Engine::Log::AddListener([this](const std::string& message, const std::string&, Engine::LogType type) {
        if (type == Engine::LogType::Exception) exceptions.push_back(message);
    });

    static constexpr double secondsBetween = 0.25;
    static inline std::mt19937 chance{std::getenv("SEED") ? std::stoul(std::getenv("SEED")) : 7};   // set SEED for another order

    static bool IsAnyPopupOpen() { return PopupManager::GetInstance().HasOpenPopup(); }
    static std::size_t Below(std::size_t count) { return std::uniform_int_distribution<std::size_t>(0, count - 1)(chance); }
    static bool OneOf(int count) { return Below(count) == 0; }
    template <class T>
    static const T& Choose(const std::vector<T>& all) { return all[Below(all.size())]; }

    static void Press(DebugMenu& menu) {
        // These controls are never pressed, because they fill the memory or quit the game.
        static const std::set<std::string> ending = {"Flood", "Identity", "Load"};
        // The test chooses one of these groups, and then a control in it. All tabs are one group, and so are all rows of a list.
        std::map<std::string, std::vector<Engine::Handle<Engine::Selectable>>> controls;
        for (const auto& control : menu.GetComponentsInChildren<Engine::Selectable>()) {
            const std::string path = control->GetObject().GetPath();
            const bool isTab = path.find("/Tabs/") != path.npos;
            if (control->IsInteractable() && !ending.contains(control->GetName())) {
                controls[isTab ? "Tabs" : path].push_back(control);
            }
        }
        const auto control = Choose(std::next(controls.begin(), Below(controls.size()))->second);
        if (const auto field = control->GetComponent<Engine::InputField>()) {
            field->SetText(Choose<std::string>({"0", "1", "2", "7", "60", "0.25", "-1", "-2147483648", "2147483647",
                                                "99999999999", "1e300", "inf", "nan", "many", "", "31-2", "goldTier100"}));
        } else if (const auto dropdown = control->GetComponent<Engine::Dropdown>()) {
            dropdown->SetValue(static_cast<int>(Below(dropdown->GetOptions().size())));
        } else if (const auto toggle = control->GetComponent<Engine::Toggle>()) {
            toggle->SetOn(!toggle->IsOn());
            BackendTroubles::Get().isUnderMaintenance = false;   // the game can't go on during maintenance
        } else {
            control->GetComponent<Engine::Button>()->clicked();
        }
    }
};

TEST_F(AnyControlTest, GameGoesOnAfterPressingAnythingOnTheMap) {
    Reach({0, 30});
    OpenMap();
    PressAnything(300);
    EnterAnyLevel();
    PlayToEnd();
}

TEST_F(AnyControlTest, GameGoesOnAfterPressingAnythingInALevel) {
    for (int level = 0; level < 5; ++level) {   // the random controls may win or lose the level
        Start(DrawRow("aabbccddeeff"));
        PressAnything(60);
    }
    Start(DrawRow("aabb"));
    PlayToWin();
}

}  // namespace Corvex
