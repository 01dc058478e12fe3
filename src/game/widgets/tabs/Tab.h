#pragma once

#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::UI {

// A tab of a page, with the toggle that selects it. `T` is the enumeration of the page's tabs.
template <class T>
class Tab : public Engine::Component {
public:
    virtual T GetType() const = 0;
    const Engine::Handle<Engine::Toggle>& GetToggle() const { return toggle; }

    virtual void Show() {}      // the tab was selected, or its page has become visible
    virtual void OnOpen() {}    // the player has opened the page
    virtual void OnClose() {}
    virtual void Hide() {}

    void Describe(Engine::Fields& fields) override { LIST_FIELDS(fields, toggle); }

protected:
    void OnCreate() override { Assertions::Assert::IsNotNull(toggle, "toggle"); }

private:
    Engine::Handle<Engine::Toggle> toggle;
};

}  // namespace Corvex::UI
