#pragma once

#include <string>

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/backend/signin/ISocialLogin.h"

namespace Corvex {

// Shows the game's version and the player's IDs, which the support team needs. On the title screen, everything is in one line.
class VersionInfo : public Engine::Component {
public:
    void CopyIdsToClipboard();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnStart() override;

private:
    void Show();
    void OnLoginChanged(const LoginChange&) { Show(); }

    Engine::Handle<Engine::Text> versionText, idText, fbIdText;   // the title screen only has versionText
    Engine::Handle<Engine::Button> copyButton;
    bool titleVersion = false;
};

}  // namespace Corvex
