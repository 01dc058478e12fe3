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

void InterfaceMessageButton::Describe(Engine::Fields& fields) { AUTHORED(fields, amountIcon, messageAmount, button); }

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

// Shows how many messages are in the inbox. The result of the Lantern Festival's tournament isn't among them: it opens a popup.
void InterfaceMessageButton::OnRequestsReceived(const InboxHelper::Requests& requests) {
    SetMessageCount(static_cast<int>(std::ranges::count_if(
        requests, [](const auto& request) { return request->IsValid() && request->IsListed(); })));
    if (!GetObject().IsActive()) return;   // while this button is hidden, the result waits in the inbox
    for (const auto& request : InboxHelper::Requests(requests)) {   // a copy, because handled requests are removed from the list
        if (const auto* result = dynamic_cast<const TournamentRequest*>(request.get())) result->HandleEOCTournamentRequest();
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
    data.decrementBubbleAction = [self = Engine::Handle(this)] {
        if (self) self->SetMessageCount(self->messageCount - 1);
    };
    Popup::PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupInbox>(Popup::OpenFlags::ClearStack, data);
}

}  // namespace Corvex
