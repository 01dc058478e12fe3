#include "game/social/tabs/ChatTab.h"

#include <algorithm>
#include <ranges>

#include "engine/core/Clock.h"
#include "engine/core/Strings.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/ui/ScrollView.h"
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
#include "game/foundation/scene/TransformExtension.h"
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

constexpr float BaseScrollOffsetWithoutPinMessage = 25, BaseScrollOffsetWithPinMessage = 110;   // space above the feed
constexpr float PinnedMessageAnchorWithEdit = 100, PinnedMessageAnchorWithoutEdit = 35;         // space beside the text
constexpr std::int64_t onlineMilliseconds = 5 * 60 * 1000;

ClubSettings& GetClubs() { return GetPlayer().GetSettings().GetClubSettings(); }

// Returns how far below the top of the feed an item is.
float GetDepth(const FetchableItem& item) { return -item.GetTransform().GetAnchoredPosition().y; }

bool IsNew(const Fetchable& record) {
    const auto message = record.As<ClubChatMessage>();
    return message && GetClubs().IsNewMessage(*message);
}

// Asks the server whether other players may see the text. Calls `refuse` if they may not, and `fail` if the check doesn't work at
// the moment. In both cases, the player sees an error message.
void CheckText(const std::string& text, std::function<void()> accept, std::function<void()> refuse, std::function<void()> fail) {
    AskModeration(&ProfanityFilterService::CheckChatMessage, text, [=](Decency decency) {
        if (decency == Decency::Decent) return accept();
        if (decency == Decency::Unknown) return fail();   // AskModeration() has shown an error message
        ShowError(Translate("ErrorCodes/messageFoulmouthed"));
        refuse();
    });
}

// Sends a message to the club's chat. Drops it if the player has left this club, or if other players may not see the text. Calls
// `onSent` if the server has accepted the message, and then always `onEnd`. `hasFailed` means that another try could help, so it is
// false for a dropped message.
void SendToChat(const std::string& clubId, const std::string& text, std::function<void(const ClubChatMessage&)> onSent,
                std::function<void(bool hasFailed)> onEnd) {
    const auto onResult = [=](const ClubChatMessage& sent) {
        onSent(sent);
        onEnd(/*hasFailed=*/false);
    };
    const auto onFailure = [=](const ComposedErrorCode& failure) {
        ClubPage::HandleClubsApiError(failure);
        onEnd(/*hasFailed=*/true);
    };
    const auto send = [=] {
        if (GetClubs().GetClubId() != clubId) return onEnd(/*hasFailed=*/false);
        DataFramework::Get<AWSCognitoLambda>()->PushChatMessage(text, {.onResult = onResult, .onFailure = onFailure});
    };
    CheckText(text, /*accept=*/send, /*refuse=*/[=] { onEnd(/*hasFailed=*/false); }, /*fail=*/[=] { onEnd(/*hasFailed=*/true); });
}

// Pins a message above the club's chat. Calls `onEnd` with true if that has failed, and the player can try again. A text that
// others may not see doesn't count as failed, because another try wouldn't help.
void SendPinnedMessage(const std::string& clubId, const std::string& text, std::function<void(bool hasFailed)> onEnd) {
    const auto onResult = [=] {
        if (GetClubs().GetClubId() == clubId) {
            GetClubs().ChangeClub([&](PrivateClubProfile& club) { club.pinnedMessage = text; });
        }
        onEnd(/*hasFailed=*/false);
    };
    const auto onFailure = [=](const ComposedErrorCode& failure) {
        ClubPage::HandleClubsApiError(failure);
        onEnd(/*hasFailed=*/true);
    };
    const auto send = [=] {
        DataFramework::Get<AWSCognitoLambda>()->UpdateClubPinnedMessage(text, {.onResult = onResult, .onFailure = onFailure});
    };
    CheckText(text, /*accept=*/send, /*refuse=*/[=] { onEnd(/*hasFailed=*/false); }, /*fail=*/[=] { onEnd(/*hasFailed=*/true); });
}

