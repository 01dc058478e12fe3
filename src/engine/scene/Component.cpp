#include "engine/scene/Component.h"

#include "engine/core/Barrier.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/scene/World.h"

namespace Engine {

Transform& Component::GetTransform() const { return object->GetTransform(); }
const std::string& Component::GetName() const { return object->GetName(); }
std::string_view Component::GetTypeName() const { return ComponentTypes::GetName(typeid(*this)); }

void Component::SetEnabled(bool enabled) {
    if (isEnabled == enabled) return;
    isEnabled = enabled;
    RefreshRunning();
}

// Starts a coroutine, which can wait for several frames. It is stopped when the object is deactivated or destroyed, so it can't
// start if the object isn't active.
RunningRoutine Component::StartRoutine(Routine routine) {
    if (IsDestroyed() || !object || !object->IsActive()) {
        if (!World::Get().IsQuitting()) Log::Warning("{} can't start a routine while its object is inactive", GetTypeName());
        return {};
    }
    return World::Get().routines.Start(*this, std::move(routine));
}

void Component::StopAllRoutines() { World::Get().routines.StopAllOf(*this); }

void Component::Describe(Fields&) {}
void Component::OnUpdate() { hasUpdate = false; }
void Component::OnLateUpdate() { hasLateUpdate = false; }

void Component::Create() {
    if (isCreated) return;
    isCreated = true;
    GuardStart(*this, [this] { OnCreate(); });
}

// A component is a part of an object that does something. It only works while it is enabled, and while its object is active. Called
// when one of these may have changed. Lets the component start or stop working.
void Component::RefreshRunning() {
    const bool mustRun = isCreated && isEnabled && object->IsActive() && !IsDestroyed();
    if (mustRun == isRunning) return;
    isRunning = mustRun;
    ++World::Get().treeRevision;   // other code notices from this number that different objects may be visible now
    if (mustRun) {
        World::Get().List(*this);   // so that the world calls OnStart() and OnUpdate()
        Guard([this] { OnEnable(); }, GetTypeName());   // Guard() logs exceptions
    } else {
        Guard([this] { OnDisable(); }, GetTypeName());
    }
}

// A component is a part of an object that does something. This ends it forever. But the memory stays valid as long as other code
// uses it.
void Component::Destroy() {
    if (IsDestroyed()) return;
    if (isRunning) {
        isRunning = false;
        ++World::Get().treeRevision;   // other code notices from this number that different objects may be visible now
        Guard([this] { OnDisable(); }, GetTypeName());   // Guard() logs exceptions
    }
    StopAllRoutines();
    if (isCreated) Guard([this] { OnDestroy(); }, GetTypeName());
    StopAllRoutines();   // again, because OnDestroy() may have started some
    MarkDestroyed();     // from now on, all handles to the component are null
}

}  // namespace Engine
