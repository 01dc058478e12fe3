#pragma once

#include <algorithm>
#include <vector>

#include "game/widgets/tabs/Tab.h"

namespace Corvex::UI {

// The tabs of a page, one of which is visible. `U` is the base class of the tabs.
template <class T, class U = Tab<T>>
class TabsGroup : public Engine::Component {
public:
    // Called when the player opens or closes the page.
    virtual void OnOpen() {
        for (const auto& tab : tabs) tab->OnOpen();
        ShowDefaultTab();
    }
    virtual void OnClose() {
        ShowDefaultTab();
        for (const auto& tab : tabs) tab->OnClose();
    }

    // Called when the page becomes visible or hidden. Hide() already selects the default tab, because the player sees it as soon as
    // the page slides in again.
    virtual void Show() {
        if (currentTab) currentTab->Show();
    }
    virtual void Hide() {
        isHiding = true;
        ShowDefaultTab();
        isHiding = false;
    }

    virtual void ShowDefaultTab() = 0;

    void Describe(Engine::Fields& fields) override { LIST_FIELDS(fields, tabs, toggleGroup); }

protected:
    void OnStart() override {
        for (const auto& tab : tabs) {
            tab->GetToggle()->changed.Add(*this, [this, tab](bool isOn) { OnToggleChanged(isOn, *tab); });
        }
    }

    // Opens the first tab of this type, as if the player had tapped its toggle. OnToggleChanged() then shows the tab.
    void Choose(T type) {
        const auto found = std::ranges::find(tabs, type, [](const auto& tab) { return tab->GetType(); });
        Assertions::Assert::IsTrue(found != tabs.end(), "tab");
        if (found == tabs.end()) return;
        const Engine::Handle<Engine::Toggle> toggle = (*found)->GetToggle();
        if (toggle->IsOn()) {
            toggle->changed(true);   // shows the tab again; SetOn() would do nothing
        } else {
            toggle->SetOn(true);     // also switches off the toggles of the other tabs
        }
    }

    std::vector<Engine::Handle<U>> tabs;
    Engine::Handle<Engine::ToggleGroup> toggleGroup;
    Engine::Handle<U> currentTab;

private:
    // Shows the tab that the player has selected. The tab that was selected before is hidden by its own toggle.
    void OnToggleChanged(bool isOn, U& tab) {
        const bool isVisible = isOn && !isHiding;
        if (isVisible) {
            tab.Show();
        } else {
            tab.Hide();
        }
        tab.GetObject().SetActive(isOn);
        if (isOn) currentTab = tab;
    }

    bool isHiding = false;   // true while Hide() selects the default tab, which isn't visible yet
};

}  // namespace Corvex::UI
