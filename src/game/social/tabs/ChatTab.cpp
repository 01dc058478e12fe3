#include "game/social/tabs/ChatTab.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/core/Strings.h"
#include "engine/scene/ComponentTypes.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/SocialRecords.h"
#include "game/audio/AudioController.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/ErrorCodes.h"
#include "game/foundation/extensions/StringExtensions.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/extensions/Visible.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/scene/RectExtensions.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/social/ClubPage.h"
#include "game/social/Moderation.h"
#include "game/social/feed/WeeklyStatsTrace.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::Zuzivaz {

using namespace AnalyticsDataDispatching;
using namespace Clubs;
using Extension::StringExtensions;
using Vantor::ProfanityFilterSdk::ProfanityFilterService;

REGISTER_COMPONENT(ChatTab)

namespace {

constexpr float BaseScrollOffsetWithoutPinMessage = 25, BaseScrollOffsetWithPinMessage = 110;
constexpr float PinnedMessageAnchorWithEdit = 100, PinnedMessageAnchorWithoutEdit = 35;
constexpr std::int64_t onlineMilliseconds = 5 * 60 * 1000;

ClubSettings& GetClubs() { return GetPlayer().GetSettings().GetClubSettings(); }

bool IsNew(const Fetchable& record) {
    const auto message = record.As<ClubChatMessage>();
    return message && GetClubs().IsNewMessage(*message);
}

// Calls goOn if other players may see the text, and giveUp otherwise.
void IfDecent(const std::string& text, std::function<void()> goOn, std::function<void(Decency)> giveUp) {
    AskModeration(&ProfanityFilterService::CheckChatMessage, text, [=](Decency decency) {
        if (decency == Decency::Decent) return goOn();
        if (decency == Decency::Indecent) ShowError(Translate("ErrorCodes/messageFoulmouthed"));
        giveUp(decency);
    });
}

}  // namespace

std::string GetOnlineText(const PrivateClubProfile& club) {
    const std::int64_t now = Engine::Clock::GetUnixMilliseconds();
    const auto online = std::ranges::count_if(club.clubMembers, [now](const ClubMemberProfile& member) {
        return member.IsMine() || now - member.lastUpdateAt < onlineMilliseconds;
    });
    return Translate("club_online", online, club.clubMembers.size());
}

void ChatTab::Describe(Engine::Fields& fields) {
    ClubTab::Describe(fields);
    AUTHORED(fields, myClubItem, userChatMessageTemplate, genericChatMessageTemplate, donationRequestTemplate,
             weeklyStatsTemplate, eocEntryChatMessageTemplate, eocEndChatMessageTemplate, eocWinChatMessageTemplate,
             eocGiftBoxTemplate, newMessagesTemplate, chatScrollView, spinnerGO, onlineText, chatInputField,
             pinnedMessageInputField, chatButton, pinnedMessageGO, editPinMessageGO, pinnedMessageTextArea,
             heartRequestButton);
}

void ChatTab::OnCreate() {
    ClubTab::OnCreate();
    GetClubs().clubInfoUpdated.Add(this, &ChatTab::OnClubInfoUpdated);
    GetClubs().GetChatEnabled().changed.Add(*this, [this](Setting<>&) {
        if (isShown) RebuildView(true, false);
    });
    heartRequestButton->requested.Add(*this, [this](const ClubDonationRequest& request) {
        Add(request, &PrivateClubProfile::donationRequests, &ClubDonationRequest::requestId);
    });

    chatButton->clicked.Add(*this, [this] {
        chatInputField->GetObject().SetActive(true);
        chatInputField->Select();
    });
    chatInputField->selected.Add(*this, [this] {
        canRestore = true;
        RestoreMessage();
    });
    chatInputField->submitted.Add(*this, [this](std::string text) {
        chatInputField->SetText("");
        if (Extension::IsVisible(text)) PushChatMessage(text);
        RestoreMessage();
    });
    chatInputField->deselected.Add(*this, [this] { chatInputField->GetObject().SetActive(false); });

    pinnedMessageInputField->selected.Add(*this, [this] {
        const Unsent again = std::exchange(notPinned, {});
        if (!again.text.empty() && again.clubId == GetClubs().GetClubId()) pinnedMessageInputField->SetText(again.text);
    });
    pinnedMessageInputField->changed.Add(*this, [this](const std::string& text) {
        pinnedMessageInputField->SetText(StringExtensions::RemoveEmojis(text));
    });
    pinnedMessageInputField->submitted.Add(*this, [this](const std::string& text) {
        PushPinnedMessage(text);
        pinnedMessageInputField->Deselect();
    });
    pinnedMessageInputField->deselected.Add(this, &ChatTab::ShowPinnedText);   // discards changes that weren't submitted
}

