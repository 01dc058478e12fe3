#include "game/social/tabs/ChatTab.h"

#include <algorithm>
#include <set>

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

constexpr float BaseScrollOffsetWithoutPinMessage = 25, BaseScrollOffsetWithPinMessage = 110;   // space above the feed
constexpr float PinnedMessageAnchorWithEdit = 100, PinnedMessageAnchorWithoutEdit = 35;         // space beside the text
constexpr std::int64_t onlineMilliseconds = 5 * 60 * 1000;

ClubSettings& GetClubs() { return GetPlayer().GetSettings().GetClubSettings(); }

bool IsNew(const Fetchable& record) {
    const auto message = record.As<ClubChatMessage>();
    return message && GetClubs().IsNewMessage(*message);
}

// Called before the player's text is sent to their club. Asks the server whether other players may see it, and calls `send` if they
// may. If they may not, or if the check has failed, the player sees an error message, and the text isn't sent.
void CheckText(const std::string& text, std::function<void()> send, std::function<void()> onNotSent) {
    AskModeration(&ProfanityFilterService::CheckChatMessage, text, [=](Decency decency) {
        if (decency == Decency::Decent) return send();
        // If the check has failed, AskModeration() has already shown an error message.
        if (decency == Decency::Indecent) ShowError(Translate("ErrorCodes/messageFoulmouthed"));
        onNotSent();
    });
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
    LIST_FIELDS(fields, myClubItem, userChatMessageTemplate, genericChatMessageTemplate, donationRequestTemplate,
                weeklyStatsTemplate, eocEntryChatMessageTemplate, eocEndChatMessageTemplate, eocWinChatMessageTemplate,
                eocGiftBoxTemplate, newMessagesTemplate, chatScrollView, spinnerGO, onlineText, chatInputField,
                pinnedMessageInputField, chatButton, pinnedMessageGO, editPinMessageGO, pinnedMessageTextArea, heartRequestButton);
}

void ChatTab::OnCreate() {
    ClubTab::OnCreate();
    GetClubs().clubInfoUpdated.Add(this, &ChatTab::OnClubInfoUpdated);
    GetClubs().GetChatEnabled().changed.Add(*this, [this](Setting<>&) {
        if (isShown) RebuildView(/*scrollToEnd=*/true, /*marksNewMessages=*/false);
    });
    heartRequestButton->requested.Add(*this, [this](const ClubDonationRequest& request) {
        AddOwnEntry(request.requestId, [&](PrivateClubProfile& club) { club.donationRequests.push_back(request); });
    });
    ListenToChatField();
    ListenToPinnedField();
}

// Prepares the field in which the player writes messages to their club. A button opens the field, and it disappears when the player
// taps something else.
void ChatTab::ListenToChatField() {
    chatButton->clicked.Add(*this, [this] {
        chatInputField->GetObject().SetActive(true);
        chatInputField->Select();
    });
    chatInputField->submitted.Add(*this, [this](std::string text) {
        chatInputField->SetText("");
        if (Extension::IsVisible(text)) PushChatMessage(text);
    });
    chatInputField->deselected.Add(*this, [this] { chatInputField->GetObject().SetActive(false); });
}

