#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/scene/SceneObject.h"

namespace Corvex {

// Keeps copies of templates ready, by their names, and hands them out in turn. Where the one whose turn it is is still shown,
// another is made; none is ever destroyed.
class PoolManager : public Engine::Component {
public:
    using SceneObject = Engine::SceneObject;

    static SceneObject& GetNextObject(const SceneObject& original, bool activateObject) {
        return GetNextObject(original.GetName(), activateObject);
    }
    static SceneObject& GetNextObject(const std::string& uniqueId, bool activateObject);   // an error if it has no template
    static SceneObject& SetNextObjectAt(const std::string& uniqueId, Engine::Vector3 position, Engine::Quaternion rotation);
    static void PreloadObject(const std::string& uniqueId, int count);
    static void RemoveObject(SceneObject& object);                                         // gives it back
    static Engine::Transform& GetPoolTransform() { return instance->GetTransform(); }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    struct Pool {
        std::vector<Engine::Handle<SceneObject>> copies;
        std::size_t next = 0;
    };

    static Engine::Handle<PoolManager> instance;   // the last one that was made

    std::vector<Engine::Handle<SceneObject>> objectsToPreload;
    std::vector<int> objectsToPreloadTimes;
    std::map<std::string, Pool> pools;
};

}  // namespace Corvex
