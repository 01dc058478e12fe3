#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Generator.h"
#include "engine/scene/ComponentTypes.h"
#include "game/popups/pool/PoolableBehaviour.h"

namespace Corvex::Zuzivaz {

// Keeps copies of objects that are shown often, mainly popups, so that the player needn't wait until they are created. Objects are
// found by the name of their class, which is also the name of their template. The template "ObjectPool" lists the objects that are
// created in advance.
class ObjectPool : public Engine::Component {
public:
    static ObjectPool& GetInstance();   // creates the pool on first use; it survives scene changes

    // Returns an unused copy, or creates a new copy if there is none.
    template <class T>
    T& GetPoolObject(T& original, Engine::Transform& parent, bool activate, Engine::Vector3 localScale = {1, 1, 1}) {
        return dynamic_cast<T&>(Take(original, parent, activate, localScale));
    }
    template <class T>
    T& GetPoolObject(Engine::Transform& parent, bool activate) {
        return GetPoolObject(dynamic_cast<T&>(GetPoolObjectTemplate(GetName<T>())), parent, activate);
    }
    template <class T>
    Engine::Handle<T> GetPoolObjectIfExist() {
        return dynamic_cast<T*>(GetPoolObjectIfExist(GetName<T>()).Get());
    }
    // Returns an unused, inactive copy, or null if there is none.
    Engine::Handle<PoolableBehaviour> GetPoolObjectIfExist(std::string_view type);

    PoolableBehaviour& GetPoolObjectTemplate(std::string_view type);   // throws if there is no such template
    PoolableEventGroupTags TagFor(std::string_view type) { return GetOrAddData(type).groupTag; }

    void ReturnPoolObject(PoolableBehaviour& poolableObject);

    // Creates one copy in each step. Yields the progress from 0 to 1.
    Engine::Generator<float> PrewarmPool();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnStart() override;

private:
    struct ObjectPoolData {
        Engine::Handle<PoolableBehaviour> template_;
        int preloadAmount = 0;
        PoolableEventGroupTags groupTag = PoolableEventGroupTags::ObjectPool;

        void Describe(Engine::Fields& fields);
    };
    using Copies = std::vector<Engine::Handle<PoolableBehaviour>>;

    template <class T>
    static std::string_view GetName() { return Engine::ComponentTypes::GetName(typeid(T)); }

    const ObjectPoolData& GetOrAddData(std::string_view type);
    PoolableBehaviour& Take(PoolableBehaviour& original, Engine::Transform& parent, bool activate,
                            Engine::Vector3 scale);
    void AddObjectToPool(PoolableBehaviour& original);
    Copies& GetPoolObjectList(const PoolableBehaviour& poolableObject);

    static Engine::Handle<ObjectPool> instance;

    std::vector<ObjectPoolData> objectPoolData;
    bool isPrewarming = false;
    std::map<std::string, Copies, std::less<>> pooledObjects;   // unused copies by the name of their template
};

}  // namespace Corvex::Zuzivaz
