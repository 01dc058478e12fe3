#pragma once

#include <string>
#include <utility>
#include <vector>

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/accounts/inbox/InboxHelper.h"
#include "game/accounts/inbox/InterfaceMessageItem.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

struct PopupInboxData : PopupDataBase {
    std::function<void()> decrementBubbleAction;   // called for each row that is removed
};

// Shows the inbox. Call InboxHelper::FetchNewRequests() before you open this popup. New requests then appear below the old ones.
class PopupInbox : public PopupBase {
public:
    static inline Engine::Event<const UnclaimedRequest&> onGiftClaimed;

    void RemoveRequest(std::string redeemCode);   // also removes the request from the inbox
    void OnFbButtonPressed();

    float GetBgAlpha() const override { return 0.6f; }
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    using Request = std::shared_ptr<UnclaimedRequest>;
    struct Row {
        Request request;
        Engine::Handle<InterfaceMessageItem> item;
    };

    void UpdateRows(const InboxHelper::Requests& requests);
    void AddRow(const Request& request);
    void OnClaimResult(const UnclaimedRequest& request, const Bundle* goods);
    void MoveRowsUp();
    void ShowHintIfEmpty();
    void FitHeight();

    Engine::Handle<Engine::SceneObject> itemTemplate;
    Engine::Handle<Engine::Transform> requestsAnchor;
    Engine::Handle<Engine::Button> inviteButton;
    Engine::Handle<Engine::SceneObject> emptyHint, spinner;
    Engine::Handle<Engine::Text> emptyText;

    float minScrollHeight = 0;
    std::function<void()> reduceNumberOnInboxButton;
    std::vector<Row> rows;
};

}  // namespace Corvex::Zuzivaz
