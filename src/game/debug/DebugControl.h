#pragma once

#include <string>

#include "engine/scene/Component.h"

namespace Corvex {

// Calls a method when a tester uses a button or a toggle of the debug menu. `calls` is the method's name. The parent objects
// are searched for this method, the nearest first:
//
//     <object name="Main" extends="DebugButton" text="Main" calls="OnTabClick" argument="0"/>
//
// The parameter is `argument` for buttons. For toggles, it is the new state.
class DebugControl : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    void Call(const std::string& value) const;

    std::string calls, argument;
};

}  // namespace Corvex
