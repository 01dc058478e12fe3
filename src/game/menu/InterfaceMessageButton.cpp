#include "game/menu/InterfaceMessageButton.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/accounts/inbox/PopupInbox.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/logins/FBHandler.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex {

REGISTER_COMPONENT(InterfaceMessageButton)

void InterfaceMessageButton::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, amountIcon, messageAmount, button); }

// This button opens the player's inbox, and shows the number of messages in it. The game asks the server for messages when the
// player comes back to the menu, and when they log in to Facebook, because some messages come from their friends there.
void InterfaceMessageButton::OnCreate() {
    button->clicked.Add(this, &InterfaceMessageButton::OnMessageButtonTriggered);
    DataFramework::Get<ScreenObserver>()->activeSceneChanged.Add(this, &InterfaceMessageButton::OnSceneChanged);
    DataFramework::Get<FBHandler>()->loggedInChanged.Add(this, &InterfaceMessageButton::OnLoginChanged);
    InboxHelper::onRequestsReceived.Add(this, &InterfaceMessageButton::OnRequestsReceived);
    SetMessageCount(0);
}

Engine::Routine InterfaceMessageButton::FetchInNextFrame() {
    co_await Engine::NextFrame{};
    DataFramework::Get<InboxHelper>()->FetchNewRequests();
}

void InterfaceMessageButton::OnSceneChanged(const std::string&, const std::string& to) {
    if (to == "MenuScene") DataFramework::Get<InboxHelper>()->FetchNewRequests();
}

void InterfaceMessageButton::OnLoginChanged(const LoginChange&) { DataFramework::Get<InboxHelper>()->FetchNewRequests(); }

// This button opens the player's inbox. Called when the server has sent the messages in it, which the code calls requests. Shows
// their number on the button. One kind isn't counted: the result of the Lantern Festival's tournament opens a popup by itself.
void InterfaceMessageButton::OnRequestsReceived(const InboxHelper::Requests& requests) {
    const auto isShownInInbox = [](const auto& request) { return request->IsValid() && request->IsListed(); };
    SetMessageCount(static_cast<int>(std::ranges::count_if(requests, isShownInInbox)));

    const bool isPlayerInMenu = GetObject().IsActive();
    if (!isPlayerInMenu) return;   // the result of the tournament waits until they are back
    const InboxHelper::Requests unhandled = requests;   // a copy, because handled requests are removed from `requests`
    for (const auto& request : unhandled) {
        const auto* tournament = dynamic_cast<const TournamentRequest*>(request.get());
        if (tournament) tournament->HandleEOCTournamentRequest();   // ignores other tournaments
    }
}

void InterfaceMessageButton::SetMessageCount(int count) {
    messageCount = count;
    amountIcon->SetActive(count > 0);
    messageAmount->SetText(std::to_string(count));
}

// Opens the inbox, which also shows messages that arrive later.
void InterfaceMessageButton::OnMessageButtonTriggered() {
    DataFramework::Get<InboxHelper>()->FetchNewRequests();
    Zuzivaz::PopupInboxData data;
    data.decrementBubbleAction = [self = Engine::Handle(this)] {   // called for each message that disappears from the inbox
        if (self) self->SetMessageCount(self->messageCount - 1);
    };
    Popup::PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupInbox>(Popup::OpenFlags::ClearStack, data);
}

}  // namespace Corvex
