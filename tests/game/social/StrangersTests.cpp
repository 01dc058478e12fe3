#include <unicode/uchar.h>
#include <unicode/utf8.h>

#include "engine/core/Encoding.h"
#include "engine/platform/WebRequest.h"
#include "engine/text/Text.h"
#include "engine/ui/ScrollView.h"
#include "game/accounts/PhonesTest.h"
#include "game/accounts/inbox/PopupInbox.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/CompressionWrapper.h"
#include "game/foundation/credentials/JsonCredentials.h"
#include "game/logins/FBHandler.h"
#include "game/menu/ClubPageZuzivaz.h"
#include "game/menu/RankingPageZuzivaz.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/friends/PopupAskFriends.h"
#include "game/popups/profile/PopupUserProfile.h"
#include "game/social/rows/ClubItems.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/trees/UserSettings.h"
#include "services/logins/LoginServer.h"

namespace Corvex {
namespace {

using Engine::Json;
using Popup::PopupManager;

std::string Repeat(int times, const std::string& text) {
    std::string all;
    for (int i = 0; i < times; ++i) all += text;
    return all;
}

const std::string strangeTexts[] = {
    Repeat(10'000, "W"),
    "\u202Egnihtyreve snrut\u202C \u200Fhere",
    "one\ntwo\r\nthree\u2028four\n\n\n\nfive\tsix",
    "Z\u0300\u0301\u0302\u0303\u0304\u0305\u0306a" + Repeat(9, "\u030D") + "l" + Repeat(9, "\u0320") + "go",
    "محمدرضا",
    "<size=400%>big</size> <sprite=\"ShopCoin\"> {0}",
    Repeat(20, "👨\u200D👩\u200D👧"),
    "می\u200Cخواهم بازی کنم",
};

// All other players use texts that the game itself would never accept.
class Strangers : public PhonesTest {
protected:
    Strangers() {
        Use("phone");
        const auto rewrite = [](const std::string& address, auto change) {
            const auto service = std::make_shared<Engine::WebService>();
            *service = Engine::WebRequest::Serve(address, [=](const auto& request, const std::string& path) {
                Engine::WebAnswer answer = (*service)(request, path);
                change(answer.body);
                return answer;
            });
        };
        rewrite(fmt::format("https://{}/", JsonCredentials::simulatedHost), [](std::string& body) {
            Json reply = Json::parse(body, nullptr, false);
            if (!reply.is_object()) return;
            reply = CompressionWrapper::Unwrap(reply);
            WriteInto(reply);
            body = CompressionWrapper::Wrap(reply).dump();
        });
        rewrite(Services::LoginServer::address, [](std::string& body) {
            Json reply = Json::parse(body, nullptr, false);
            if (!reply.is_object() || !reply.contains("first_name")) return;
            reply["first_name"] = TakeText();
            body = reply.dump();
        });
    }

    static std::string TakeText() {
        static std::size_t next = 0;
        return strangeTexts[next++ % std::size(strangeTexts)];
    }
    static Json MakeEndlessWorlds() {
        Json worlds;
        for (int city = 0; city < 1000; ++city) worlds[std::to_string(city)]["levels"]["999"]["starCount"] = 3;
        worlds["0"]["levels"]["0"]["starCount"] = 3;
        return worlds;
    }
    static void WriteInto(Json& told) {
        if (told.contains("fbUserId")) {
            told["worlds"] = MakeEndlessWorlds();
            told["ownedTileSets"] = Repeat(200'000, "[") + Repeat(200'000, "]");
        }
        if (told.contains("inviteRequests")) {   // pretends that the player leads their club
            const Json person = {{"userId", "nora"}, {"profileName", ""}};
            told["inviteRequests"] = Json::array();
            for (const char* id : {"1", "2", "3", "4"}) {
                told["inviteRequests"].push_back({{"requestId", id}, {"cognitoId", id}, {"userProfile", person}, {"message", ""}});
            }
            told["clubData"]["clubIsPublic"] = false;
        }
        if (told.is_object() && told.value("giftId", "") == "Support") {
            told["type"] = "ClubMessage";
            told["messageLocTag"] = "club_invite_accepted";
            told["clubName"] = "";
        }
        for (auto& [key, value] : told.items()) {
            const bool isChat = key == "message" && (told.value("ownerType", 0) == 2 || told.contains("requestId"));
            if (key == "profileName" || (key == "name" && told.contains("memberState"))) {
                value = Engine::EscapeUrl(TakeText());
            } else if (isChat || key == "clubName" || key == "clubMotto" || key == "pinnedMessage") {
                value = TakeText();
            } else if (key == "profilePictureSpriteId" || key == "score") {
                value = 5'000'000'000;
            } else if (key == "state" && told.contains("weeklyDonations")) {
                value = 0;   // 0 is a leader
            } else if (value.is_structured()) {
                WriteInto(value);
            }
        }
    }

    // Checks all texts on the screen. Also saves a picture if the environment variable ALBUM names a folder.
    static void Look(const std::string& place) {
        if (const char* album = std::getenv("ALBUM")) Engine::Screen::Save(fmt::format("{}/{}.png", album, place));
        for (const auto& text : Engine::World::Get().FindComponents<Engine::Text>()) {
            const std::string& shown = text->GetText();
            EXPECT_LT(shown.size(), 5000u) << place << ' ' << text->GetObject().GetPath();
            for (std::int32_t at = 0, size = std::ssize(shown); at < size;) {
                UChar32 letter = 0;
                U8_NEXT(shown.data(), at, size, letter);
                const bool isJoiner = letter == 0x200C || letter == 0x200D;
                EXPECT_TRUE(!u_iscntrl(letter) || letter == '\n' || isJoiner) << place << ' ' << text->GetObject().GetPath();
            }
        }
    }
    static void LookAtPopup(const std::string& place) {
        Play::For(2);
        Look(place);
        PopupManager::GetInstance().ClearAllStack();
        Play::For(1);
    }
};

}  // namespace

TEST_F(Strangers, StrangeTextsOfOtherPlayersAreHarmless) {
    LoginTroubles::Get().person = "lena";
    DataFramework::Get<FBHandler>()->Login([] {}, [] {}, [] {});
    Play::For(3);
    const auto friends = DataFramework::Get<FBHandler>()->GetFriends();
    ASSERT_FALSE(friends.empty());
    for (const auto& user : friends) {
        EXPECT_LT(user->levelScores.size(), 2000u);
        EXPECT_EQ(user->GetGoldenStars(), 3);
    }

    const auto rankings = ShowPage<RankingPageZuzivaz>("RankingPage");
    Play::For(2);
    Look("players");
    Play::Tap("Tabs/Friends");
    Play::For(2);
    Look("friends");
    Play::Tap("Tabs/Clubs");
    Play::For(2);
    Look("clubs");
    for (const int row : {0, 1}) {
        Play::Tap(Engine::World::Get().FindComponents<Zuzivaz::ClubItem>().at(row)->GetTransform());
        LookAtPopup(fmt::format("club {}", row));
    }
    PopupManager& popups = PopupManager::GetInstance();
    popups.ShowPopup<Zuzivaz::PopupInbox>(Popup::OpenFlags::None, Zuzivaz::PopupInboxData());
    Play::For(2);
    Look("inbox");
    const auto& message = *Engine::World::Get().FindComponents<InterfaceMessageItem>().at(0);
    Play::Tap(message.GetComponentInChildren<Engine::Button>()->GetTransform());
    LookAtPopup("greeting");
    Zuzivaz::UserProfilePuData known;
    known.userProfile = friends.front()->GetFbUserProfile();
    popups.ShowPopup<Zuzivaz::PopupUserProfile>(Popup::OpenFlags::None, known);
    LookAtPopup("profile");
    popups.ShowPopup<Zuzivaz::PopupAskFriends>(Popup::OpenFlags::None, Zuzivaz::AskFriendsData::CreateAskForHeartsData());
    LookAtPopup("asked friends");
    rankings->GetObject().Destroy();

    const auto lambda = DataFramework::Get<AWSCognitoLambda>();
    lambda->FetchSuitableClubs({.onResult = [=](const std::vector<Clubs::BasicClubProfile>& clubs) {
        const auto open = std::ranges::find(clubs, true, [](auto& club) { return club.clubData.clubIsPublic; });
        lambda->JoinClub(open->clubId, {.onResult = [](const Clubs::PrivateClubProfile& club) {
            GetPlayer().GetSettings().GetClubSettings().HandleNewUsersClub(std::make_shared<Clubs::PrivateClubProfile>(club));
        }});
    }});
    Play::For(2);
    ShowPage<ClubPageZuzivaz>("ClubsPage");
    Play::For(3);
    Look("chat");
    for (int part = 9; part >= 0; --part) {
        Play::Find("Chat/View")->GetComponent<Engine::ScrollView>()->SetNormalizedPosition({0, static_cast<float>(part) / 10});
        Play::For(1);
        Look(fmt::format("chat {}", part));
    }
    Play::Tap("Top/Tabs/MyClub");
    Play::For(2);
    Look("members");
    Play::Tap("MyClub/Requests");
    Play::For(2);
    Look("requests");

    std::optional<bool> isTaken;   // true if the game accepts the configuration, which also contains the player's club
    DataFramework::Get<GameConfigLoader>()->TryToGetConfiguration([&](bool isGood) { isTaken = isGood; });
    Play::For(2);
    EXPECT_EQ(isTaken, true);
}

}  // namespace Corvex
