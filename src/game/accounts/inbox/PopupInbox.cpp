#include "game/accounts/inbox/PopupInbox.h"

#include <algorithm>
#include <iterator>

#include "engine/core/Clock.h"
#include "engine/core/Enum.h"
#include "engine/graphics/Canvas.h"
#include "engine/scene/Fields.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/SocialRecords.h"
#include "game/audio/AudioController.h"
#include "game/device/NetworkReachabilityChecker.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/friends/FriendsInviteSharer.h"
#include "game/popups/rewards/GiftEffect.h"

namespace Corvex::Zuzivaz {

using AnalyticsDataDispatching::AnalyticsDataDispatcher;
using AnalyticsDataDispatching::AnalyticsGiftingData;
using CommandLibrary::Commands;
using Popup::OpenFlags;
using Popup::PopupManager;

REGISTER_COMPONENT(PopupInbox)

namespace {

constexpr float DistanceBetweenItems = 174, BaseOffset = 15;
constexpr int maxRows = 100;   // if there are more requests, the others get a row when the player opens the inbox again
constexpr double fadeDuration = 0.2;             // in seconds
constexpr float rowSpeed = 900;                  // in units per second, when rows move up

float GetRowPosition(std::size_t index) { return -BaseOffset - DistanceBetweenItems * static_cast<float>(index); }

// Fades out the row, then destroys it. This runs on the popup manager, so that it also finishes if the popup closes.
void FadeOut(InterfaceMessageItem& row) {
    row.GetTransform().SetAsFirstSibling();   // draws it behind the rows that move up
    const auto group = row.GetComponent<Engine::CanvasGroup>();
    group->blocksRaycasts = false;
    Commands::RunOn(Commands::Sequence(Commands::AlphaTo(group, 0, fadeDuration),
                                       Commands::Do([object = Engine::Handle(row.GetObject())] {
                                           if (object) object->Destroy();
                                       })),
                    PopupManager::GetInstance());
}

bool IsFriendAskingForLife(const UnclaimedRequest& request) {
    const auto* heart = dynamic_cast<const FacebookHeartRequest*>(&request);
    return heart && heart->requestType == FacebookHeartRequest::RequestType::Ask;
}

}  // namespace

void PopupInbox::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, itemTemplate, requestsAnchor, inviteButton, emptyHint, emptyText, spinner);
}

void PopupInbox::OnCreate() {
    PopupBase::OnCreate();
    minScrollHeight = requestsAnchor->GetSize().y;   // the list has this height in the template, and later never gets shorter
    inviteButton->clicked.Add(this, &PopupInbox::OnFbButtonPressed);
    InboxHelper::onRequestsReceived.Add(this, &PopupInbox::UpdateRows);
}

// Called each time the player opens the inbox. The popup is the same one as last time, so it still has the rows from then.
void PopupInbox::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<PopupInboxData>(newData);
    reduceNumberOnInboxButton = data ? data->decrementBubbleAction : nullptr;
    emptyHint->SetActive(false);   // ShowHintIfEmpty() shows it again if the inbox is still empty
    UpdateRows({});   // removes the old rows, because the next line would keep them in their old order
    UpdateRows(DataFramework::Get<InboxHelper>()->GetRequests());
}

// --- The rows

// Shows a new list of gifts and messages. Rows that are still in the list keep their order, and new rows are added at the end.
void PopupInbox::UpdateRows(const InboxHelper::Requests& requests) {
    std::vector<Request> newRequests;
    std::ranges::copy_if(requests, std::back_inserter(newRequests),
                         [](const Request& request) { return request->IsValid() && request->IsListed(); });
    std::vector<Row> remainingRows;
    for (const Row& row : rows) {
        const bool isStillListed = std::erase(newRequests, row.request) > 0;
        if (isStillListed) {
            remainingRows.push_back(row);
        } else {
            row.item->GetObject().Destroy();
        }
    }
    rows = std::move(remainingRows);
    for (const Request& request : newRequests) {
        if (rows.size() < maxRows) AddRow(request);
    }
    FitHeight();
}

// Called each frame while the inbox is open.
void PopupInbox::OnUpdate() {
    MoveRowsUp();   // fills the gaps of removed rows
    ShowHintIfEmpty();
}

