#include "engine/core/Log.h"
#include "engine/platform/Files.h"
#include "engine/platform/Notice.h"
#include "engine/platform/Platform.h"
#include "engine/platform/Window.h"
#include "engine/scene/World.h"
#include "game/device/LocalizationInitializer.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/logging/Logger.h"
#include "game/play/GameController.h"
#include "game/tutorials/FTUEManager.h"
#include "services/Services.h"

// Starts the game. An argument is treated as a link that has opened the game: lantern-harbor https://…
int main(int count, char** arguments) {
    try {
        Corvex::Logger::Start();
        const bool isOnlyInstance = Engine::Files::ClaimDataFolder();
        if (!isOnlyInstance) {
            Corvex::SetTextLanguage(Corvex::LocalizationInitializer::GetCultureOfDevice());
            Engine::ShowNotice("Lantern Harbor", Corvex::Translate("gameIsOpen_text"));
            return 0;
        }
        // Creates the device's id at the first start. Keep this call before everything that saves preferences: if a data folder
        // has preferences but no id, GetDeviceId() assumes that it is from an older version of the game.
        Engine::Platform::GetDeviceId();
        if (count > 1) Engine::Platform::SetLaunchUrl(arguments[1]);
        Services::Install();
        Corvex::FTUEManager::GetInstance()->areTutorialsEnabled = true;   // starts tutorials; off by default, for tools and tests
        Engine::Window window("Lantern Harbor", "icon/harbor");
        window.asksBeforeClosing = &Corvex::Zuzivaz::GameController::AskBeforeClosing;
        Engine::World::Get().LoadScene("LoadingScene");
        window.Run();
        Engine::World::Reset();   // destroys all scene objects before the program ends, so that they can save their state
        return 0;
    } catch (const std::exception& error) {
        fmt::print(stderr, "Lantern Harbor can't start: {}\n", error.what());
        return 1;
    }
}
