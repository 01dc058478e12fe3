#include "services/partners/PartnerClock.h"

#include <thread>

#include "engine/scene/ComponentTypes.h"

namespace Services {

REGISTER_COMPONENT(PartnerClock)

// Calls `act` later, even if the game's time stands still. The calls wait in a scene object, which is created on first use.
void PartnerClock::CallLater(double seconds, std::function<void()> act) {
    static Engine::Handle<PartnerClock> clock;
    if (!clock) {
        Engine::SceneObject& object = Engine::SceneObject::Create("PartnerClock");
        object.KeepAcrossScenes();
        clock = object.AddComponent<PartnerClock>();
    }
    clock->StartRoutine(clock->Wait(seconds, std::move(act)));
}

Engine::Routine PartnerClock::Wait(double seconds, std::function<void()> act) {
    co_await Engine::RealSeconds{seconds};
    act();
}

void PartnerClock::CallOnOtherThreadAndWait(const std::function<void()>& call) {
    if (call) std::thread(call).join();
}

}  // namespace Services
