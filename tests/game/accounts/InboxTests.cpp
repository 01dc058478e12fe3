#include "game/accounts/inbox/InboxHelper.h"

#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/backend/ClientTest.h"
#include "game/state/storage/AccountLinks.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {

using Engine::Json;

// Tests inbox requests, from the backend's answer until their goods are granted.
class InboxTest : public ClientTest {
protected:
    InboxTest() {
        hub->StartRoutine(hub->Start());
        for (int i = 0; i < 2; ++i) Step();
        FetchConfiguration();
        Step();
        calls.clear();
    }

    void Receive(const Json& requests) {
        Answer(CompressionWrapper::Wrap({{"result", {{"unclaimedRequests", requests}}}}).dump());
        inbox.FetchNewRequests();
        Step();
    }
    bool Claim(int index) {
        const auto request = inbox.GetRequests().at(index);
        return inbox.TryClaimRequest(*request, granted);
    }
    std::vector<std::string> GetUnverified() { return hub->GetSettings().GetUnverifiedGiftCodes().GetList(); }

    static Json MakeGift(const std::string& code, const Json& type = "Support", int gold = 5) {
        return {{"type", type}, {"redeemCode", code}, {"bundle", {{"id", "gift"}, {"goods", {{"Gold", gold}}}}}};
    }

    std::optional<Bundle> granted;
    InboxHelper& inbox = hub->GetObject().AddComponent<InboxHelper>();
};

TEST_F(InboxTest, InvalidAndDuplicateRequestsAreSkipped) {
    int heard = 0;
    InboxHelper::onRequestsReceived.Add(inbox, [&](const InboxHelper::Requests&) { ++heard; });
    Receive({MakeGift("a", "weeklystat"), MakeGift("b", 4), MakeGift("a"), MakeGift("c", "None"), MakeGift("d", "Unheard"),
             MakeGift(""), Json{{"redeemCode", "e"}}, Json(5), Json{{"type", "Support"}, {"redeemCode", "f"}, {"bundle", "x"}},
             Json{{"type", "FacebookHeartRequest"}, {"redeemCode", "g"}, {"requesterFacebookId", "../../x"}, {"requestType", 1}},
             Json{{"type", "FacebookHeartRequest"}, {"redeemCode", "h"}, {"requesterFacebookId", "tom"}, {"requestType", 1}}});
    std::string codes;
    for (const auto& request : inbox.GetRequests()) codes += request->redeemCode + (request->IsValid() ? " " : "! ");
    EXPECT_EQ(codes, "a b g! h ");
    EXPECT_TRUE(dynamic_cast<const WeeklyStatRequest*>(inbox.GetRequests()[0].get()));
    EXPECT_EQ(inbox.CountUnclaimedLives(), 2);   // "g" doesn't count, because its sender is invalid
    EXPECT_EQ(heard, 1);
}

TEST_F(InboxTest, GiftIsGrantedOnceAndReportedUntilTheBackendConfirms) {
    Receive({MakeGift("a"), MakeGift("b")});
    const int gold = hub->GetConsumables().GetGold();
    calls.clear();
    Answer("", 503);
    const auto request = inbox.GetRequests()[0];
    EXPECT_TRUE(inbox.TryClaimRequest(*request, granted));
    EXPECT_FALSE(inbox.TryClaimRequest(*request, granted));
    EXPECT_EQ(hub->GetConsumables().GetGold(), gold + 5);
    EXPECT_EQ(hub->GetConsumables().GetHiddenAmount(GoodType::Gold), 0) << "no animation follows";
    Step();
    EXPECT_EQ(GetUnverified(), std::vector<std::string>{"a"});

    calls.clear();
    Answer(CompressionWrapper::Wrap({{"result", Json::object()}}).dump());
    Answer(CompressionWrapper::Wrap({{"result", nullptr}}).dump());
    inbox.FetchNewRequests();   // asks for all gifts except "a" and "b", and redeems "a" again
    for (int i = 0; i < 3; ++i) Step();
    EXPECT_EQ(calls.at(0).Read().at("excludedCodes"), Json::array({"a", "b"}));
    EXPECT_TRUE(GetUnverified().empty());
    EXPECT_EQ(inbox.GetRequests().size(), 1u);
}

TEST_F(InboxTest, GiftsOfThePreviousAccountAreDropped) {
    Receive(Json::array({MakeGift("a")}));
    const auto gift = inbox.GetRequests()[0];
    Answer(CompressionWrapper::Wrap({{"result", {{"unclaimedRequests", Json::array({MakeGift("b")})}}}}).dump());
    hub->GetAccountLinks().accountMayHaveChanged();
    EXPECT_FALSE(inbox.TryClaimRequest(*gift, granted));
    Step();
    ASSERT_EQ(inbox.GetRequests().size(), 1u);
    EXPECT_EQ(inbox.GetRequests()[0]->redeemCode, "b");
}

TEST_F(InboxTest, EachKindOfRequestGrantsItsGoodsAndReportsTheReason) {
    using namespace AnalyticsDataDispatching;
    using enum ItemReceivedReason;
    const std::pair<const char*, ItemReceivedReason> kinds[] = {
        {"FacebookConnect", InboxRequest},    {"Support", SupportRequest},       {"Tournament", TournamentReward},
        {"Donation", DonationRequestReceive}, {"WeeklyStat", WeeklyStatReceive}, {"ClubMessage", InboxRequest},
        {"AppleSignIn", InboxRequest},        {"FacebookHeartRequest", FBHeartClaimed},
    };
    Json gifts = Json::array();
    for (auto& [kind, reason] : kinds) {
        gifts.push_back(MakeGift(kind, kind));
        gifts.back().update({{"requesterFacebookId", "tom"}, {"requestType", "Receive"}, {"tournamentRank", 2}});
    }
    Receive(gifts);
    for (auto& [kind, reason] : kinds) {
        const int gold = hub->GetConsumables().GetGold();
        analytics->events.clear();
        ASSERT_TRUE(Claim(0)) << kind;
        EXPECT_EQ(hub->GetConsumables().GetGold(), gold + 5) << kind;
        const auto told = analytics->Get("ItemReceived");
        ASSERT_EQ(told.size(), 1u) << kind;
        EXPECT_EQ(static_cast<const AnalyticsItemReceivedData&>(*told[0]).GetReason(), reason) << kind;
    }
}

}  // namespace Corvex
