#include "engine/core/Clock.h"
#include "engine/graphics/Screen.h"
#include "engine/platform/WebRequest.h"
#include "engine/ui/ScrollView.h"
#include "game/FullDisk.h"
#include "game/accounts/inbox/InboxHelper.h"
#include "game/accounts/inbox/PopupInbox.h"
#include "game/accounts/links/DeeplinkHelper.h"
#include "game/accounts/maker/ComplianceHelper.h"
#include "game/accounts/popups/PopupCCPA.h"
#include "game/accounts/popups/PopupDeleteAccount.h"
#include "game/accounts/popups/PopupIdfa.h"
#include "game/accounts/popups/PopupLanguages.h"
#include "game/accounts/profile/PopupEditProfile.h"
#include "game/accounts/profile/ProfileObserver.h"
#include "game/accounts/profile/ProfileSelectionPopup.h"
#include "game/accounts/settings/PopupSettings.h"
#include "game/ads/consent/ITrackingPrompt.h"
#include "game/analytics/sinks/IFirebase.h"
#include "game/backend/BackendTroubles.h"
#include "game/backend/CompressionWrapper.h"
#include "game/backend/GameConfigLoader.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/device/LocalizationInitializer.h"
#include "game/device/NetworkReachabilityChecker.h"
#include "game/foundation/credentials/CredentialsObject.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/logins/FBHandler.h"
#include "game/logins/LoginTroubles.h"
#include "game/maps/EmptyMap.h"
#include "game/popups/PopupTest.h"
#include "game/popups/messages/PopupErrorCode.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/popups/messages/PopupYesNo.h"
#include "game/popups/profile/PopupUserProfile.h"
#include "game/popups/rewards/GiftEffect.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "game/tournaments/eoc/EOCTournament.h"
#include "game/tournaments/popups/PopupEOCEnd.h"
#include "sdk/auth/AuthService.h"
#include "services/Services.h"
#include "services/identity/IdentityServices.h"

namespace Corvex::Zuzivaz {
namespace {

struct WithServices {
    WithServices() {
        Engine::Clock::Stop();
        Services::Install();   // must come before the first request
    }
};

// Tests the popups about accounts in the whole game, by tapping them as a player would.
class AccountPopupTest : WithServices, public Popup::PopupTest {
protected:
    AccountPopupTest() {
        DataFramework::GetInstance()->Init();
        Wait(2);
    }

