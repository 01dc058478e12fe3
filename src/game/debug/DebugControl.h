#pragma once

#include <string>

#include "engine/scene/Component.h"

namespace Corvex {

// Lets a button or a switch of the menu call an operation by its name, of the nearest object above that has one:
//
//     <object name="Main" extends="DebugButton" text="Main" calls="OnTabClick" argument="0"/>
//
// A switch tells whether it is on now.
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
