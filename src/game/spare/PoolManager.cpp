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

void PoolManager::Describe(Engine::Fields& fields) { AUTHORED(fields, objectsToPreload, objectsToPreloadTimes); }

void PoolManager::OnCreate() {
    instance = this;
    GetObject().KeepAcrossScenes();
    for (std::size_t i = 0; i < std::min(objectsToPreload.size(), objectsToPreloadTimes.size()); ++i) {
        if (!objectsToPreload[i]) continue;
        const std::string& id = objectsToPreload[i]->GetName();
        PreloadObject(id, objectsToPreloadTimes[i]);
        for (const auto& copy : pools[id].copies) copy->GetTransform().SetParent(&GetTransform(), false);
    }
}

void PoolManager::PreloadObject(const std::string& uniqueId, int count) {
    Pool& pool = instance->pools[uniqueId];
    const auto original =
        std::ranges::find_if(instance->objectsToPreload, [&](const auto& each) { return each && each->GetName() == uniqueId; });
    if (original == instance->objectsToPreload.end()) return Engine::Log::Warning("{}", uniqueId);
    for (; count > 0; --count) {
        SceneObject& copy = SceneObject::Instantiate(**original);
        copy.SetName(uniqueId);
        copy.SetActive(false);
        copy.KeepAcrossScenes();
        pool.copies.emplace_back(&copy);
    }
}

PoolManager::SceneObject& PoolManager::GetNextObject(const std::string& uniqueId, bool activateObject) {
    Pool& pool = instance->pools[uniqueId];
    if (pool.copies.empty()) PreloadObject(uniqueId, 1);
    if (pool.copies.empty()) throw std::out_of_range("the pool has no template " + uniqueId);
    std::size_t index = pool.next++;
    if (pool.copies[index]->IsActive()) {
        PreloadObject(uniqueId, 1);
        index = pool.copies.size() - 1;
        pool.next = pool.copies.size();
    }
    if (pool.next >= pool.copies.size()) pool.next = 0;
    SceneObject& copy = *pool.copies[index];
    if (activateObject) copy.SetActive(true);
    return copy;
}

PoolManager::SceneObject& PoolManager::SetNextObjectAt(const std::string& uniqueId, Engine::Vector3 position,
                                                       Engine::Quaternion rotation) {
    if (!instance) SceneObject::Create("PoolManager").AddComponent<PoolManager>();
    SceneObject& copy = GetNextObject(uniqueId, true);
    copy.GetTransform().SetPosition(position);
    copy.GetTransform().SetRotation(rotation);
    return copy;
}

void PoolManager::RemoveObject(SceneObject& object) {
    Assertions::Assert::IsTrue(instance->pools.contains(object.GetName()), object.GetName() + " is not a PoolManager object!");
    object.SendMessage("OnDestroy");
    object.GetTransform().SetParent(&GetPoolTransform(), false);
    object.SetActive(false);
}

}  // namespace Corvex
