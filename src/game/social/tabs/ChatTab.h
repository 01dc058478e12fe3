#pragma once

#include <functional>
#include <map>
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
// are reused if a record with the same ID still exists, and stay in the same order. New items are added at the end.
class ChatTab : public ClubTab {
public:
    ClubTabType GetType() const override { return ClubTabType::Chat; }
    void Show() override;
    void OnOpen() override;
    void OnClose() override;
    void Hide() override;

    void RebuildView(bool scrollToEnd, bool marksNewMessages);
    void PushChatMessage(const std::string& message);
    void PushPinnedMessage(const std::string& message);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    void ListenToChatField();
    void ListenToPinnedField();

    void StopKeepingEntries();
    void RebuildForReturn();
    void OnClubInfoUpdated();

    void ShowHeader(const ClubSettings::Club& club);
    void ShowPinnedMessage(const Clubs::PrivateClubProfile& club);
    void ShowPinnedText();
    void KeepHeartRequests(const ClubSettings::Club& club);
    void RemoveOldItems();
    void ShowFeed(bool marksNewMessages);
    void PlaceNewMessagesLine(bool mayCreate);
    Engine::Handle<FetchableItem> GetTemplate(const Fetchable& entry) const;
    void ShowEntry(const Fetchable& entry);
    void AddOwnEntry(const std::string& id, const std::function<void(Clubs::PrivateClubProfile& club)>& addToClub);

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
