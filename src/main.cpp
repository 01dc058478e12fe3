#include "engine/core/Log.h"
#include "engine/platform/Window.h"
#include "engine/scene/World.h"
#include "game/tutorials/FTUEManager.h"
#include "services/Services.h"

int main() {
    try {
        Services::Install();
        Corvex::FTUEManager::GetInstance()->isTeaching = true;
        Engine::Window window("Lantern Harbor", "title/icon");
        Engine::World::Get().LoadScene("LoadingScene");
        window.Run();
        Engine::World::Reset();   // everything says goodbye while it can still write what it has
        return 0;
    } catch (const std::exception& error) {
        fmt::print(stderr, "Lantern Harbor can't start: {}\n", error.what());
        return 1;
    }
}
