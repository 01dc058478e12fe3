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

// It may be given a link, as a phone would open it: lantern-harbor https://…
int main(int count, char** arguments) {
    try {
        Corvex::Logger::Start();
        if (!Engine::Files::ClaimDataFolder()) {
            Corvex::SetTextLanguage(Corvex::LocalizationInitializer::GetCultureOfDevice());
            Engine::ShowNotice("Lantern Harbor", Corvex::Translate("gameIsOpen_text"));
            return 0;
        }
        Engine::Platform::GetDeviceId();   // a new folder is a new phone, before anything else is written there
        if (count > 1) Engine::Platform::SetLaunchUrl(arguments[1]);
        Services::Install();
        Corvex::FTUEManager::GetInstance()->isTeaching = true;
        Engine::Window window("Lantern Harbor", "icon/harbor");
        window.asksBeforeClosing = &Corvex::Zuzivaz::GameController::AskBeforeClosing;
        Engine::World::Get().LoadScene("LoadingScene");
        window.Run();
        Engine::World::Reset();   // everything says goodbye while it can still write what it has
        return 0;
    } catch (const std::exception& error) {
        fmt::print(stderr, "Lantern Harbor can't start: {}\n", error.what());
        return 1;
    }
}
