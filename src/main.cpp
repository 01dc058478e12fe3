#include <SDL_messagebox.h>

#include "engine/core/Log.h"
#include "engine/platform/Files.h"
#include "engine/platform/Platform.h"
#include "engine/platform/Window.h"
#include "engine/scene/World.h"
#include "game/device/LocalizationInitializer.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/logging/Logger.h"
#include "game/play/GameController.h"
#include "game/tutorials/FTUEManager.h"
#include "services/Services.h"

namespace {

// Tells the player that the game is already open. Two copies at the same time would overwrite each other's files.
void ExplainSecondStart() {
    const std::string culture = Corvex::LocalizationInitializer::GetCultureOfDevice();
    const bool isLatin = std::string_view("ja ko ru zh").find(culture.substr(0, 2)) == std::string_view::npos;
    Corvex::SetTextLanguage(isLatin ? culture : "en");   // the system's message box may lack the letters of other languages
    const std::string text = Corvex::Translate("gameIsOpen_text");
    fmt::print(stderr, "{}\n", text);   // in case there is no display
    SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_INFORMATION, "Lantern Harbor", text.c_str(), /*window=*/nullptr);
}

// Opens the game's window, and returns when the player has closed it.
void RunGame() {
    Services::Install();
    Corvex::FTUEManager::GetInstance()->areTutorialsEnabled = true;   // they are off by default, for tools and tests
    Engine::Window window("Lantern Harbor", "icon/harbor");
    window.asksBeforeClosing = &Corvex::Zuzivaz::GameController::AskBeforeClosing;   // warns the player if a level is running
    Engine::World::Get().LoadScene("LoadingScene");
    window.Run();
    Engine::World::Reset();   // destroys all scene objects before the program ends, so that they can save their state
}

}  // namespace

// Starts the game. If a link has opened it, for example to claim a gift, the link is the first argument.
int main(int count, char** arguments) {
    try {
        Corvex::Logger::Start();
        const bool isAlreadyOpen = !Engine::Files::ClaimDataFolder();
        if (isAlreadyOpen) {
            ExplainSecondStart();
            return 0;
        }
        if (count > 1) Engine::Platform::SetLaunchUrl(arguments[1]);
        RunGame();
        return 0;
    } catch (const std::exception& error) {
        fmt::print(stderr, "Lantern Harbor can't start: {}\n", error.what());
        return 1;
    }
}