// A club can have a message that is pinned above its chat. Prepares the field that shows it, and in which leaders can change it.
void ChatTab::ListenToPinnedField() {
    pinnedMessageInputField->changed.Add(*this, [this](const std::string& text) {
        // If the text has emojis, this changes it, which calls the listener again. The second time, SetText() changes nothing.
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
    StopKeepingEntries();
}

// While the player reads the chat, entries keep their places, and requests for lives stay visible even if they are complete. This
// ends both, so that the next RebuildView() sorts the chat again.
void ChatTab::StopKeepingEntries() {
    order.Clear();
    heartRequestsOfVisit.clear();
}

// Called when the player opens the chat of their club. Shows the messages that the game already has, and asks the server for newer
// ones, which appear as soon as they arrive.
void ChatTab::Show() {
    isShown = true;
    RebuildView(/*scrollToEnd=*/true, /*marksNewMessages=*/true);
    GetClubs().RequestUpdate(/*onFailure=*/ClubPage::HandleClubsApiError);
}

// Called when the player leaves the page or chooses another tab. Everything in the feed counts as read then.
void ChatTab::Hide() {
    isShown = false;
    chatInputField->Deselect();
    const auto newest = std::ranges::max_element(feed, {}, &Fetchable::GetTimestamp);
    if (newest != feed.end()) GetClubs().SetLastMessageSeenTimestamp(newest->GetTimestamp());
    RebuildForReturn();
}

void ChatTab::OnClose() {
    for (const auto& [id, item] : feedItems) item->GetObject().SetActive(false);
    chatInputField->GetObject().SetActive(false);
}

// Called while the player is on another page. Already arranges the chat as they should find it when they return. Show() does the
// same, but it is only called when the page has stopped moving. The player already sees the chat while the page slides in, and
// without this, all entries would jump at the end.
void ChatTab::RebuildForReturn() {
    const bool isOtherTabOpen = !GetToggle()->IsOn();
    if (isOtherTabOpen) return;   // when the player leaves the page, it selects the chat, and calls Hide() again
    StopKeepingEntries();         // entries only keep their places while the player reads the chat
    RebuildView(/*scrollToEnd=*/true, /*marksNewMessages=*/true);
}

// Called when the data about the player's club has changed, for example because somebody has sent a message to the chat.
void ChatTab::OnClubInfoUpdated() {
    const ClubSettings::Club club = GetClubs().GetClubProfile();
    const bool hasBeenShown = !feedItems.empty();
    if (isShown) {
        const bool wasAtEnd = chatScrollView->IsAtEnd();   // otherwise the player is reading older messages
        RebuildView(/*scrollToEnd=*/false, /*marksNewMessages=*/false);
        if (wasAtEnd) chatScrollView->ScrollToEnd(/*immediately=*/false);
    } else if (hasBeenShown) {
        RebuildForReturn();
    } else if (club) {
        ShowHeader(club);   // Show() adds the messages when the player opens the chat for the first time
    }
}

// --- The feed

// Shows what the game knows about the player's club: its name, its pinned message, and its feed, which is a list of messages,
// requests for lives and gifts. If `marksNewMessages` is true, a line separates the messages that the player hasn't read yet.
void ChatTab::RebuildView(bool scrollToEnd, bool marksNewMessages) {
    if (spinnerGO) spinnerGO->SetActive(false);   // the spinner is visible from the moment when the player opens the page
    const ClubSettings::Club club = GetClubs().GetClubProfile();
    if (!club) return;
    const std::string previousClubId = std::exchange(shownClubId, club->clubId);
    if (previousClubId != club->clubId) StopKeepingEntries();   // IDs of entries are only unique within a club
    ShowHeader(club);
    ShowPinnedMessage(*club);
    heartRequestButton->Refresh();
    WeeklyStatsTrace::LogWeeklyStats(*club);

    feed = GatherFeed(club);
    KeepHeartRequests(club);   // adds requests for lives that are complete, but mustn't disappear while the player reads the chat
    RemoveOldItems();
    order.Sort(feed);
    ShowFeed(marksNewMessages);
    chatScrollView->ResizeContent(/*keepRowsInPlace=*/false);
    if (scrollToEnd) chatScrollView->ScrollToEnd(/*immediately=*/true);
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

void ChatTab::ShowPinnedText() {
    const ClubSettings::Club club = GetClubs().GetClubProfile();
    const bool isBeingEdited = pinnedMessageInputField->IsSelected();
    if (club && !isBeingEdited) pinnedMessageInputField->SetText(club->pinnedMessage);
}

// Members of a club can ask for lives in its chat. When such a request is complete or expired, it disappears from `feed`, the list
// of the entries that the chat shows. But requests that the player has seen stay visible until they leave the chat. This adds them
// again.
void ChatTab::KeepHeartRequests(const ClubSettings::Club& club) {
    std::set<std::string> shownIds;
    for (const Fetchable& entry : feed) shownIds.insert(entry.GetId());
    for (auto& [id, entry] : heartRequestsOfVisit) {
        if (shownIds.contains(id)) continue;
        // If the club still lists the request, its data there is newer, for example the number of members who have helped.
        const auto latest = std::ranges::find(club->donationRequests, id, &ClubDonationRequest::requestId);
        // `latest` is a part of the club, so the new pointer keeps the whole club alive.
        if (latest != club->donationRequests.end()) entry = std::shared_ptr<ClubDonationRequest>(club, &*latest);
        const auto request = entry.As<ClubDonationRequest>();
        if (HasNewerRequest(*club, *request)) request->expired = true;
        feed.push_back(entry);
    }
}

// The chat has an item on the screen for each entry, for example for each message. This removes the items whose entries the club
// doesn't have any more.
void ChatTab::RemoveOldItems() {
    std::set<std::string> currentIds;
    for (const Fetchable& entry : feed) currentIds.insert(entry.GetId());
    std::vector<std::string> oldIds;
    for (const auto& [id, item] : feedItems) {
        // The player's own new messages appear with an animation. It must end first, so the next call removes such an item.
        const bool isStillAppearing = item->finishedShowAnimation == false;   // the field is empty for items without an animation
        if (!currentIds.contains(id) && !isStillAppearing) oldIds.push_back(id);
    }
    for (const std::string& id : oldIds) {
        feedItems.at(id)->GetObject().Destroy();
        feedItems.erase(id);
    }
}

// Shows all entries of the club's chat, from top to bottom. A line separates the messages that the player hasn't read yet. It
// appears when they open the chat (then `marksNewMessages` is true), but not for messages that arrive while they are reading.
void ChatTab::ShowFeed(bool marksNewMessages) {
    bool hasNewMessages = false;
    chatScrollView->ResetCurrentOffset();   // the first entry goes to the top, and each other one below the previous one
    for (const Fetchable& entry : feed) {
        const bool isFirstNewMessage = !hasNewMessages && IsNew(entry);
        if (isFirstNewMessage) {
            hasNewMessages = true;
            PlaceNewMessagesLine(/*mayCreate=*/marksNewMessages);   // if the line already exists, this moves it here
        }
        ShowEntry(entry);
    }
    if (newMessagesGO && !hasNewMessages) {   // the line isn't needed any more
        newMessagesGO->Destroy();
        newMessagesGO = nullptr;
    }
}

// Puts the line that marks the beginning of the new messages below the entries that were already placed. If there is no line yet,
// only creates it if `mayCreate` is true. While the player reads the chat, it is false: they see new messages arrive.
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
    if (const auto box = entry.As<ClubGiftBox>()) {
        const bool isFromCruiseShop = box->boxType == GiftBoxType::shellBox;   // this shop sells gift boxes for shells
        return isFromCruiseShop ? eocGiftBoxTemplate : nullptr;                // there are no other gift boxes yet
    }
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

// Shows an entry below those that were already placed.
void ChatTab::ShowEntry(const Fetchable& entry) {
    const auto original = GetTemplate(entry);
    if (!original) return;
    Engine::Handle<FetchableItem>& item = feedItems[entry.GetId()];
    if (!item) item = Engine::SceneObject::Instantiate(original, &chatScrollView->GetItemAnchor());
    // Requests for lives stay visible until the player leaves the chat, even if they are complete: see KeepHeartRequests().
    if (entry.As<ClubDonationRequest>()) heartRequestsOfVisit.insert_or_assign(entry.GetId(), entry);
    item->SetFetchableData(entry);
    item->GetObject().SetActive(true);
    chatScrollView->SetItemPosition(*item);
}

// Called when the server has accepted a message or a request for lives that the player has just sent to their club. `addToClub`
// adds it to the game's copy of the club's data, which the chat shows.
void ChatTab::AddOwnEntry(const std::string& id, const std::function<void(PrivateClubProfile& club)>& addToClub) {
    if (feedItems.contains(id)) return;   // the club's data was updated in the meantime, and already contains the entry
    GetClubs().ChangeClub(addToClub);
    const auto item = feedItems.find(id);
    if (item == feedItems.end()) return;   // the player has another tab open, or doesn't want to see messages
    item->second->finishedShowAnimation = false;
    item->second->GetTransform().SetLocalScale({0, 0, 1});   // invisible until its animation begins
    itemsQueue.Enqueue(item->second->ShowItemAdded());   // if the player has sent several messages, they appear one after another
    chatScrollView->ScrollToEnd(/*immediately=*/false);
}

// --- Writing

// Sends a message to the player's club. If it can't be sent, the player gets the text back, unless they are already writing the
// next one. If they start a level before the server has answered, the chat is destroyed, but the message is sent nevertheless.
void ChatTab::PushChatMessage(const std::string& text) {
    const auto returnText = [tab = Engine::Handle(this), text] {
        if (tab && tab->chatInputField->GetText().empty()) tab->chatInputField->SetText(text);
    };
    const auto onResult = [tab = Engine::Handle(this)](const ClubChatMessage& sent) {
        DataFramework::Get<AnalyticsDataDispatcher>()->FireChatMessageSent(AnalyticsClubData().SetClubId(GetClubs().GetClubId()));
        if (!tab) return;
        tab->AddOwnEntry(sent.messageId, [&](PrivateClubProfile& club) { club.chatMessages.push_back(sent); });
        AudioController::GetInstance().PlayAudio(SoundEffectType::ClubsChatMessageSend);
    };
    const auto onFailure = [returnText](const ComposedErrorCode& failure) {
        ClubPage::HandleClubsApiError(failure);
        returnText();
    };
    const auto send = [text, onResult, onFailure] {
        DataFramework::Get<AWSCognitoLambda>()->PushChatMessage(text, {.onResult = onResult, .onFailure = onFailure});
    };
    CheckText(text, send, /*onNotSent=*/returnText);
}

// Called when a leader has changed the message that is pinned above the club's chat. They see the new text at once. If the server
// doesn't accept it, they see the old text again.
void ChatTab::PushPinnedMessage(const std::string& message) {
    const ClubSettings::Club club = GetClubs().GetClubProfile();
    if (!club || message.empty()) return;   // leaders can replace the message, but not remove it
    const auto show = [](const std::string& text) {
        GetClubs().ChangeClub([&](PrivateClubProfile& changed) { changed.pinnedMessage = text; });
    };
    const auto showOldMessage = [show, oldMessage = club->pinnedMessage] { show(oldMessage); };
    const auto onFailure = [showOldMessage](const ComposedErrorCode& failure) {
        showOldMessage();
        ClubPage::HandleClubsApiError(failure);
    };
    const auto send = [message, onFailure] {
        DataFramework::Get<AWSCognitoLambda>()->UpdateClubPinnedMessage(message, {.onFailure = onFailure});
    };
    show(message);
    CheckText(message, send, /*onNotSent=*/showOldMessage);
}

}  // namespace Corvex::Zuzivaz