    template <class T>
    T& Open(const PopupData& data = {}) {
        T& popup = manager.ShowPopup<T>(Popup::OpenFlags::None, data);
        Wait(1);
        return popup;
    }
    template <class T>
    void Tap(std::string_view path) {
        ASSERT_TRUE(manager.GetPopup<T>()) << Engine::DemangleTypeName(typeid(T));
        TapOn(*manager.GetPopup<T>(), path);
        Wait(1.5);
    }
};

}  // namespace

TEST_F(AccountPopupTest, InboxKeepsItsScrollPositionWhenMessagesArrive) {
    PopupInbox& popup = Open<PopupInbox>();
    Wait(0.1);
    EXPECT_FALSE(popup.GetObject().Find("Panel/Empty")->IsActive()) << "the backend hasn't answered yet";
    InboxHelper::Requests letters;
    const auto add = [&](const char* code) {
        letters.push_back(UnclaimedRequest::Read({{"type", "Support"}, {"redeemCode", code}}));
    };
    for (const char* code : {"a", "b", "c", "d", "e", "f", "g", "h"}) add(code);
    InboxHelper::onRequestsReceived(letters);
    Wait(0.1);
    EXPECT_FALSE(popup.GetObject().Find("Panel/Empty")->IsActive());
    const auto view = popup.GetComponentInChildren<Engine::ScrollView>();
    view->SetNormalizedPosition({0, 0});
    const auto getRows = [&] { return popup.GetComponentsInChildren<InterfaceMessageItem>(); };
    const auto last = getRows().back();
    const float place = last->GetTransform().GetPosition().y;
    add("i");
    InboxHelper::onRequestsReceived(letters);
    Wait(0.1);
    EXPECT_EQ(getRows().size(), 9u);
    EXPECT_NEAR(last->GetTransform().GetPosition().y, place, 0.01f);
    letters.erase(letters.begin(), letters.end() - 2);
    InboxHelper::onRequestsReceived(letters);
    Wait(0.1);
    EXPECT_EQ(getRows().size(), 2u);
}

TEST_F(AccountPopupTest, InboxIsNotCalledEmptyBeforeTheBackendHasAnswered) {
    const auto setNetwork = [](Engine::NetworkReachability state) {
        Engine::Platform::SetNetworkReachability(state);
        DataFramework::Get<NetworkReachabilityChecker>()->ForceCheck();
        Wait(0.1);
    };
    PopupInbox& popup = Open<PopupInbox>();
    InboxHelper::onRequestsReceived({});   // removes the gift for new players
    const auto hint = popup.GetObject().Find("Panel/Empty/Text")->GetComponent<Engine::Text>();
    setNetwork(Engine::NetworkReachability::NotReachable);
    EXPECT_TRUE(hint->IsActiveAndEnabled());
    EXPECT_EQ(hint->GetText(), Translate("generic_server_unreachable_message"));
    BackendTroubles::Get().refused = 1;
    setNetwork(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
    EXPECT_NE(hint->GetText(), Translate("pu_inbox_empty"));
    Wait(1);
    EXPECT_NE(hint->GetText(), Translate("pu_inbox_empty")) << "the request has failed";
    BackendTroubles::Get() = {};
    DataFramework::Get<InboxHelper>()->FetchNewRequests();
    Wait(1);
    EXPECT_EQ(hint->GetText(), Translate("pu_inbox_empty"));
}

TEST_F(AccountPopupTest, LivesCanBeAcceptedButNotSentWithoutALogin) {
    const auto makeLetter = [](const char* type) {
        return UnclaimedRequest::Read(
            {{"type", "FacebookHeartRequest"}, {"redeemCode", type}, {"requesterFacebookId", "tom"}, {"requestType", type}});
    };
    PopupInbox& popup = Open<PopupInbox>();
    InboxHelper::onRequestsReceived({makeLetter("Ask"), makeLetter("Receive")});
    Wait(0.5);
    const auto rows = popup.GetComponentsInChildren<InterfaceMessageItem>();
    ASSERT_EQ(rows.size(), 1u);
    EXPECT_EQ(rows[0]->GetObject().Find("Text")->GetComponent<Engine::Text>()->GetText(), Translate("fb_accept_unknown"));
    EXPECT_EQ(rows[0]->GetObject().Find("Take/Label")->GetComponent<Engine::Text>()->GetText(), Translate("fb_accept_button"));
}

TEST_F(AccountPopupTest, LivesStayInTheInboxIfThePlayerHasAllLives) {
    PopupInbox& popup = Open<PopupInbox>();
    GetPlayer().GetConsumables().RefillHearts();
    InboxHelper::onRequestsReceived(
        {UnclaimedRequest::Read({{"type", "Donation"}, {"redeemCode", "a"}}),
         UnclaimedRequest::Read(
             {{"type", "FacebookHeartRequest"}, {"redeemCode", "b"}, {"requesterFacebookId", "tom"}, {"requestType", "Receive"}})});
    Wait(0.5);
    const auto getRows = [&] { return popup.GetComponentsInChildren<InterfaceMessageItem>(); };
    for (const auto& row : getRows()) {
        Play::Tap(row->GetObject().Find("Take")->GetTransform());
        Wait(1);
    }
    EXPECT_EQ(getRows().size(), 2u);
    EXPECT_EQ(manager.GetStackedPopupNames(), "PopupInbox");
}

TEST_F(AccountPopupTest, AnalyticsNameOfATournamentGiftFollowsItsRank) {
    Open<PopupInbox>();
    for (const auto& [giftRank, gift] : {std::pair(0, "Tournament1"), {3, "Tournament4"}, {7, "Tournament5"}}) {
        const auto request = UnclaimedRequest::Read(
            {{"type", "Tournament"}, {"redeemCode", "a"}, {"tournamentRank", 4}, {"tournamentGiftRank", giftRank}});
        InboxHelper::onRequestsReceived({request});
        EXPECT_EQ(request->giftId, gift);   // the name that analytics receives
    }
}

TEST_F(AccountPopupTest, SettingsShowTheCurrentState) {
    PopupSettings& settings = Open<PopupSettings>();
    using enum PopupSettings::SettingTypes;
    EXPECT_TRUE(settings.GetItem(Profile));
    EXPECT_TRUE(settings.GetItem(DeleteAccount));
    EXPECT_FALSE(settings.GetItem(SignInWithApple));
    const auto read = [&](auto type) { return settings.GetItem(type)->template GetComponentInChildren<Engine::Text>()->GetText(); };
    EXPECT_EQ(read(Notification), Translate("pu_settings_notifications_on"));
    EXPECT_EQ(read(FB), "Sign in with Facebook");
    TapOn(settings, "Panel/View/Rows/Notification");
    Wait(0.5);
    EXPECT_FALSE(GetPlayer().GetSettings().GetNotificationsEnabled());
    EXPECT_EQ(read(Notification), Translate("pu_settings_notifications_off"));
}

TEST_F(AccountPopupTest, SettingsShowWhichAccountsAreLoggedIn) {
    LoginTroubles::Get().person = "lena";
    PopupSettings& settings = Open<PopupSettings>();
    const auto readRow = [&] {
        return settings.GetItem(PopupSettings::SettingTypes::SocialLogin)->GetComponentInChildren<Engine::Text>()->GetText();
    };
    settings.GetComponentInChildren<Engine::ScrollView>()->SetNormalizedPosition({0, 0});   // shows the last rows
    for (const char* offered : {"Sign out of Google Play", "Sign in with Google Play"}) {
        TapOn(settings, "Panel/View/Rows/SocialLogin");
        Wait(3);
        EXPECT_EQ(readRow(), offered);
        EXPECT_EQ(GetPlayer().GetSettings().GetThirdPartyLoggedIn(), IGamesService::instance->IsSignedIn());
    }
    LoginTroubles::Get().answer = LoginTroubles::Answer::Cancelled;
    TapOn(settings, "Panel/View/Rows/SocialLogin");
    Wait(3);
    EXPECT_EQ(manager.GetCurrentPopupName(), "PopupSettings") << "a cancelled login must not show an error";
    LoginTroubles::Get().answer = LoginTroubles::Answer::Given;

    const auto facebook = DataFramework::Get<FBHandler>();
    const auto readId = [&] {
        return settings.GetObject().Find("Panel/Version/Facebook")->GetComponent<Engine::Text>()->GetText();
    };
    EXPECT_EQ(readId(), "");
    facebook->Login([] {}, [] {}, [] {});
    Wait(1);
    EXPECT_EQ(readId(), "FB ID: lena");
    facebook->Logout();
    Wait(1);
    EXPECT_EQ(readId(), "");
}

TEST_F(AccountPopupTest, EachStepOfADeletionMustBeConfirmed) {
    int deletions = 0;
    DeleteAccountData data;
    data.withConfirmation = true;
    data.redButtonAction = [] {};
    data.greenButtonAction = [&] { ++deletions; };
    data.nextSteps.push_back(data);
    Open<PopupDeleteAccount>(data);
    for (int done = 0; done < 2; ++done) {
        Tap<PopupDeleteAccount>("Panel/Green");
        EXPECT_EQ(deletions, done);
        Tap<PopupDeleteAccount>("Panel/Confirm");
        Tap<PopupDeleteAccount>("Panel/Green");
        EXPECT_EQ(deletions, done + 1);
    }
    EXPECT_TRUE(manager.IsClear());
}

TEST_F(AccountPopupTest, PicturesCanBeSelectedOrBought) {
    const auto& pictures = GetConfiguration().profileSelectionData;
    GetPlayer().GetConsumables().SetGold(std::ranges::find(pictures, "Picture_9", &ProfileSelectionData::GetId)->goldPrice);
    Open<PopupAvatars>();
    Tap<PopupAvatars>("Panel/View/Entries/Picture_2");
    EXPECT_EQ(GetPlayer().GetSettings().GetProfile().GetPictureSpriteId(), 2);

    Engine::Input::Scroll(Engine::Screen::GetSize() / 2.0f, {0, -9});   // scrolls to the end of the list
    Wait(0.5);
    Tap<PopupAvatars>("Panel/View/Entries/Picture_9");   // costs exactly the gold that the player has
    Tap<PopupYesNo>("Panel/Yes");
    EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), 0);
    EXPECT_EQ(GetPlayer().GetProgress().GetBoughtPictures(), std::vector{9});
    EXPECT_EQ(GetPlayer().GetSettings().GetProfile().GetPictureSpriteId(), 2);
    Tap<PopupAvatars>("Panel/View/Entries/Picture_9");
    EXPECT_EQ(GetPlayer().GetSettings().GetProfile().GetPictureSpriteId(), 9);
}

