#include "game/play/ZuzivazSceneManager.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/scene/World.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/logging/Assert.h"
#include "game/play/GameController.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandEnumerator;
using Engine::World;

REGISTER_COMPONENT(ZuzivazSceneManager)

namespace {

constexpr const char* sceneName = "ZuzivazScene";

}  // namespace

Engine::Handle<ZuzivazSceneManager> ZuzivazSceneManager::instance;

void ZuzivazSceneManager::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, gameController); }

void ZuzivazSceneManager::OnCreate() {
    instance = this;
    ASSERT_PRESENT(gameController);
}

bool ZuzivazSceneManager::IsNull() { return !instance || !instance->gameController; }

ZuzivazSceneManager& ZuzivazSceneManager::GetInstance() {
    if (instance) return *instance;
    throw Engine::MissingReferenceError(
        "ZuzivazSceneManager is null. Load the ZuzivazScene before trying to access the ZuzivazSceneManager.");
}

// Loads the scene in which levels are played, unless it is already there. The menu's scene stays loaded.
CommandEnumerator ZuzivazSceneManager::Load() {
    if (!World::Get().FindScene(sceneName)) {
        const auto loading = World::Get().LoadScene(sceneName, /*additive=*/true);
        while (!loading->IsDone()) co_yield nullptr;
    }
    co_yield nullptr;   // one more frame, in which all objects of a new scene get their first OnUpdate()
}

// "Zuzivaz" is the code's name for the levels. Unloads the scene in which they are played, and waits until it is gone.
CommandEnumerator ZuzivazSceneManager::Unload() {
    if (!World::Get().FindScene(sceneName)) co_return;
    instance = nullptr;   // from now on, GetInstance() throws
    const auto unloading = World::Get().UnloadScene(sceneName);
    while (!unloading->IsDone()) co_yield nullptr;
}

}  // namespace Corvex::Zuzivaz