// If the inbox is empty, the player sees a spinner until the server has answered, and then a hint that there is nothing new. The
// hint stays when the game asks the server again. Without a connection, it says that the server can't be reached.
void PopupInbox::ShowHintIfEmpty() {
    const bool isEmpty = rows.empty();
    const bool isHintVisible = emptyHint->IsActiveSelf();
    const bool isOnline = DataFramework::Get<NetworkReachabilityChecker>()->IsLastReachable();
    const auto inbox = DataFramework::Get<InboxHelper>();
    const bool isAnswerComing = isOnline && inbox->IsFetching();
    const bool isSpinnerNeeded = isEmpty && !isHintVisible && isAnswerComing;
    spinner->SetActive(isSpinnerNeeded);
    emptyHint->SetActive(isEmpty && !isSpinnerNeeded);
    // Until the server has answered, the game can't know whether there is something new.
    const bool hasAnswer = isOnline && !inbox->HasFetchFailed();
    if (!isAnswerComing) emptyText->SetText(Translate(hasAnswer ? "pu_inbox_empty" : "generic_server_unreachable_message"));
}

// Closes the gap after a row was removed.
void PopupInbox::MoveRowsUp() {
    const float step = rowSpeed * static_cast<float>(Engine::Clock::GetDelta());
    for (std::size_t i = 0; i < rows.size(); ++i) {
        Engine::Transform& rowTransform = rows[i].item->GetTransform();
        const float y = rowTransform.GetAnchoredPosition().y;
        const float targetY = GetRowPosition(i);
        if (y < targetY) rowTransform.SetAnchoredPosition({0, std::min(y + step, targetY)});
    }
}

// Adds a row for a gift, a message or a friend's request at the end of the inbox. The row has a button, for example to claim the
// gift. Afterwards, the row disappears.
void PopupInbox::AddRow(const Request& request) {
    Engine::SceneObject& object = Engine::SceneObject::Instantiate(*itemTemplate, &*requestsAnchor);
    object.GetTransform().SetAnchoredPosition({0, GetRowPosition(rows.size())});
    const auto item = object.GetComponent<InterfaceMessageItem>();
    rows.push_back({request, item});
    object.SetActive(true);
    const bool isGift = request->type != UnclaimedRequest::Type::ClubMessage && !IsFriendAskingForLife(*request);
    const auto onClaimed = [this, self = Engine::Handle(this), isGift](const UnclaimedRequest& claimed, const Bundle* goods) {
        if (!self) return;   // the inbox doesn't exist any more
        if (isGift) {
            OnClaimResult(claimed, goods);   // shows the goods, and removes the row
        } else {
            RemoveRequest(claimed.redeemCode);   // only removes the row
        }
    };
    request->UpdateView(*this, *item, onClaimed);
}

void PopupInbox::FitHeight() {
    requestsAnchor->SetHeight(std::max(minScrollHeight, DistanceBetweenItems * rows.size()));
}

// Removes a gift or message from the inbox, and lets its row fade out.
void PopupInbox::RemoveRequest(std::string redeemCode) {
    DataFramework::Get<InboxHelper>()->RemoveRequest(redeemCode);
    const auto row = std::ranges::find(rows, redeemCode, [](const Row& each) { return each.request->redeemCode; });
    if (row == rows.end()) return;
    FadeOut(*row->item);
    rows.erase(row);
    if (reduceNumberOnInboxButton) reduceNumberOnInboxButton();
    FitHeight();
}

// --- Claimed gifts

// Shows the goods that the player has just received from a claimed gift, and removes the gift's row. `goods` is null if the server
// has sent a gift without goods.
void PopupInbox::OnClaimResult(const UnclaimedRequest& request, const Bundle* goods) {
    AnalyticsGiftingData record;
    record.SetType(Engine::ToName(request.type)).SetGiftId(request.giftId);
    if (goods) record.SetProductId(goods->productId);
    DataFramework::Get<AnalyticsDataDispatcher>()->FireGiftReceived(std::move(record));
    RemoveRequest(request.redeemCode);
    if (goods) {
        GiftEffectData effect;
        effect.gift.goods = *goods;
        const bool isHeart = (*goods)[GoodType::Heart] > 0;
        effect.gift.giftType = isHeart ? GiftType::Heart : request.GetGift();
        if (isHeart) AudioController::GetInstance().PlayAudio(SoundEffectType::AcceptHeart);
        PopupManager::GetInstance().ShowPopup<GiftEffect>(OpenFlags::None, effect);
    }
    onGiftClaimed(request);
}

void PopupInbox::OnFbButtonPressed() { FriendsInviteSharer::ShareInvite(); }

}  // namespace Corvex::Zuzivaz