TEST_F(AccountPopupTest, NewPicturesAreMarkedUntilTheyWereSeen) {
    const auto count = [] {
        return DataFramework::Get<ProfileObserver>()->GetCountOfNewlyUnlockedFeatures(ProfileSelectionContentType::Picture);
    };
    EXPECT_EQ(count(), 0);
    GetPlayer().GetProgress().SetMaxWorld(1);
    EXPECT_EQ(count(), 1);
    PopupEditProfile& profile = Open<PopupEditProfile>();
    const auto badge = profile.GetObject().Find("Panel/Pictures/New/Badge");
    EXPECT_TRUE(badge->IsActiveSelf());
    PopupAvatars& pictures = Open<PopupAvatars>();
    const auto newPicture = pictures.GetObject().Find("Panel/View/Entries/Picture_13")->GetComponent<Engine::Button>();
    EXPECT_TRUE(Play::FindTouchPoint(*newPicture)) << "the new picture is out of view";
    Tap<PopupAvatars>("Panel/CloseButton");
    EXPECT_EQ(count(), 0);
    EXPECT_FALSE(badge->IsActiveSelf());

    GetPlayer().GetProgress().SetMaxWorld(2);   // the next new picture is also in the last row
    manager.ShowPopup<PopupAvatars>(Popup::OpenFlags::None);
    Play::Until([&] { return pictures.IsActiveAndEnabled(); });
    const auto view = pictures.GetComponentInChildren<Engine::ScrollView>();
    EXPECT_NEAR(view->GetNormalizedPosition().y, 0, 0.01) << "the list isn't at its end, or has been scrolled beyond it";
}