void ChatTab::OnUpdate() {
    if (itemsQueue.Any()) itemsQueue.Update(Engine::Clock::GetDelta());
}

// --- Visits

void ChatTab::OnOpen() {
    if (spinnerGO) spinnerGO->SetActive(true);
    order.Clear();
    persistentItems.clear();
}

void ChatTab::Show() {
    isShown = true;
    chatInputField->GetObject().SetActive(false);   // the player may have been removed from the club while they wrote a message
    RebuildView(true, true);
    GetClubs().GetUpdatedClubInformation(ClubPage::HandleClubsApiError);
}

void ChatTab::Hide() {
    isShown = false;
    chatInputField->Deselect();
    const auto newest = std::ranges::max_element(allFetchables, {}, &Fetchable::GetTimestamp);
    if (newest != allFetchables.end()) GetClubs().SetLastMessageSeenTimestamp(newest->GetTimestamp());
    PrepareNextVisit();
}

void ChatTab::OnClose() {
    for (const auto& [id, item] : fetchableItems) item->GetObject().SetActive(false);
    chatInputField->GetObject().SetActive(false);
}

// Arranges the feed while the page is out of view, in the same way as Show() will. The player sees the feed as soon as the page
// slides in, but Show() is only called when the page has arrived. Without this, all entries would jump then.
void ChatTab::PrepareNextVisit() {
    const bool isOtherTabOpen = !GetToggle()->IsOn();
    if (isOtherTabOpen) return;   // the feed is invisible until Show() is called
    order.Clear();
    persistentItems.clear();
    RebuildView(/*scrollToEnd=*/true, /*isFirstTime=*/true);
}

// Scrolls to new entries only if the player was at the end, so that they can read older entries undisturbed. Before the
// player's first visit, only the header is filled, because it is visible while the page slides in.
void ChatTab::OnClubInfoUpdated() {
    if (!isShown) {
        const ClubSettings::Club club = GetClubs().GetClubProfile();
        const bool hasBeenShown = !fetchableItems.empty();
        if (hasBeenShown) PrepareNextVisit();
        else if (club) ShowHeader(club);
        return;
    }
    const bool wasAtEnd = chatScrollView->IsAtEnd();
    if (RebuildView(false, false) && wasAtEnd) chatScrollView->ScrollToEnd(false);
}

// --- The feed

bool ChatTab::RebuildView(bool scrollToEnd, bool isFirstTime) {
    if (spinnerGO) spinnerGO->SetActive(false);
    const ClubSettings::Club club = GetClubs().GetClubProfile();
    if (!club) return false;
    if (const std::string last = std::exchange(persistentItemsClubId, club->clubId); last != club->clubId) {
        order.Clear();   // IDs are only unique within a club
        persistentItems.clear();
        if (!last.empty()) chatInputField->SetText("");   // the text was meant for the previous club
    }
    ShowHeader(club);
    ShowPinnedMessage(*club);
    heartRequestButton->Refresh();

    WeeklyStatsTrace::TracePosts(*club);
    allFetchables = GatherFeed(club);
    bool hasChanged = RemoveOldItems(allFetchables, club);
    order.Sort(allFetchables);
    hasChanged |= ShowRecords(isFirstTime);
    chatScrollView->ResizeContent(false);
    if (scrollToEnd) chatScrollView->ScrollToEnd(true);
    return hasChanged;
}

void ChatTab::ShowHeader(const ClubSettings::Club& club) {
    if (myClubItem) myClubItem->SetClubProfile(club, true, false, false);
    if (onlineText) onlineText->SetText(GetOnlineText(*club));
}

void ChatTab::ShowPinnedMessage(const PrivateClubProfile& club) {
    const bool canEdit = GetClubs().IsLeader();
    const float inset = canEdit ? PinnedMessageAnchorWithEdit : PinnedMessageAnchorWithoutEdit;
    editPinMessageGO->SetActive(canEdit);
    pinnedMessageInputField->SetInteractable(canEdit);
    if (pinnedMessageTextArea) {
        Extension::RectTransformExtensions::SetLeftAnchor(*pinnedMessageTextArea, inset);
        Extension::RectTransformExtensions::SetRightAnchor(*pinnedMessageTextArea, inset);
    }
    const bool isShown = canEdit || !Engine::Trim(club.pinnedMessage).empty();
    chatScrollView->baseOffsetY = isShown ? BaseScrollOffsetWithPinMessage : BaseScrollOffsetWithoutPinMessage;
    pinnedMessageGO->SetActive(isShown);
    ShowPinnedText();
}

