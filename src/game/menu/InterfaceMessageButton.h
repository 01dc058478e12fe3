#pragma once

#include <string>

#include "engine/text/Text.h"
#include "game/accounts/inbox/InboxHelper.h"
#include "game/backend/signin/ISocialLogin.h"
#include "game/widgets/buttons/Button.h"

namespace Corvex {

// The button that opens the inbox. It shows the number of messages.
class InterfaceMessageButton : public Engine::Component {
public:
    void OnMessageButtonTriggered();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnStart() override { StartRoutine(FetchInNextFrame()); }
    void OnFocus(bool) override { StartRoutine(FetchInNextFrame()); }

private:
    Engine::Routine FetchInNextFrame();
    void OnSceneChanged(const std::string& from, const std::string& to);
    void OnLoginChanged(const LoginChange&);
    void OnRequestsReceived(const InboxHelper::Requests& requests);
    void SetMessageCount(int count);

    Engine::Handle<Engine::SceneObject> amountIcon;
    Engine::Handle<Engine::Text> messageAmount;
    Engine::Handle<UI::Button> button;
    int messageCount = 0;
};

}  // namespace Corvex
