#include "engine/core/Clock.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/Translation.h"
#include "game/social/feed/ChatMessageItems.h"
#include "game/social/tabs/FeedOrder.h"
#include "game/state/PlayerTest.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::Zuzivaz {

using namespace Clubs;

// A club with the members "me" and "nora".
class FeedTest : public PlayerTest {
protected:
    FeedTest() {
        Corvex::GetConfiguration().myLinkedCognitoId = "me";
        for (const char* id : {"me", "nora"}) {
            auto& member = club->clubMembers.emplace_back();
            member.userId = id;
            member.profileName = id;
        }
        Install();
    }

    void Install() { hub->GetSettings().GetClubSettings().HandleNewUsersClub(club); }
    ClubChatMessage& Say(const std::string& id, std::int64_t at, const std::string& by = "nora") {
        auto& message = club->chatMessages.emplace_back();
        message.messageId = id;
        message.ownerId = by;
        message.timestamp = at;
        message.ownerType = ClubChatMessageOwnerType::user;
        return message;
    }
    ClubDonationRequest& Ask(const std::string& id, std::int64_t at, const std::vector<std::string>& helpers = {}) {
        club->donationRequests.push_back({id, "nora", at, helpers, 5, false});
        return club->donationRequests.back();
    }
    std::string List() {
        auto records = GatherFeed(club);
        order.Sort(records);
        std::string ids;
        for (const Fetchable& record : records) ids += record.GetId() + " ";
        return ids;
    }

    std::shared_ptr<PrivateClubProfile> club = std::make_shared<PrivateClubProfile>();
    FeedOrder order;
};

TEST_F(FeedTest, FeedLeavesOutExpiredAndFlaggedEntries) {
    club->donationRequests.reserve(5);
    club->chatMessages.reserve(9);
    Ask("open", 1);
    Ask("done", 2, {"a", "b", "c", "d", "e"});
    Ask("old", 3).expired = true;
    Ask("stranger", 4).cognitoId = "tom";
    Say("said", 5);
    Say("flagged", 6).flaggers = {"a", "b"};
    Say("flaggedByMe", 7).flaggers = {"me"};
    Say("flaggedOnce", 8).flaggers = {"a"};
    Say("said", 9);   // has the same ID as an earlier message
    EXPECT_EQ(List(), "said flaggedOnce open ");

    club->clubMembers[1].chatFlagCount = 3;
    EXPECT_EQ(List(), "open ");
    club->clubMembers[1].chatFlagCount = 2;
    hub->GetSettings().GetClubSettings().GetChatEnabled().SetValue(false);
    EXPECT_EQ(List(), "open ");
}

TEST_F(FeedTest, VisibleFeedEntriesStayInPlaceWhenNewOnesArrive) {
    const std::int64_t now = Engine::Clock::GetUnixMilliseconds();
    club->giftBoxes.push_back(
        {.timestamp = now - 9, .id = "box", .availableUntilTimestamp = now + 1, .allowedClaimers = {{"me", false}}});
    Ask("ask", now - 8);
    Say("b", now - 5);
    Say("a", now - 7);
    EXPECT_EQ(List(), "a b ask box ");   // entries that the player can respond to come last
    club->donationRequests[0].contributions = {"me"};
    club->giftBoxes[0].allowedClaimers["me"] = true;
    Say("new", now);
    Say("late", now - 20);
    EXPECT_EQ(List(), "a b ask box late new ");
    order.Clear();
    EXPECT_EQ(List(), "late box ask a b new ");
}

TEST_F(FeedTest, PlayerNamesAreNeverTreatedAsReferencesOrMarkup) {
    const auto convert = [](const std::string& text, const std::vector<std::string>& names = {}) {
        ClubChatMessage message;
        message.message = text;
        for (const std::string& name : names) message.users.emplace_back().name = name;
        return GenericChatMessageItem::ConvertSystemMessage(message);
    };
    EXPECT_EQ(convert(R"(Welcome {"id": "nora", "name": "x"}!)"), "Welcome nora!");
    EXPECT_EQ(convert(R"(Tom & {"id": "x", "name": "<b>"})"), "Tom &amp; &lt;b>");
    EXPECT_EQ(convert("a {no json} b {\"id\": \"nora\"}"), "a {no json} b {\"id\": \"nora\"}");
    EXPECT_EQ(convert(R"(Welcome {"id": []}!)"), R"(Welcome {"id": []}!)");
    EXPECT_EQ(convert("club_msg_enterEOC", {"<u>Tom"}), Translate("club_msg_enterEOC", "&lt;u>Tom"));

    club->clubMembers[1].profileName = R"({"id":"nora"})";   // a name that refers to itself must not cause an endless loop
    Install();
    EXPECT_EQ(convert(R"(Welcome {"id": "nora"}!)"), R"(Welcome {"id":"nora"}!)");
}

}  // namespace Corvex::Zuzivaz