// Shows the club's pinned message. If the player has just changed the message, already shows the new text while the
// server checks it.
void ChatTab::ShowPinnedText() {
    const ClubSettings::Club club = GetClubs().GetClubProfile();
    if (!club || pinnedMessageInputField->IsSelected()) return;
    pinnedMessageInputField->SetText(messageToPin.empty() ? club->pinnedMessage : messageToPin);
}

// Removes items whose records don't exist any more. Requests for hearts stay visible until the end of the visit, even
// if they are complete, so their records are added to `records` again.
bool ChatTab::RemoveOldItems(std::vector<Fetchable>& records, const ClubSettings::Club& club) {
    std::set<std::string> ids;
    for (const Fetchable& record : records) ids.insert(record.GetId());
    const auto hasAskedAgain = [&](const ClubDonationRequest& old) {
        return std::ranges::any_of(club->donationRequests, [&](const ClubDonationRequest& request) {
            return request.cognitoId == old.cognitoId && request.requestId != old.requestId && !request.expired;
        });
    };
    return std::erase_if(fetchableItems, [&](const decltype(fetchableItems)::value_type& each) {
        const auto& [id, item] = each;
        if (ids.contains(id)) return false;
        if (const auto kept = persistentItems.find(id); kept != persistentItems.end()) {
            const auto listed = std::ranges::find(club->donationRequests, id, &ClubDonationRequest::requestId);
            if (listed != club->donationRequests.end()) kept->second = std::shared_ptr<ClubDonationRequest>(club, &*listed);
            const auto request = kept->second.As<ClubDonationRequest>();
            if (hasAskedAgain(*request)) request->expired = true;
            records.push_back(kept->second);
            return false;
        }
        if (item->finishedShowAnimation == false) return false;
        item->GetObject().Destroy();
        return true;
    }) > 0;
}

bool ChatTab::ShowRecords(bool isFirstTime) {
    bool hasChanged = false, isLinePlaced = false;
    chatScrollView->ResetCurrentOffset();
    for (const Fetchable& record : allFetchables) {
        if (!isLinePlaced && IsNew(record)) {
            isLinePlaced = true;
            PlaceNewMessagesLine(isFirstTime);
        }
        hasChanged |= UpdateFetchable(record);
    }
    if (newMessagesGO && !isLinePlaced) {   // the new messages have been hidden or removed
        newMessagesGO->Destroy();
        newMessagesGO = nullptr;
    }
    return hasChanged;
}

void ChatTab::PlaceNewMessagesLine(bool mayCreate) {
    if (!newMessagesGO && mayCreate && newMessagesTemplate) {
        newMessagesGO = Engine::SceneObject::Instantiate(*newMessagesTemplate, &chatScrollView->GetItemAnchor());
        newMessagesGO->SetActive(true);
    }
    if (newMessagesGO) chatScrollView->SetItemPosition(newMessagesGO->GetTransform());
}

Engine::Handle<FetchableItem> ChatTab::GetTemplate(const Fetchable& record) const {
    if (record.As<ClubDonationRequest>()) return donationRequestTemplate;
    if (record.As<ClubWeeklyStats>()) return weeklyStatsTemplate;
    if (const auto box = record.As<ClubGiftBox>()) return box->boxType == GiftBoxType::shellBox ? eocGiftBoxTemplate : nullptr;
    const auto message = record.As<ClubChatMessage>();
    if (message->ownerType == ClubChatMessageOwnerType::user) return userChatMessageTemplate;
    if (message->ownerType != ClubChatMessageOwnerType::system) return nullptr;
    switch (message->type) {
        case ClubSystemChatMessageType::info: return genericChatMessageTemplate;
        case ClubSystemChatMessageType::tournamentEntry: return eocEntryChatMessageTemplate;
        case ClubSystemChatMessageType::tournamentEnd: return eocEndChatMessageTemplate;
        case ClubSystemChatMessageType::tournamentWin: return eocWinChatMessageTemplate;
    }
    return nullptr;
}

bool ChatTab::UpdateFetchable(const Fetchable& record) {
    const auto [place, isNew] = fetchableItems.try_emplace(record.GetId());
    if (isNew) {
        const auto original = GetTemplate(record);
        if (!original) {
            fetchableItems.erase(place);
            return false;
        }
        place->second = Engine::SceneObject::Instantiate(original, &chatScrollView->GetItemAnchor());
        itemsToAnimate.insert(record.GetId());
    }
    if (record.As<ClubDonationRequest>()) persistentItems.insert_or_assign(record.GetId(), record);
    const auto& item = place->second;
    item->SetFetchableData(record);
    item->GetObject().SetActive(true);
    chatScrollView->SetItemPosition(*item);
    return isNew;
}