TEST_F(AccountPopupTest, OnlyOneUserProfileIsOpenAtATime) {
    const auto show = [this](const char* name) {
        UserProfilePuData data;
        data.userProfile.emplace().profileName = name;
        Open<PopupUserProfile>(data);
        return manager.GetCurrentPopup()->GetObject().Find("Panel/Name")->GetComponent<Engine::Text>()->GetText();
    };
    for (const char* next : {"Aisha", "Bruno", "Carl"}) EXPECT_EQ(show(next), "Aisha");
    Tap<PopupUserProfile>("Panel/CloseButton");
    EXPECT_EQ(show("Dora"), "Dora");
}

TEST_F(AccountPopupTest, DataSharingCanBeChosenInTheCcpaPopup) {
    for (const bool mayShare : {false, true}) {
        Open<PopupCCPA>();
        Tap<PopupCCPA>("Panel/Choice/Switch");
        Tap<PopupCCPA>("Panel/Ok");
        EXPECT_EQ(GetPlayer().GetProgress().GetMayShareData(), mayShare);
        EXPECT_EQ(ComplianceHelper::IsDataSharingEnabled(), mayShare);
    }
}

TEST_F(AccountPopupTest, ChosenLanguageIsSavedAndAMessageIsShown) {
    Open<PopupLanguages>();
    Tap<PopupLanguages>("Panel/View/Rows/German");
    EXPECT_EQ(LocalizationInitializer::GetCurrentLanguage(), "German");
    EXPECT_TRUE(manager.GetPopup<PopupMessage>());
}

TEST_F(AccountPopupTest, ReopenedListStartsAtTheTop) {
    const auto openList = [this] { return Open<PopupLanguages>().GetComponentInChildren<Engine::ScrollView>(); };
    openList()->SetNormalizedPosition({0, 0});
    Tap<PopupLanguages>("Panel/CloseButton");
    Wait(1);
    EXPECT_FLOAT_EQ(openList()->GetNormalizedPosition().y, 1);
}

