#include "game/debug/DebugMenu.h"

#include "engine/core/Barrier.h"
#include "engine/core/Log.h"
#include "engine/input/Input.h"
#include "engine/platform/Platform.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/scene/World.h"
#include "game/ads/IAdProvider.h"
#include "game/ads/IBannerAdIntegration.h"
#include "game/board/model/GameModel.h"
#include "game/content/AddressableManager.h"
#include "game/debug/DebugConsole.h"
#include "game/debug/DebugGoods.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/GameController.h"
#include "game/popups/framework/GoogleBackButtonManager.h"
#include "game/widgets/input/DragDetector.h"

namespace Corvex {

using Engine::World;

REGISTER_COMPONENT(DebugMenu)

void DebugMenuTab::Init(DebugMenu& menu) { debugMenu = menu; }

void DebugMenuTab::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, type);
    fields.AddMethod("Refresh", &DebugMenuTab::Refresh);
}

// The debug menu is built from a template, a file that describes its texts and buttons. Lists what the template can use: the
// members that it sets, and the methods that its buttons call.
void DebugMenu::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, menuUI, openButton, console);
    fields.AddMethod("OpenDebugMenu", &DebugMenu::OpenDebugMenu);
    fields.AddMethod("CloseDebugMenu", &DebugMenu::CloseDebugMenu);
    fields.AddMethod("OnTabClick", &DebugMenu::OnTabClick);
    fields.AddMethod("FloodMemory", &DebugMenu::FloodMemory);
    fields.AddMethod("TriggerLowMemoryWarning", &DebugMenu::TriggerLowMemoryWarning);
    fields.AddMethod("ClearCache", &DebugMenu::ClearCache);
    fields.AddMethod("ShowDebugConsole", &DebugMenu::ShowDebugConsole);
    fields.AddMethod("FinishCitySouveniers", &DebugMenu::FinishCitySouvenirs);   // misspelt in the template
    fields.AddMethod("UpdateDebugButtonPosition", &DebugMenu::UpdateDebugButtonPosition);
}

void DebugMenu::OnCreate() {
    if (!Engine::Platform::IsDevelopmentBuild()) return GetObject().Destroy();
    tabs = GetComponentsInChildren<DebugMenuTab>(/*withInactive=*/true);
}

// Shows the debug menu above the game, and hides the banner ad. Guard() only logs exceptions, so that the menu also opens if there
// is an error in one of its tabs.
void DebugMenu::OpenDebugMenu() {
    if (!hasBeenInitialized) {
        hasBeenInitialized = true;
        Engine::Guard([this] {
            for (const auto& tab : tabs) tab->Init(*this);
        }, "while creating the tabs of the debug menu");
    }
    for (const auto& tab : tabs) Engine::Guard([&] { tab->Refresh(); }, tab->GetTypeName());
    openButton->GetObject().SetActive(false);
    DataFramework::Get<GoogleBackButtonManager>()->SetEnabled(false);   // the phone's back button now closes this menu instead
    dragBlock = Zuzivaz::DragDetector::SetActiveBlock(Popup::UiBlocker::Screen);
    if (const auto ads = DataFramework::Find<Ads::IAdProvider>()) ads->GetBanner().Hide();
    menuUI->SetActive(true);
}

// Hides the menu, and returns the back button and the banner ad to the game.
void DebugMenu::CloseDebugMenu() {
    for (const auto& tab : tabs) {
        if (tab->GetObject().IsActive()) tab->Close();
    }
    openButton->GetObject().SetActive(true);
    DataFramework::Get<GoogleBackButtonManager>()->SetEnabled(true);
    dragBlock = nullptr;
    // When a level is over, its ad is gone. If it came back now, it would also cover the map.
    const auto level = World::Get().FindComponent<Zuzivaz::GameController>();
    const bool isRunning = level && level->GetModel() && level->GetModel()->GetGameState() == Zuzivaz::GameState::Ongoing;
    if (isRunning) level->ShowBannerAd();
    menuUI->SetActive(false);
}

// Uses OnLateUpdate(), because GoogleBackButtonManager runs before that. If the menu closed earlier, the same press of the back key
// would also close a popup of the game.
void DebugMenu::OnLateUpdate() {
    if (!menuUI->IsActive() || !Engine::Input::IsBackPressed()) return;
    if (console->GetObject().IsActive()) {
        console->GetObject().SetActive(false);
    } else {
        CloseDebugMenu();
    }
}

void DebugMenu::ToggleDebugMenu() {
    if (menuUI->IsActive()) {
        CloseDebugMenu();
    } else {
        OpenDebugMenu();
    }
}

// Shows the tab that a tester has chosen, and hides the others.
void DebugMenu::SwitchTab(DebugMenuTab::Type tabToActivateType) {
    for (const auto& tab : tabs) {
        const bool wasActive = tab->GetObject().IsActiveSelf();
        const bool isChosen = tab->GetTabType() == tabToActivateType;
        tab->GetObject().SetActive(isChosen);
        if (isChosen) {
            tab->Refresh();
        } else if (wasActive) {
            tab->Close();
        }
    }
}

void DebugMenu::FloodMemory() {
    Engine::Log::Info("Filling memory. Tap again for exponential growth");
    memoryFiller += std::string(memoryFiller);
}

void DebugMenu::TriggerLowMemoryWarning() { World::Get().ReportLowMemory(); }

void DebugMenu::ClearCache() { DataFramework::Get<AddressableManager>()->ClearCache(); }

void DebugMenu::ShowDebugConsole() { console->GetObject().SetActive(true); }

void DebugMenu::FinishCitySouvenirs() {
    Bundle bundle;
    bundle.grantCityCollectables = true;
    GrantFromDebugMenu(bundle);
}

void DebugMenu::UpdateDebugButtonPosition(bool isRight) {
    const Engine::Vector2 corner = {isRight ? 1 : 0, 1};
    openButton->SetAnchors(corner, corner);
    openButton->SetPivot(corner);
}

}  // namespace Corvex