template <class Record>
void ChatTab::Add(const Record& own, std::vector<Record> PrivateClubProfile::*list, std::string Record::*id) {
    const Fetchable record(std::make_shared<Record>(own));
    if (fetchableItems.contains(record.GetId())) return;   // a refresh of the club has already added this record
    UpdateFetchable(record);
    if (itemsToAnimate.erase(record.GetId()) > 0) {
        const auto& item = fetchableItems[record.GetId()];
        item->finishedShowAnimation = false;
        itemsQueue.Enqueue(item->ShowItemAdded());
    }
    GetClubs().ChangeClub([&](PrivateClubProfile& club) {
        std::vector<Record>& records = club.*list;
        // While the chat was closed, a refresh of the club may have added the record already.
        if (std::ranges::find(records, own.*id, id) == records.end()) records.push_back(own);
    });
    chatScrollView->ScrollToEnd(false);
}

// --- Writing

// Sends messages one after another, so that they arrive in the right order.
void ChatTab::PushChatMessage(const std::string& message) {
    unsent->push_back({GetClubs().GetClubId(), message});
    if (unsent->size() == 1) PushNext(this, unsent);
}

// Only sends a message if the player is still in the club for which it was written.
void ChatTab::PushNext(Engine::Handle<ChatTab> self, const std::shared_ptr<std::deque<Unsent>>& unsent) {
    const std::string message = unsent->front().text;
    const auto isStillThere = [clubId = unsent->front().clubId] { return GetClubs().GetClubId() == clubId; };
    const auto end = [=] {
        unsent->pop_front();
        if (!unsent->empty()) PushNext(self, unsent);
    };
    // Returns this message and all queued messages to the player, who can send them again in the same order. The order matters if
    // the server has already received this message: it only detects the repetition if no other message has arrived in between.
    const auto restore = [=] {
        if (!self || !isStillThere()) return end();
        self->failedMessages.insert(self->failedMessages.end(), unsent->begin(), unsent->end());
        self->canRestore = false;
        unsent->clear();
    };
    const auto send = [=] {
        if (!isStillThere()) return end();
        DataFramework::Get<AWSCognitoLambda>()->PushChatMessage(
            message, {.onResult =
                          [=](const ClubChatMessage& sent) {
                              if (self && isStillThere()) self->OnSent(sent);
                              end();
                          },
                      .onFailure =
                          [=](const ComposedErrorCode& failure) {
                              ClubPage::HandleClubsApiError(failure);
                              restore();
                          }});
    };
    IfDecent(message, send, [=](Decency decency) { decency == Decency::Unknown ? restore() : end(); });
}

// Restores the next failed message to the input field, unless the player has begun a new one.
void ChatTab::RestoreMessage() {
    std::erase_if(failedMessages, [](const Unsent& each) { return each.clubId != GetClubs().GetClubId(); });
    if (!canRestore || failedMessages.empty() || !chatInputField->GetText().empty()) return;
    chatInputField->SetText(failedMessages.front().text);
    failedMessages.pop_front();
}

void ChatTab::OnSent(const ClubChatMessage& message) {
    Add(message, &PrivateClubProfile::chatMessages, &ClubChatMessage::messageId);
    AudioController::GetInstance().PlayAudio(SoundEffectType::ClubsChatMessageSend);
    DataFramework::Get<AnalyticsDataDispatcher>()->FireChatMessageSent(AnalyticsClubData().SetClubId(GetClubs().GetClubId()));
}

void ChatTab::PushPinnedMessage(const std::string& message) {
    if (message.empty()) return;
    messageToPin = message;
    const auto end = [self = Engine::Handle(this), message](const Unsent& notPinned = {}) {
        if (!self || self->messageToPin != message) return;
        self->messageToPin.clear();
        self->notPinned = notPinned;
        self->ShowPinnedText();
    };
    const std::string clubId = GetClubs().GetClubId();
    const auto onResult = [=] {
        if (GetClubs().GetClubId() == clubId) {
            GetClubs().ChangeClub([&](PrivateClubProfile& club) { club.pinnedMessage = message; });
        }
        end();
    };
    const auto onFailure = [=](const ComposedErrorCode& failure) {
        ClubPage::HandleClubsApiError(failure);
        end({clubId, message});
    };
    const auto pin = [=] {
        DataFramework::Get<AWSCognitoLambda>()->UpdateClubPinnedMessage(message, {.onResult = onResult, .onFailure = onFailure});
    };
    IfDecent(message, pin, [=](Decency decency) { end(decency == Decency::Unknown ? Unsent{clubId, message} : Unsent()); });
}

}  // namespace Corvex::Zuzivaz
