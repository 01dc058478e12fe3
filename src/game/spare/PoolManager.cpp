#include "game/spare/PoolManager.h"

#include <algorithm>
#include <stdexcept>

#include "engine/core/Log.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

REGISTER_COMPONENT(PoolManager)

Engine::Handle<PoolManager> PoolManager::instance;

void PoolManager::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, objectsToPreload, objectsToPreloadTimes); }

// Creates the copies that the template asks for: `objectsToPreloadTimes` has the number of copies of each object.
void PoolManager::OnCreate() {
    instance = this;
    GetObject().KeepAcrossScenes();
    for (std::size_t i = 0; i < std::min(objectsToPreload.size(), objectsToPreloadTimes.size()); ++i) {
        if (!objectsToPreload[i]) continue;
        const std::string& id = objectsToPreload[i]->GetName();
        const int copyCount = objectsToPreloadTimes[i];
        PreloadObject(id, copyCount);
        for (const auto& copy : pools[id].copies) copy->GetTransform().SetParent(&GetTransform(), /*keepWorldPlace=*/false);
    }
}

// Creates `count` hidden copies of the template with this name. GetNextObject() returns them later.
void PoolManager::PreloadObject(const std::string& templateName, int count) {
    Pool& pool = instance->pools[templateName];
    const auto hasThisName = [&](const auto& each) { return each && each->GetName() == templateName; };
    const auto original = std::ranges::find_if(instance->objectsToPreload, hasThisName);
    if (original == instance->objectsToPreload.end()) return Engine::Log::Warning("{}", templateName);   // no such template
    for (; count > 0; --count) {
        SceneObject& copy = SceneObject::Instantiate(**original);
        copy.SetName(templateName);
        copy.SetActive(false);
        copy.KeepAcrossScenes();
        pool.copies.emplace_back(&copy);
    }
}

// Returns the copies in turn. If the next one is still in use, creates another copy, and goes on with the first one after that.
PoolManager::SceneObject& PoolManager::GetNextObject(const std::string& templateName, bool activateObject) {
    Pool& pool = instance->pools[templateName];
    if (pool.copies.empty()) PreloadObject(templateName, 1);
    if (pool.copies.empty()) throw std::out_of_range("the pool has no template " + templateName);
    std::size_t index = pool.nextIndex;
    const bool isStillInUse = pool.copies[index]->IsActive();
    if (isStillInUse) {
        PreloadObject(templateName, 1);
        index = pool.copies.size() - 1;   // the new copy
    }
    const bool isLast = index + 1 == pool.copies.size();
    pool.nextIndex = isLast ? 0 : index + 1;
    SceneObject& copy = *pool.copies[index];
    if (activateObject) copy.SetActive(true);
    return copy;
}

// Shows a copy of a template at a position in the world. If there is no PoolManager yet, creates it first.
PoolManager::SceneObject& PoolManager::SetNextObjectAt(const std::string& templateName, Engine::Vector3 position,
                                                       Engine::Quaternion rotation) {
    if (!instance) SceneObject::Create("PoolManager").AddComponent<PoolManager>();
    SceneObject& copy = GetNextObject(templateName, /*activateObject=*/true);
    copy.GetTransform().SetPosition(position);
    copy.GetTransform().SetRotation(rotation);
    return copy;
}

// Puts a copy back into the pool, and hides it. The copy isn't destroyed, but its components get the message "OnDestroy", so that
// they can clean up as usual.
void PoolManager::RemoveObject(SceneObject& object) {
    Assertions::Assert::IsTrue(instance->pools.contains(object.GetName()), object.GetName() + " is not a PoolManager object!");
    object.SendMessage("OnDestroy");
    object.GetTransform().SetParent(&GetPoolTransform(), /*keepWorldPlace=*/false);
    object.SetActive(false);
}

}  // namespace Corvex