TEST_F(AccountPopupTest, TypedNameReplacesGuest) {
    const auto field = Open<PopupEditProfile>().GetComponentInChildren<Engine::InputField>();
    for (const auto& [typed, name] : {std::pair{"", "Guest"}, {"Mia", "Mia"}, {" B.", "Mia B."}}) {
        Tap<PopupEditProfile>("Panel/Name");
        Engine::Input::Type(fmt::format("{}\n", typed));
        Wait(1);
        EXPECT_EQ(field->GetText(), name);
        EXPECT_EQ(GetPlayer().GetSettings().GetProfile().GetDisplayName(), name);
    }
}

TEST_F(AccountPopupTest, InvalidNamesAreRejected) {
    PopupEditProfile& popup = Open<PopupEditProfile>();
    const auto field = popup.GetComponentInChildren<Engine::InputField>();
    const auto type = [&](const std::string& name) {
        field->Select();
        field->SetText(name);
        field->Type("\n");
    };
    const auto getName = [] { return GetPlayer().GetSettings().GetProfile().GetDisplayName(); };
    type("Ada & <b>Bob");
    Wait(1);
    EXPECT_EQ(getName(), "Ada & <b>Bob");
    for (const char* refused : {"You idiot", "   ", "\U0001F600\U0001F600", "\u3164\u2800 \u200B"}) {
        type(refused);
        Wait(1);
        EXPECT_EQ(getName(), "Ada & <b>Bob");
        EXPECT_EQ(field->GetText(), "Ada & <b>Bob") << refused;
    }
    type("Carl");
    type("Dora");   // before the answer about "Carl" arrives
    Wait(1);
    EXPECT_EQ(getName(), "Dora");

    auto& logins = Services::IdentityServices::Get().logins;   // names can't be checked without a login
    logins.simulatedTroubles.status = 500;
    Vantor::AuthSdk::AuthService::GetService().Logout();
    type("Emil");
    Wait(5);
    EXPECT_FALSE(manager.GetPopup<PopupErrorCode>());
    Wait(11);
    EXPECT_TRUE(manager.GetPopup<PopupErrorCode>()) << "an error must be shown after the timeout";
    logins.simulatedTroubles = {};
    Wait(60);
    EXPECT_EQ(getName(), "Dora");
    EXPECT_EQ(field->GetText(), "Dora");
}

TEST_F(AccountPopupTest, NewNameIsKeptIfTheDiskIsFull) {
    const FullDisk full;
    Vantor::AuthSdk::AuthService::GetService().Logout();   // simulates the time between a restart and the login
    const auto field = Open<PopupEditProfile>().GetComponentInChildren<Engine::InputField>();
    field->Select();
    field->SetText("Ada");
    field->Type("\n");
    Wait(20);
    EXPECT_EQ(field->GetText(), "Ada");
}

TEST_F(AccountPopupTest, TrackingIsExplainedBeforeTheSystemAsks) {
    struct Prompt : ITrackingPrompt {
        TrackingStatus GetStatus() const override { return status; }
        void Ask(std::function<void(TrackingStatus)> answered) override { answered(status = TrackingStatus::Authorized); }
        TrackingStatus status = TrackingStatus::NotDetermined;
    };
    IdfaData data;
    data.configuration.cooldown.levels = 5;
    Open<PopupIdfa>(data);
    EXPECT_TRUE(manager.IsClear());   // the popup doesn't open on systems without a tracking prompt

    const auto prompt = std::make_shared<Prompt>();
    ITrackingPrompt::instance = prompt;
    Open<PopupIdfa>(data);
    Tap<PopupIdfa>("Panel/Deny");
    EXPECT_EQ(prompt->status, Prompt::TrackingStatus::NotDetermined);
    Open<PopupIdfa>(data);
    EXPECT_TRUE(manager.IsClear());   // the cooldown lasts five levels
    GetPlayer().GetProgress().SetMaxEngagedLevel(5);
    Open<PopupIdfa>(data);
    Tap<PopupIdfa>("Panel/Accept");
    EXPECT_EQ(prompt->status, Prompt::TrackingStatus::Authorized);
    ITrackingPrompt::instance.reset();
}

