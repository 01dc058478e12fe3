#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Generator.h"
#include "engine/scene/ComponentTypes.h"
#include "game/popups/pool/PoolableBehaviour.h"

namespace Corvex::Zuzivaz {

// Keeps copies of what is shown again and again, above all popups, so that none is made while the player waits. A type
// is found by its name, which is also that of its template; the pool's own template lists those that are made ahead.
class ObjectPool : public Engine::Component {
public:
    static ObjectPool& GetInstance();   // made on first use, and kept across scenes

    // A copy, made if none is idle.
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
    Engine::Handle<PoolableBehaviour> GetPoolObjectIfExist(std::string_view type);   // where it was put away, inactive

    PoolableBehaviour& GetPoolObjectTemplate(std::string_view type);   // an error if there is none
    PoolableEventGroupTags TagFor(std::string_view type) { return GetData(type).groupTag; }

    void ReturnPoolObject(PoolableBehaviour& poolableObject);

    // Makes one copy with each step, and tells how much is done, from 0 to 1.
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

    const ObjectPoolData& GetData(std::string_view type);
    PoolableBehaviour& Take(PoolableBehaviour& original, Engine::Transform& parent, bool activate,
                            Engine::Vector3 scale);
    void AddObjectToPool(PoolableBehaviour& original);
    Copies& GetPoolObjectList(const PoolableBehaviour& poolableObject);

    static Engine::Handle<ObjectPool> instance;

    std::vector<ObjectPoolData> objectPoolData;
    bool isPrewarming = false;
    std::map<std::string, Copies, std::less<>> pooledObjects;   // the idle ones, by the name of their template
};

}  // namespace Corvex::Zuzivaz
