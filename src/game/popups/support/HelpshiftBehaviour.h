#pragma once

#include <functional>
#include <string>

#include "engine/core/Json.h"
#include "engine/scene/Component.h"
#include "game/foundation/hub/IStartable.h"

namespace Corvex {

// The way to the support desk: to its answers, to a conversation, and to one by which the player has his account deleted.
class HelpshiftBehaviour : public Engine::Component, public IStartable {
public:
    bool ShowSupport();   // false before the desk is there
    bool ShowChat();

    // The desk asks whether he is sure, and his first reply decides. Each request ends with one of the calls, also if he
    // leaves or asks for something else; after a restart nobody waits for it any more.
    void ShowDeleteAccountConversation(std::function<void()> successCallback, std::function<void()> failCallback);

    Engine::Routine Start() override;
    Engine::Routine LateStart() override;

private:
    void OnNewConversationStarted();
    void OnUserRepliedToConversation(const std::string& message);
    void OnConversationEnded();

    void EndDeletionRequest(bool isConfirmed);
    static void SetAwaitingForDeletionConfirmation(bool isAwaiting);
    static bool GetAwaitingForDeletionConfirmation();
    static Engine::Json GetSupportOptions();
    static Engine::Json GetDeletionOptions();

    bool isAvailable = false;
    bool initializingAccountDeletion = false;   // asked for, but he hasn't written yet
    std::function<void()> deleteAccountSuccessCallback, deleteAccountFailCallback;
};

// A button that opens the answers.
class HelpshiftButton : public Engine::Component {
public:
    void OpenHelpshift();

protected:
    void OnCreate() override;
};

}  // namespace Corvex
