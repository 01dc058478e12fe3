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

// Called when the component, its object or a parent may have been activated or deactivated. Calls OnEnable() or OnDisable() if that
// makes a difference.
void Component::RefreshRunning() {
    const bool mustRun = isCreated && isEnabled && object->IsActive() && !IsDestroyed();
    if (mustRun == isRunning) return;
    isRunning = mustRun;
    ++World::Get().treeRevision;   // tells DisplayList to list the visible graphics again
    if (mustRun) {
        World::Get().List(*this);   // for OnStart() and OnUpdate()
        Guard([this] { OnEnable(); }, GetTypeName());
    } else {
        Guard([this] { OnDisable(); }, GetTypeName());
    }
}

// Ends everything that the component does. Its memory stays valid as long as other code uses it.
void Component::Destroy() {
    if (IsDestroyed()) return;
    if (isRunning) {
        isRunning = false;
        ++World::Get().treeRevision;   // tells DisplayList to list the visible graphics again
        Guard([this] { OnDisable(); }, GetTypeName());
    }
    StopAllRoutines();
    if (isCreated) Guard([this] { OnDestroy(); }, GetTypeName());
    StopAllRoutines();   // stops routines that OnDestroy() has started
    MarkDestroyed();
}

}  // namespace Engine
