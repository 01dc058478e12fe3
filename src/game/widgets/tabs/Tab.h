#pragma once

#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::UI {

// One of the panels of a page, of which a toggle each shows one at a time. T names the kinds that the page has.
template <class T>
class Tab : public Engine::Component {
public:
    virtual T GetType() const = 0;
    const Engine::Handle<Engine::Toggle>& GetToggle() const { return toggle; }

    virtual void Show() {}      // it was chosen, or its page has come into view
    virtual void OnOpen() {}    // a new visit to the page begins
    virtual void OnClose() {}
    virtual void Hide() {}

    void Describe(Engine::Fields& fields) override { AUTHORED(fields, toggle); }

protected:
    void OnCreate() override { Assertions::Assert::IsNotNull(toggle, "toggle"); }

private:
    Engine::Handle<Engine::Toggle> toggle;
};

}  // namespace Corvex::UI