// Returns true if the member has asked for lives again since this request.
bool HasNewerRequest(const PrivateClubProfile& club, const ClubDonationRequest& request) {
    return std::ranges::any_of(club.donationRequests, [&](const ClubDonationRequest& other) {
        return other.cognitoId == request.cognitoId && other.requestId != request.requestId && !other.expired;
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
        if (isShown) RebuildView(/*scrollToEnd=*/true, /*marksNewMessages=*/false);
    });
    heartRequestButton->requested.Add(*this, [this](const ClubDonationRequest& request) {
        AddOwnEntry(request, &PrivateClubProfile::donationRequests, &ClubDonationRequest::requestId);
    });
    ListenToChatField();
    ListenToPinnedField();
}

// Connects the input field for chat messages. The field is only visible while the player types. If a message couldn't be sent, its
// text returns to the field, so that the player can send it again.
void ChatTab::ListenToChatField() {
    chatButton->clicked.Add(*this, [this] {
        chatInputField->GetObject().SetActive(true);
        chatInputField->Select();
    });
    chatInputField->selected.Add(*this, [this] {
        hasSelectedFieldSinceFailure = true;
        ReturnFailedMessage();
    });
    chatInputField->submitted.Add(*this, [this](std::string text) {
        chatInputField->SetText("");
        if (Extension::IsVisible(text)) PushChatMessage(text);
        ReturnFailedMessage();   // the field is empty again, so it can show the next message that couldn't be sent
    });
    chatInputField->deselected.Add(*this, [this] { chatInputField->GetObject().SetActive(false); });
}

