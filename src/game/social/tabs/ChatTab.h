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

// The club's feed: what members say, ask for, bring and win. Each answer of the backend builds it anew while the player
// reads, so items are kept by the ids of their records, and stay where they were at first; news come below.
class ChatTab : public ClubTab {
public:
    ClubTabType GetType() const override { return ClubTabType::Chat; }
    void Show() override;
    void OnOpen() override;
    void OnClose() override;
    void Hide() override;

    bool RebuildView(bool scrollToEnd, bool isFirstTime);   // whether an item came or went
    void PushChatMessage(const std::string& message);
    void PushPinnedMessage(const std::string& message);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    void OnClubInfoUpdated();

    void ShowHeader(const ClubSettings::Club& club);
    void ShowPinnedMessage(const Clubs::PrivateClubProfile& club);
    void ShowPinnedText();
    bool RemoveOldItems(std::vector<Fetchable>& records, const ClubSettings::Club& club);
    bool ShowRecords(bool isFirstTime);
    void PlaceNewMessagesLine(bool mayCreate);
    Engine::Handle<FetchableItem> GetTemplate(const Fetchable& record) const;
    bool UpdateFetchable(const Fetchable& record);   // whether it made an item
    // Shows what the player has just sent, and adds it to the club's profile.
    template <class Record>
    void Add(const Record& own, std::vector<Record> Clubs::PrivateClubProfile::*list, std::string Record::*id);
    struct Unsent {
        std::string clubId, text;
    };
    static void PushNext(Engine::Handle<ChatTab> self, const std::shared_ptr<std::deque<Unsent>>& unsent);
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
    const std::shared_ptr<std::deque<Unsent>> unsent = std::make_shared<std::deque<Unsent>>();   // also if he leaves
    std::string messageToPin;   // while nobody has answered
    Unsent notPinned;           // it didn't get through, and needn't be typed anew

    bool isShown = false;                                 // else nothing is built
    std::vector<Fetchable> allFetchables;
    std::map<std::string, Engine::Handle<FetchableItem>> fetchableItems;
    std::set<std::string> itemsToAnimate;                 // made since the last one popped up
    FeedOrder order;
    std::map<std::string, Fetchable> persistentItems;     // requests for hearts that were shown on this visit
    std::string persistentItemsClubId;
    CommandLibrary::CommandQueue itemsQueue;
};

std::string GetOnlineText(const Clubs::PrivateClubProfile& club);   // "5 of 20 online"

}  // namespace Corvex::Zuzivaz
