#pragma once

#include <functional>

#include "engine/scene/Component.h"

namespace Services {

// When partners answer: some time later, and from a thread that isn't the game's.
class PartnerClock : public Engine::Component {
public:
    static void After(double seconds, std::function<void()> act);   // on the main thread
    static void CallFromOutside(const std::function<void()>& call);

private:
    Engine::Routine Wait(double seconds, std::function<void()> act);
};

}  // namespace Services
