#pragma once

#include <functional>
#include <string>

#include "engine/core/Json.h"
#include "engine/scene/Component.h"
#include "game/foundation/hub/IStartable.h"

namespace Corvex {

// Opens the support desk with its FAQs, a conversation, or a conversation about the deletion of the player's account.
class HelpshiftBehaviour : public Engine::Component, public IStartable {
public:
    bool ShowSupport();   // returns false if the support desk isn't available
    bool ShowChat();

    // Opens a conversation in which the support desk asks the player to confirm that their account should be deleted.
    // Calls successCallback if the player's first reply is "1", and failCallback for any other reply. Also calls
    // failCallback if the conversation ends without a reply, or if the player opens the support desk for something
    // else. If the game is closed before the reply, neither callback is called.
    void ShowDeleteAccountConversation(std::function<void()> successCallback, std::function<void()> failCallback);

    Engine::Routine Start() override;
    Engine::Routine LateStart() override;

private:
    void OnNewConversationStarted();
    void OnUserRepliedToConversation(const std::string& message);
    void OnConversationEnded();

    void CancelDeletionRequest() { EndDeletionRequest(/*isConfirmed=*/false); }
    void EndDeletionRequest(bool isConfirmed);
    static void SetAwaitingForDeletionConfirmation(bool isAwaiting);
    static bool GetAwaitingForDeletionConfirmation();
    static Engine::Json GetSupportOptions();
    static Engine::Json GetDeletionOptions();

    bool isAvailable = false;
    bool isWaitingForDeletionRequest = false;   // true while the game waits for the player's first message
    std::function<void()> deleteAccountSuccessCallback, deleteAccountFailCallback;
};

// A button that opens the FAQs. Unused.
class HelpshiftButton : public Engine::Component {
public:
    void OpenHelpshift();

protected:
    void OnCreate() override;
};

}  // namespace Corvex