TEST_F(AccountPopupTest, GiftLinkGrantsItsGiftOnce) {
    DeeplinkHelper& links = *DataFramework::Get<DeeplinkHelper>();
    const std::string base = "https://" + DataFramework::Get<GameConfigBehaviour>()->GetGameParameters().linkHost + "/x?giftId=";
    const int gold = GetPlayer().GetConsumables().GetGold();
    for (const char* elsewhere : {"https://example.org/?giftId=harborFestival", "no address", ""}) links.OpenDeeplinkURL(elsewhere);
    Wait(1);
    EXPECT_TRUE(manager.IsClear());

    IFirebase::instance->linkReceived(base + "harbor%46estival");
    links.OpenDeeplinkURL(base + "harbor%46estival");
    Wait(0.1);
    EXPECT_GT(GetPlayer().GetConsumables().GetGold(), gold);
    const int granted = GetPlayer().GetConsumables().GetGold();
    EXPECT_EQ(GetPlayer().GetConsumables().GetHiddenAmount(GoodType::Gold), granted - gold) << "the gift waits for the map";
    manager.ClearAllStack();
    Wait(1);
    links.OpenDeeplinkURL(base + "harborFestival");
    Wait(1);
    EXPECT_TRUE(manager.GetPopup<PopupMessage>());
    EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), granted);
}

TEST_F(AccountPopupTest, GiftLinkWorksWithAnOutdatedConfiguration) {
    const int gold = GetPlayer().GetConsumables().GetGold();
    GameConfigBehaviour& config = *DataFramework::Get<GameConfigBehaviour>();
    config.UpdateGameConfiguration(   // an old configuration, which has no gifts
        R"({"core": {}, "contentContainer": {"cities": [{"levelCount": 1, "gates": [{"levelNumber": 1}]}]}})");
    BackendTroubles::Get().delay = 1;
    DataFramework::Get<DeeplinkHelper>()->OpenDeeplinkURL("https://" + config.GetGameParameters().linkHost +
                                                          "/x?giftId=harborFestival");
    Wait(0.9);
    EXPECT_TRUE(manager.IsClear());
    Wait(0.5);
    BackendTroubles::Get() = {};
    EXPECT_GT(GetPlayer().GetConsumables().GetGold(), gold);
}

// The result of a tournament comes with the inbox, but opens as a popup on the map.
TEST_F(AccountPopupTest, TournamentPrizeIsGrantedBeforeItIsShown) {
    using Engine::Json;
    const Json result = {{"type", "Tournament"}, {"redeemCode", "end"}, {"tournamentType", "UserEOC"}, {"tournamentRank", 2},
                         {"tournamentScore", 900}, {"bundle", {{"id", "prize"}, {"goods", {{"Gold", 40}}}}}};
    const std::string answer = CompressionWrapper::Wrap({{"result", {{"unclaimedRequests", Json::array({result})}}}}).dump();
    Engine::WebRequest::Serve(fmt::format("https://{}/", JsonCredentials::simulatedHost),
                              [answer](auto&&...) { return Engine::WebAnswer{.body = answer}; });
    const int gold = GetPlayer().GetConsumables().GetGold();
    InboxHelper& inbox = *DataFramework::Get<InboxHelper>();
    inbox.FetchNewRequests();
    Wait(0.5);
    const auto request = std::dynamic_pointer_cast<TournamentRequest>(inbox.GetRequests().back());
    ASSERT_TRUE(request);
    request->HandleEOCTournamentRequest();   // shows nothing, because the player isn't on the map
    Wait(0.5);
    EXPECT_TRUE(manager.IsClear());
    EmptyMap::Show();
    Wait(0.5);
    EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), gold + 40);

    Wait(1);
    Tap<PopupEOCEnd>("Panel/Champion/Show");
    EXPECT_FALSE(manager.GetPopup<GiftEffect>()) << "the invisible page must not react to the tap";
    const auto score = manager.GetPopup<PopupEOCEnd>()->GetObject().Find("Panel/Results/Score");
    EXPECT_EQ(score->GetComponent<Engine::Text>()->GetText(), EOCTournament::DescribeScore(900));
    Tap<PopupEOCEnd>("Panel/Results/Claim");
    EXPECT_TRUE(manager.GetPopup<GiftEffect>());
    for (int taps = 0; taps < 20 && !manager.IsClear(); ++taps) {
        Engine::Input::Tap(Engine::Screen::GetSize() / 2.0f);
        Wait(1);
    }
    EXPECT_TRUE(manager.IsClear());
    EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), gold + 40);
}

}  // namespace Corvex::Zuzivaz
