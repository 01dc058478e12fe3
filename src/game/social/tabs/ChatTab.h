#pragma once

#include <deque>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "engine/ui/InputField.h"
#include "game/social/feed/FetchableItem.h"
#include "game/social/rows/ClubItems.h"
#include "game/social/tabs/ClubTabs.h"
#include "game/social/tabs/FeedOrder.h"
#include "game/social/tabs/HeartRequestButton.h"
#include "game/state/events/ClubSettings.h"
#include "game/widgets/scroll/ItemList.h"

namespace Corvex::Zuzivaz {

// The club's feed with messages, requests, gifts and results. It is rebuilt after each response of the server. Items
// are reused if a record with the same ID still exists, and keep their positions, so that the player can read on
// undisturbed. New items are added at the end.
class ChatTab : public ClubTab {
public:
    ClubTabType GetType() const override { return ClubTabType::Chat; }
    void Show() override;
    void OnOpen() override;
    void OnClose() override;
    void Hide() override;

    bool RebuildView(bool scrollToEnd, bool marksNewMessages);   // returns true if an item was added or removed
    void PushChatMessage(const std::string& message);
    void PushPinnedMessage(const std::string& message);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    struct Unsent {
        std::string clubId, text;
    };
    struct EntryPlace {
        std::string id;
        float depth = 0;   // distance from the top of the feed
    };

    void ListenToChatField();
    void ListenToPinnedField();

    void StopKeepingEntries();
    void RebuildForReturn();
    std::vector<EntryPlace> GetVisibleEntries() const;
    void KeepInPlace(const std::vector<EntryPlace>& seenEntries);
    void OnClubInfoUpdated();
    void UpdateWhileHidden();

    void ForgetPreviousClub(const std::string& newClubId);
    void ShowHeader(const ClubSettings::Club& club);
    void ShowPinnedMessage(const Clubs::PrivateClubProfile& club);
    void ShowPinnedText();
    void KeepHeartRequests(const ClubSettings::Club& club);
    bool RemoveOldItems();
    bool ShowFeed(bool marksNewMessages);
    void PlaceNewMessagesLine(bool mayCreate);
    Engine::Handle<FetchableItem> GetTemplate(const Fetchable& entry) const;
    bool ShowEntry(const Fetchable& entry);
    template <class Record>
    void AddOwnEntry(const Record& own, std::vector<Record> Clubs::PrivateClubProfile::*list, std::string Record::*id);

    static void SendNext(Engine::Handle<ChatTab> tab, const std::shared_ptr<std::deque<Unsent>>& queue);
    void OnSent(const Clubs::ClubChatMessage& message);

    Engine::Handle<ClubInfoItem> myClubItem;
    Engine::Handle<FetchableItem> userChatMessageTemplate, genericChatMessageTemplate, donationRequestTemplate, weeklyStatsTemplate,
        eocEntryChatMessageTemplate, eocEndChatMessageTemplate, eocWinChatMessageTemplate, eocGiftBoxTemplate;
    Engine::Handle<Engine::SceneObject> newMessagesTemplate, newMessagesGO;
    Engine::Handle<UI::ScrollView> chatScrollView;
    Engine::Handle<Engine::SceneObject> spinnerGO;
    Engine::Handle<Engine::Text> onlineText;

    Engine::Handle<Engine::InputField> chatInputField, pinnedMessageInputField;
    Engine::Handle<Engine::Button> chatButton;
    Engine::Handle<Engine::SceneObject> pinnedMessageGO, editPinMessageGO;
    Engine::Handle<Engine::RectTransform> pinnedMessageTextArea;
    Engine::Handle<HeartRequestButton> heartRequestButton;
    // Messages that are waiting to be sent. Shared, so that they are still sent if this tab is destroyed.
    const std::shared_ptr<std::deque<Unsent>> unsent = std::make_shared<std::deque<Unsent>>();
    std::string messageToPin;   // the new pinned message, until the server has responded

    bool isShown = false;   // true during a visit: while the player sees this tab and its page doesn't move
    std::string shownClubId;
    std::vector<Fetchable> feed;   // all entries, from top to bottom
    std::map<std::string, Engine::Handle<FetchableItem>> feedItems;   // by the IDs of their entries
    FeedOrder order;
    std::map<std::string, Fetchable> heartRequestsOfVisit;   // requests for lives that were visible during this visit, by ID
    CommandLibrary::CommandQueue itemsQueue;                 // animations of new items
};

std::string GetOnlineText(const Clubs::PrivateClubProfile& club);   // for example "5 of 20 online"

}  // namespace Corvex::Zuzivaz
