#include "game/content/GameLoadingBehaviour.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/World.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex {

REGISTER_COMPONENT(GameLoadingBehaviour)

Engine::Routine GameLoadingBehaviour::Load() {
    DataFramework::GetInstance()->Init();
    const auto userData = DataFramework::Get<UserDataBehaviour>();
    co_await Engine::Until{[userData] { return userData->IsInitialized(); }};
    userData->SetFinishedStartup(true);
    Engine::World::Get().LoadScene("MenuScene");
}

}  // namespace Corvex
