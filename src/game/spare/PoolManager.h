#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/scene/SceneObject.h"

namespace Corvex {

// Keeps copies of templates, and reuses them in turn. Copies are identified by the name of their template. If the next copy is
// still active, another one is created. Copies are never destroyed.
class PoolManager : public Engine::Component {
public:
    using SceneObject = Engine::SceneObject;

    static SceneObject& GetNextObject(const SceneObject& original, bool activateObject) {
        return GetNextObject(original.GetName(), activateObject);
    }
    static SceneObject& GetNextObject(const std::string& templateName, bool activateObject);   // throws if the name is unknown
    static SceneObject& SetNextObjectAt(const std::string& templateName, Engine::Vector3 position, Engine::Quaternion rotation);
    static void PreloadObject(const std::string& templateName, int count);
    static void RemoveObject(SceneObject& object);   // puts the object back into the pool
    static Engine::Transform& GetPoolTransform() { return instance->GetTransform(); }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    struct Pool {
        std::vector<Engine::Handle<SceneObject>> copies;
        std::size_t nextIndex = 0;
    };

    static Engine::Handle<PoolManager> instance;   // the PoolManager that was created last

    std::vector<Engine::Handle<SceneObject>> objectsToPreload;
    std::vector<int> objectsToPreloadTimes;   // the number of copies for each of objectsToPreload
    std::map<std::string, Pool> pools;
};

}  // namespace Corvex
