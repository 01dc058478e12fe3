#include "game/popups/pool/ObjectPool.h"

#include "engine/scene/Fields.h"
#include "engine/scene/Templates.h"
#include "game/foundation/extensions/GenericEnumerableExtensions.h"

namespace Corvex::Zuzivaz {

using Engine::Handle;
using Extension::GenericEnumerableExtensions;

REGISTER_COMPONENT(ObjectPool)

Handle<ObjectPool> ObjectPool::instance;

// Creates the pool on first use. It survives scene changes.
ObjectPool& ObjectPool::GetInstance() {
    if (!instance) {
        Engine::SceneObject& pool = Engine::SceneObject::Instantiate("ObjectPool");
        pool.KeepAcrossScenes();
        instance = pool.GetComponent<ObjectPool>();
    }
    return *instance;
}

void ObjectPool::ObjectPoolData::Describe(Engine::Fields& fields) {
    fields("template", template_);
    LIST_FIELDS(fields, preloadAmount, groupTag);
}

void ObjectPool::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, objectPoolData); }

void ObjectPool::OnStart() {
    if (isPrewarming) return;   // PrewarmPool() has already started and creates all copies
    for (const ObjectPoolData& data : objectPoolData) {
        for (int i = 0; i < data.preloadAmount; ++i) AddObjectToPool(*data.template_);
    }
}

// Creates popups and other objects before the player needs them, so that they appear without a delay later. Runs while the loading
// screen is visible. After each object, co_yield returns the progress for the loading bar, from 0 to 1.
Engine::Generator<float> ObjectPool::PrewarmPool() {
    constexpr float complete = 1;
    if (isPrewarming) {   // an earlier call is still creating the objects
        co_yield complete;
        co_return;
    }
    isPrewarming = true;
    const auto kinds = objectPoolData;   // a copy, because the rest of the game can add to the list while this function waits
    // `preloadAmount` can be 0. The additional object makes sure that there is at least one of each kind.
    const auto getCount = [](const ObjectPoolData& kind) { return kind.preloadAmount + 1; };
    int total = 0, created = 0;
    for (const ObjectPoolData& kind : kinds) total += getCount(kind);
    for (const ObjectPoolData& kind : kinds) {
        for (int i = 0; i < getCount(kind); ++i) {
            AddObjectToPool(*kind.template_);
            ++created;
            co_yield static_cast<float>(created) / static_cast<float>(total);
        }
    }
    isPrewarming = false;
    co_yield complete;
}

// Finds the template for a class. Templates that the pool's own list doesn't contain are added to it.
const ObjectPool::ObjectPoolData& ObjectPool::GetOrAddData(std::string_view type) {
    const auto known = std::ranges::find_if(objectPoolData, [&](const ObjectPoolData& data) {
        return data.template_ && data.template_->GetTypeName() == type;
    });
    if (known != objectPoolData.end()) return *known;

    const Engine::SceneObject* original = Engine::Templates::Find(type);
    const auto poolable = original ? original->GetComponent<PoolableBehaviour>() : nullptr;
    if (!poolable) throw std::runtime_error(fmt::format("there is no template for {}", type));
    return objectPoolData.emplace_back(ObjectPoolData{.template_ = poolable});
}

PoolableBehaviour& ObjectPool::GetPoolObjectTemplate(std::string_view type) { return *GetOrAddData(type).template_; }

Handle<PoolableBehaviour> ObjectPool::GetPoolObjectIfExist(std::string_view type) {
    Copies& copies = GetPoolObjectList(GetPoolObjectTemplate(type));
    return copies.empty() ? nullptr : GenericEnumerableExtensions::TakeFirst(copies);
}

// Takes an unused copy out of the pool. If there is none, creates it.
PoolableBehaviour& ObjectPool::Take(PoolableBehaviour& original, Engine::Transform& parent, bool activate,
                                    Engine::Vector3 scale) {
    Copies& copies = GetPoolObjectList(original);
    if (copies.empty()) AddObjectToPool(original);
    PoolableBehaviour& copy = *GenericEnumerableExtensions::TakeFirst(copies);
    copy.GetTransform().SetParent(&parent);
    copy.GetTransform().SetLocalScale(scale);
    copy.GetObject().SetActive(activate);
    return copy;
}

void ObjectPool::AddObjectToPool(PoolableBehaviour& original) {
    original.GetObject().SetActive(false);   // so that the copy is created inactive
    GetPoolObjectList(original).push_back(
        Engine::SceneObject::Instantiate(Handle<PoolableBehaviour>(original), &GetTransform()));
}

// Hides an object that is no longer needed, and keeps it for the next use.
void ObjectPool::ReturnPoolObject(PoolableBehaviour& poolableObject) {
    poolableObject.GetObject().SetActive(false);
    poolableObject.GetTransform().SetParent(&GetTransform(), /*keepWorldPlace=*/false);
    poolableObject.Restore();   // lets the object reset itself
    Copies& copies = GetPoolObjectList(poolableObject);
    const bool isAlreadyBack = std::ranges::find(copies, &poolableObject) != copies.end();
    if (!isAlreadyBack) copies.push_back(poolableObject);
}

ObjectPool::Copies& ObjectPool::GetPoolObjectList(const PoolableBehaviour& poolableObject) {
    return pooledObjects[poolableObject.GetName()];   // copies have the same name as their template
}

}  // namespace Corvex::Zuzivaz
