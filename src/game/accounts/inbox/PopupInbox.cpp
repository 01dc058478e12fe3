#include "game/accounts/inbox/PopupInbox.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/core/Enum.h"
#include "engine/graphics/Canvas.h"
#include "engine/scene/Fields.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/SocialRecords.h"
#include "game/audio/AudioController.h"
#include "game/foundation/commands/Commands.h"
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
constexpr int maxRows = 100, rowsPerFrame = 8;   // if there are more requests, they get a row when other rows are removed
constexpr double fadeDuration = 0.2;             // in seconds
constexpr float rowSpeed = 900;                  // in units per second, when rows move up

float GetRowPosition(std::size_t index) { return -BaseOffset - DistanceBetweenItems * static_cast<float>(index); }

// Fades out the row, then destroys it. This runs on the popup manager, so that it also finishes if the popup closes.
void FadeOut(InterfaceMessageItem& row) {
    row.GetTransform().SetAsFirstSibling();
    const auto group = row.GetComponent<Engine::CanvasGroup>();
    group->blocksRaycasts = false;
    Commands::RunOn(Commands::Sequence(Commands::AlphaTo(group, 0, fadeDuration),
                                       Commands::Do([object = Engine::Handle(row.GetObject())] {
                                           if (object) object->Destroy();
                                       })),
                    PopupManager::GetInstance());
}

bool IsAsking(const UnclaimedRequest& request) {
    const auto* heart = dynamic_cast<const FacebookHeartRequest*>(&request);
    return heart && heart->requestType == FacebookHeartRequest::RequestType::Ask;
}

}  // namespace

void PopupInbox::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, itemTemplate, requestsAnchor, inviteButton, emptyHint, spinner);
}

void PopupInbox::OnCreate() {
    PopupBase::OnCreate();
    minScrollHeight = requestsAnchor->GetSize().y;
    inviteButton->clicked.Add(this, &PopupInbox::OnFbButtonPressed);
    InboxHelper::onRequestsReceived.Add(this, &PopupInbox::BuildRequestButtons);
}

void PopupInbox::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<PopupInboxData>(newData);
    decrementBubble = data ? data->decrementBubbleAction : nullptr;
    emptyHint->SetActive(false);
    BuildRequestButtons({});   // removes the rows of the last visit
    BuildRequestButtons(DataFramework::Get<InboxHelper>()->GetRequests());
}

// --- The rows

// Existing rows keep their order, and new rows are added at the end.
void PopupInbox::BuildRequestButtons(const InboxHelper::Requests& requests) {
    waiting.assign(requests.begin(), requests.end());
    std::erase_if(waiting, [](const Request& request) { return !request->IsValid() || !request->IsListed(); });
    std::erase_if(buttons, [this](const auto& button) {
        if (std::erase(waiting, button.first) > 0) return false;
        button.second->GetObject().Destroy();
        return true;
    });
    AddRows();
}

void PopupInbox::OnUpdate() {
    if (!waiting.empty() && buttons.size() < maxRows) AddRows();
    MoveRows();
    // Until the server has responded, it is unknown whether the inbox is empty. Later, the hint stays while the game asks again.
    const bool isUnknown = !emptyHint->IsActiveSelf() && DataFramework::Get<InboxHelper>()->IsFetching();
    spinner->SetActive(buttons.empty() && isUnknown);
    emptyHint->SetActive(buttons.empty() && !isUnknown);
}

// Closes the gap after a row was removed.
void PopupInbox::MoveRows() {
    const float step = rowSpeed * static_cast<float>(Engine::Clock::GetDelta());
    for (std::size_t i = 0; i < buttons.size(); ++i) {
        Engine::Transform& place = buttons[i].second->GetTransform();
        const float y = place.GetAnchoredPosition().y, goal = GetRowPosition(i);
        if (y < goal) place.SetAnchoredPosition({0, std::min(y + step, goal)});
    }
}

void PopupInbox::AddRows() {
    for (int i = 0; i < rowsPerFrame && buttons.size() < maxRows && !waiting.empty(); ++i) {
        const auto request = waiting.front();
        waiting.pop_front();
        AddRow(request);
    }
    FitHeight();
}

void PopupInbox::AddRow(const Request& request) {
    Engine::SceneObject& object = Engine::SceneObject::Instantiate(*itemTemplate, &*requestsAnchor);
    object.GetTransform().SetAnchoredPosition({0, GetRowPosition(buttons.size())});
    buttons.emplace_back(request, object.GetComponent<InterfaceMessageItem>());
    object.SetActive(true);
    const bool bringsNothing = request->type == UnclaimedRequest::Type::ClubMessage || IsAsking(*request);
    request->UpdateView(*this, *buttons.back().second,
                        [this, self = Engine::Handle(this), bringsNothing](const UnclaimedRequest& claimed, const Bundle* goods) {
                            if (!self) return;
                            if (bringsNothing) return DestroyRequestButton(claimed.redeemCode);
                            OnClaimResult(claimed, goods);
                        });
}

void PopupInbox::FitHeight() {
    requestsAnchor->SetHeight(std::max(minScrollHeight, DistanceBetweenItems * buttons.size()));
}

void PopupInbox::DestroyRequestButton(std::string requestID) {
    DataFramework::Get<InboxHelper>()->RemoveRequest(requestID);
    const auto found = std::ranges::find(buttons, requestID, [](auto& each) { return each.first->redeemCode; });
    if (found == buttons.end()) return;
    FadeOut(*found->second);
    buttons.erase(found);
    if (decrementBubble) decrementBubble();
    FitHeight();
}

// --- Claimed gifts

void PopupInbox::OnClaimResult(const UnclaimedRequest& request, const Bundle* goods) {
    AnalyticsGiftingData record;
    record.SetType(Engine::ToName(request.type)).SetGiftId(request.giftId);
    if (goods) record.SetProductId(goods->productId);
    DataFramework::Get<AnalyticsDataDispatcher>()->FireGiftReceived(std::move(record));
    DestroyRequestButton(request.redeemCode);
    if (goods) {
        GiftEffectData effect;
        effect.gift.goods = *goods;
        const bool isHeart = (*goods)[GoodType::Heart] > 0;
        effect.gift.giftType = isHeart ? GiftType::Heart : request.GetGift();
        if (isHeart) AudioController::GetInstance().PlayAudio(SoundEffectType::AcceptHeart);
        PopupManager::GetInstance().ShowPU<GiftEffect>(OpenFlags::None, effect);
    }
    onGiftClaimed(request);
}

void PopupInbox::OnFbButtonPressed() { FriendsInviteSharer::ShareInvite(); }

}  // namespace Corvex::Zuzivaz