// Connects the field with the club's pinned message, which leaders can edit.
void ChatTab::ListenToPinnedField() {
    pinnedMessageInputField->selected.Add(*this, [this] {
        const Unsent failed = std::exchange(GetClubs().failedPinnedMessage, {});
        const bool canTryAgain = !failed.text.empty() && failed.clubId == GetClubs().GetClubId();
        if (canTryAgain) pinnedMessageInputField->SetText(failed.text);
    });
    pinnedMessageInputField->changed.Add(*this, [this](const std::string& text) {
        pinnedMessageInputField->SetText(StringExtensions::RemoveEmojis(text));   // only calls this again if there were emojis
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
    ForgetVisit();
}

// Entries keep their places during a visit, and requests for lives stay visible even if they are complete. This ends both.
void ChatTab::ForgetVisit() {
    order.Clear();
    heartRequestsOfVisit.clear();
}

// Called when the player opens the chat of their club. Shows the messages that the game already has, and asks the server for newer
// ones, which appear as soon as they arrive.
void ChatTab::Show() {
    isShown = true;
    // The field for writing only appears when the player taps a button. But it can still be visible from the last time, if the
    // player was removed from their club while they wrote a message.
    chatInputField->GetObject().SetActive(false);
    RebuildView(/*scrollToEnd=*/true, /*marksNewMessages=*/true);
    GetClubs().RequestUpdate(/*onFailure=*/ClubPage::HandleClubsApiError);
}

// Called when the player leaves the page or chooses another tab. Everything in the feed counts as read then.
void ChatTab::Hide() {
    isShown = false;
    chatInputField->Deselect();
    const auto newest = std::ranges::max_element(feed, {}, &Fetchable::GetTimestamp);
    if (newest != feed.end()) GetClubs().SetLastMessageSeenTimestamp(newest->GetTimestamp());
    PrepareNextVisit();
}

void ChatTab::OnClose() {
    for (const auto& [id, item] : feedItems) item->GetObject().SetActive(false);
    chatInputField->GetObject().SetActive(false);
}

// Arranges the feed while the page is out of view, in the same way as Show() will. The player sees the feed as soon as the page
// slides in, but Show() is only called when the page has arrived. Without this, all entries would jump then.
void ChatTab::PrepareNextVisit() {
    const bool isOtherTabOpen = !GetToggle()->IsOn();
    if (isOtherTabOpen) return;   // the feed is invisible until Show() is called
    ForgetVisit();
    RebuildView(/*scrollToEnd=*/true, /*marksNewMessages=*/true);
}

// Returns the entries that the player sees at the moment, from top to bottom.
std::vector<ChatTab::EntryPlace> ChatTab::GetVisibleEntries() const {
    const Engine::RectTransform& content = chatScrollView->GetItemAnchor();
    const float top = content.GetAnchoredPosition().y, bottom = top + content.GetParent()->GetSize().y;
    std::vector<EntryPlace> visible;
    for (const Fetchable& entry : feed) {
        const auto item = feedItems.find(entry.GetId());
        if (item == feedItems.end()) continue;
        const float depth = GetDepth(*item->second);
        if (depth >= top && depth < bottom) visible.push_back({entry.GetId(), depth});
    }
    return visible;
}

// Call this after the feed has changed. Scrolls without an animation, so that the player still sees the same entries at the same
// place. Otherwise, the whole feed would jump when the server drops the oldest entries.
void ChatTab::KeepInPlace(const std::vector<EntryPlace>& seenEntries) {
    // The last entry that still exists shows how far the feed has moved.
    for (const auto& [id, oldDepth] : seenEntries | std::views::reverse) {
        const auto item = feedItems.find(id);
        if (item == feedItems.end()) continue;
        Engine::RectTransform& content = chatScrollView->GetItemAnchor();
        const float distance = GetDepth(*item->second) - oldDepth;
        Extension::TransformExtension::SetAnchorY(content, content.GetAnchoredPosition().y + distance);
        return;
    }
}

// Scrolls to new entries only if the player was at the end, so that they can read older entries undisturbed. Before the
// player's first visit, only the header is filled, because it is visible while the page slides in.
void ChatTab::OnClubInfoUpdated() {
    if (!isShown) {
        const ClubSettings::Club club = GetClubs().GetClubProfile();
        const bool hasBeenShown = !feedItems.empty();
        if (hasBeenShown) PrepareNextVisit();
        else if (club) ShowHeader(club);
        return;
    }
    const bool wasAtEnd = chatScrollView->IsAtEnd();
    const std::vector<EntryPlace> seenEntries = GetVisibleEntries();
    const bool hasChanged = RebuildView(/*scrollToEnd=*/false, /*marksNewMessages=*/false);
    KeepInPlace(seenEntries);
    if (hasChanged && wasAtEnd) chatScrollView->ScrollToEnd(/*immediately=*/false);
}

// --- The feed

// Shows the club as last received from the server: its name, its pinned message and its feed. During a visit, that is, as long as
// the player sees this tab, entries keep their places, and requests for lives stay visible even if they are complete. Returns true
// if an entry was added or removed.
bool ChatTab::RebuildView(bool scrollToEnd, bool marksNewMessages) {
    if (spinnerGO) spinnerGO->SetActive(false);
    const ClubSettings::Club club = GetClubs().GetClubProfile();
    if (!club) return false;
    const std::string previousClubId = std::exchange(shownClubId, club->clubId);
    if (previousClubId != club->clubId) {
        ForgetVisit();   // IDs are only unique within a club
        if (!previousClubId.empty()) chatInputField->SetText("");   // the text was meant for the previous club
    }
    ShowHeader(club);
    ShowPinnedMessage(*club);
    heartRequestButton->Refresh();

    WeeklyStatsTrace::LogWeeklyStats(*club);
    feed = GatherFeed(club);
    KeepHeartRequests(club);
    const bool hasRemoved = RemoveOldItems();
    order.Sort(feed);
    const bool hasAdded = ShowFeed(marksNewMessages);
    chatScrollView->ResizeContent(/*immediately=*/false);
    if (scrollToEnd) {
        chatScrollView->GetComponent<Engine::ScrollView>()->StopMovement();   // it may still glide after a swipe
        chatScrollView->ScrollToEnd(/*immediately=*/true);
    }
    return hasRemoved || hasAdded;
}

void ChatTab::ShowHeader(const ClubSettings::Club& club) {
    if (myClubItem) myClubItem->SetClubProfile(club, {.hasInfoButton = true});
    if (onlineText) onlineText->SetText(GetOnlineText(*club));
}

// Shows the club's pinned message above the feed. Leaders also see the field if it is empty, because they can edit it.
void ChatTab::ShowPinnedMessage(const PrivateClubProfile& club) {
    const bool canEdit = GetClubs().IsLeader();
    const float margin = canEdit ? PinnedMessageAnchorWithEdit : PinnedMessageAnchorWithoutEdit;   // on both sides of the text
    editPinMessageGO->SetActive(canEdit);
    pinnedMessageInputField->SetInteractable(canEdit);
    if (pinnedMessageTextArea) {
        Extension::RectTransformExtensions::SetLeftAnchor(*pinnedMessageTextArea, margin);
        Extension::RectTransformExtensions::SetRightAnchor(*pinnedMessageTextArea, margin);
    }
    const bool isVisible = canEdit || !Engine::Trim(club.pinnedMessage).empty();
    chatScrollView->baseOffsetY = isVisible ? BaseScrollOffsetWithPinMessage : BaseScrollOffsetWithoutPinMessage;
    pinnedMessageGO->SetActive(isVisible);
    ShowPinnedText();
}

// Shows the club's pinned message. If the player has just changed the message, already shows the new text while the
// server checks it.
void ChatTab::ShowPinnedText() {
    const ClubSettings::Club club = GetClubs().GetClubProfile();
    if (!club || pinnedMessageInputField->IsSelected()) return;
    pinnedMessageInputField->SetText(messageToPin.empty() ? club->pinnedMessage : messageToPin);
}

// Requests for lives that the player has seen since they opened the chat stay visible until they leave it, even if the requests are
// complete or expired by now. Adds these requests to the feed.
void ChatTab::KeepHeartRequests(const ClubSettings::Club& club) {
    std::set<std::string> listedIds;
    for (const Fetchable& entry : feed) listedIds.insert(entry.GetId());
    for (auto& [id, entry] : heartRequestsOfVisit) {
        if (listedIds.contains(id)) continue;
        const auto latest = std::ranges::find(club->donationRequests, id, &ClubDonationRequest::requestId);
        // The request is part of the club, so the pointer keeps the whole club alive.
        if (latest != club->donationRequests.end()) entry = std::shared_ptr<ClubDonationRequest>(club, &*latest);
        const auto request = entry.As<ClubDonationRequest>();
        if (HasNewerRequest(*club, *request)) request->expired = true;   // only a member's latest request can get lives
        feed.push_back(entry);
    }
}

// Removes items whose entries aren't in the feed any more. Returns true if there were any.
bool ChatTab::RemoveOldItems() {
    std::set<std::string> currentIds;
    for (const Fetchable& entry : feed) currentIds.insert(entry.GetId());
    bool hasRemoved = false;
    for (auto next = feedItems.begin(); next != feedItems.end();) {
        const auto current = next++;
        const auto& [id, item] = *current;
        // Let an item that is still moving into the feed finish that. The next call removes it.
        const bool isStillMoving = item->finishedShowAnimation == false;   // empty for items without an animation
        if (currentIds.contains(id) || isStillMoving) continue;
        item->GetObject().Destroy();
        feedItems.erase(current);
        hasRemoved = true;
    }
    return hasRemoved;
}

// Shows all entries of the feed from top to bottom, with a line above the first message that is new to the player. Only creates
// this line at the beginning of a visit. Returns true if an item was added.
bool ChatTab::ShowFeed(bool marksNewMessages) {
    bool hasAdded = false, isLinePlaced = false;
    chatScrollView->ResetCurrentOffset();
    for (const Fetchable& entry : feed) {
        if (!isLinePlaced && IsNew(entry)) {
            isLinePlaced = true;
            PlaceNewMessagesLine(/*mayCreate=*/marksNewMessages);
        }
        const bool isAdded = ShowEntry(entry);
        hasAdded = hasAdded || isAdded;
    }
    if (newMessagesGO && !isLinePlaced) {   // the new messages have been read, hidden or removed
        newMessagesGO->Destroy();
        newMessagesGO = nullptr;
    }
    return hasAdded;
}

// Puts the line that marks the beginning of the new messages below the entries that were already placed. If there is no line yet,
// only creates it if `mayCreate` is true.
void ChatTab::PlaceNewMessagesLine(bool mayCreate) {
    if (!newMessagesGO && mayCreate && newMessagesTemplate) {
        newMessagesGO = Engine::SceneObject::Instantiate(*newMessagesTemplate, &chatScrollView->GetItemAnchor());
        newMessagesGO->SetActive(true);
    }
    if (newMessagesGO) chatScrollView->SetItemPosition(newMessagesGO->GetTransform());
}

// Returns the template for an entry's item, or null if the feed doesn't show entries of this kind.
Engine::Handle<FetchableItem> ChatTab::GetTemplate(const Fetchable& entry) const {
    if (entry.As<ClubDonationRequest>()) return donationRequestTemplate;
    if (entry.As<ClubWeeklyStats>()) return weeklyStatsTemplate;
    if (const auto box = entry.As<ClubGiftBox>()) return box->boxType == GiftBoxType::shellBox ? eocGiftBoxTemplate : nullptr;
    const auto message = entry.As<ClubChatMessage>();   // all other entries are messages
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

// Shows an entry below those that were already placed. Returns true if it had no item before.
bool ChatTab::ShowEntry(const Fetchable& entry) {
    Engine::Handle<FetchableItem> item;
    const auto known = feedItems.find(entry.GetId());
    const bool isNew = known == feedItems.end();
    if (isNew) {
        const auto original = GetTemplate(entry);
        if (!original) return false;
        item = Engine::SceneObject::Instantiate(original, &chatScrollView->GetItemAnchor());
        feedItems.emplace(entry.GetId(), item);
    } else {
        item = known->second;
    }
    // Requests for lives stay visible until the player leaves the chat, even if they are complete: see KeepHeartRequests().
    if (entry.As<ClubDonationRequest>()) heartRequestsOfVisit.insert_or_assign(entry.GetId(), entry);
    item->SetFetchableData(entry);
    item->GetObject().SetActive(true);
    chatScrollView->SetItemPosition(*item);
    return isNew;
}

// Shows a message or request that the player has just sent, without waiting for the next response of the server. Also adds it to
// the club's data on this phone: `list` is the club's list of such records, and `id` is the field with a record's ID.
template <class Record>
void ChatTab::AddOwnEntry(const Record& own, std::vector<Record> PrivateClubProfile::*list, std::string Record::*id) {
    const Fetchable entry(std::make_shared<Record>(own));
    if (feedItems.contains(entry.GetId())) return;   // a response of the server has already added this entry
    const bool isAdded = ShowEntry(entry);
    if (isAdded) {
        const auto& item = feedItems[entry.GetId()];
        item->finishedShowAnimation = false;
        itemsQueue.Enqueue(item->ShowItemAdded());
    }
    GetClubs().ChangeClub([&](PrivateClubProfile& club) {
        std::vector<Record>& records = club.*list;
        // If the player closed the chat before the server responded, this data may be newer than what the chat shows.
        const bool isInClub = std::ranges::find(records, own.*id, id) != records.end();
        if (!isInClub) records.push_back(own);
    });
    chatScrollView->ScrollToEnd(/*immediately=*/false);
}

// --- Writing

// Sends messages one after another, so that they arrive in the right order.
void ChatTab::PushChatMessage(const std::string& message) {
    unsent->push_back({GetClubs().GetClubId(), message});
    const bool isSending = unsent->size() > 1;
    if (!isSending) SendNext(this, unsent);
}

// Sends all messages in the queue, one after another. If one fails, the player gets it back together with those that follow, and
// can send them again in the same order. The order matters if the server has received the failed message nevertheless: it only
// detects the repetition if no other message has arrived in between.
void ChatTab::SendNext(Engine::Handle<ChatTab> tab, const std::shared_ptr<std::deque<Unsent>>& queue) {
    if (queue->empty()) return;
    const Unsent message = queue->front();
    // When the server responds, the player may have changed their club, or started a level, which destroys the tab.
    const auto isSameClub = [=] { return GetClubs().GetClubId() == message.clubId; };
    const auto onSent = [=](const ClubChatMessage& sent) {
        if (tab && isSameClub()) tab->OnSent(sent);
    };
    const auto onEnd = [=](bool hasFailed) {
        if (hasFailed && isSameClub()) return TakeBack(tab, *queue);   // a message for another club is dropped
        queue->pop_front();
        SendNext(tab, queue);
    };
    SendToChat(message.clubId, message.text, onSent, onEnd);
}

// Returns unsent messages to the player. They appear one by one when the player selects the input field again. `tab` is null if it
// was destroyed. Then they appear in the next tab, after the level.
void ChatTab::TakeBack(Engine::Handle<ChatTab> tab, std::deque<Unsent>& messages) {
    std::deque<Unsent>& failedMessages = GetClubs().failedMessages;
    failedMessages.insert(failedMessages.end(), messages.begin(), messages.end());
    messages.clear();
    if (tab) tab->hasSelectedFieldSinceFailure = false;
}

// Puts the next message that couldn't be sent into the input field, so that the player can send it again.
void ChatTab::ReturnFailedMessage() {
    std::deque<Unsent>& failedMessages = GetClubs().failedMessages;
    std::erase_if(failedMessages, [](const Unsent& each) { return each.clubId != GetClubs().GetClubId(); });
    // After a failure, wait until the player selects the field again. They may be writing several messages, and the failed one
    // would surprise them in between.
    const bool canShowMessage = hasSelectedFieldSinceFailure && chatInputField->GetText().empty();
    if (!canShowMessage || failedMessages.empty()) return;
    chatInputField->SetText(failedMessages.front().text);
    failedMessages.pop_front();
}

void ChatTab::OnSent(const ClubChatMessage& message) {
    AddOwnEntry(message, &PrivateClubProfile::chatMessages, &ClubChatMessage::messageId);
    AudioController::GetInstance().PlayAudio(SoundEffectType::ClubsChatMessageSend);
    DataFramework::Get<AnalyticsDataDispatcher>()->FireChatMessageSent(AnalyticsClubData().SetClubId(GetClubs().GetClubId()));
}

// Changes the message that is pinned above the club's chat. The player sees the new text immediately. If the server can't store it,
// they see the old text again, but the new one returns when they select the field.
void ChatTab::PushPinnedMessage(const std::string& message) {
    if (message.empty()) return;
    messageToPin = message;   // ShowPinnedText() shows this until the server has responded
    const std::string clubId = GetClubs().GetClubId();
    SendPinnedMessage(clubId, message, /*onEnd=*/[tab = Engine::Handle(this), clubId, message](bool hasFailed) {
        const Unsent failed = hasFailed ? Unsent{clubId, message} : Unsent{};
        if (tab) return tab->OnPinningEnded(message, failed);
        if (hasFailed) GetClubs().failedPinnedMessage = failed;   // the player finds it in the next tab, after the level
    });
}

// `failed` contains the message if the player can try to pin it again. Otherwise, it is empty.
void ChatTab::OnPinningEnded(const std::string& message, const Unsent& failed) {
    const bool isLatest = messageToPin == message;   // the player may have submitted another text since
    if (!isLatest) return;
    messageToPin.clear();
    GetClubs().failedPinnedMessage = failed;
    ShowPinnedText();
}

}  // namespace Corvex::Zuzivaz
