#include "engine/platform/Files.h"
#include "engine/text/Text.h"
#include "game/Lives.h"
#include "game/Prices.h"
#include "game/accounts/MoveTest.h"
#include "game/accounts/inbox/InboxHelper.h"
#include "game/accounts/profile/ProfileObserver.h"
#include "game/backend/BackendTroubles.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/commands/Attention.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Translation.h"
#include "game/logins/FBHandler.h"
#include "game/maps/EmptyMap.h"
#include "game/maps/tilesets/TileSetEventLevelStarter.h"
#include "game/maps/world/WorldMapMenu.h"
#include "game/menu/BottomUi.h"
#include "game/menu/PageEvents.h"
#include "game/play/GameController.h"
#include "game/play/ZuzivazSceneManager.h"
#include "game/play/controller/LevelEnd.h"
#include "game/store/purchases/IAPHandler.h"
#include "services/backend/Backend.h"

namespace Corvex {

using Engine::World;

TEST_F(MoveTest, AccountReplacesThePhonesGameUnlessThePlayerKeepsIt) {
    Use("phone");
    Win(7);
    SignIn("lena");
    ChangeProfile("Lena & Co", "Picture_3", "Frame_1");
    Sync();

    Use("second");
    Win(3);
    SignIn("lena");
    Tap("PopupProgressSelection", "Panel/Cloud/Keep");
    Settle();
    EXPECT_EQ(GetLevel(), 7);
    EXPECT_EQ(GetGold(), 700);
    EXPECT_EQ(DescribeProfile(), "Lena & Co 3 1");

    Use("third");
    Win(9);
    SignIn("lena");
    Tap("PopupProgressSelection", "Panel/Local/Keep");
    Settle();
    EXPECT_EQ(GetLevel(), 9);
    Use("third");
    EXPECT_EQ(GetLevel(), 9);
}

TEST_F(MoveTest, PlayerIsAskedAgainIfTheirChoiceIsLost) {
    Use("phone");
    Win(7);
    SignIn("lena");

    Use("second");
    EmptyMap::Show();   // the second question opens on the map
    Win(3);
    SignIn("lena");
    BackendTroubles::Get().refused = 1;
    Tap("PopupProgressSelection", "Panel/Cloud/Keep");
    Settle();
    EXPECT_EQ(GetLevel(), 3);
    BackendTroubles::Get() = {};
    GetPlayer().SyncWithServer();
    Tap("PopupProgressSelection", "Panel/Cloud/Keep");
    Settle();
    EXPECT_EQ(GetLevel(), 7);
}

TEST_F(MoveTest, LoginOnTheTitleScreenLeadsToThePlayersCity) {
    Use("phone");
    GetPlayer().GetProgress().SetMaxWorld(1);
    SignIn("lena");

    Use("second");
    Win(3);
    RestartWithTitle();
    ASSERT_TRUE(StepUntil([] { return Play::IsShown("Menu/Title/Google"); }));
    Play::Tap("Menu/Title/Google");
    Tap("PopupAccountSheet", "Panel/People/lena");
    Tap("PopupProgressSelection", "Panel/Cloud/Keep");
    EXPECT_TRUE(StepUntil([] { return Play::IsShown("Menu/MainMenu"); }));
    EXPECT_EQ(GetConfiguration().GetSelectedCityId(), 1);
}

// On the map, the player would first get the gift of the day, for progress that they may give up a moment later.
TEST_F(MoveTest, ProgressIsChosenBeforeTheMapOpens) {
    Use("phone");
    Win(3);
    SignIn("lena");
    Use("second");
    SignIn("lena");
    GetPlayer().GetProgress().SetMaxWorld(1);
    Sync();

    Use("phone");
    RestartWithTitle();
    ASSERT_TRUE(StepUntil([] { return Play::IsShown("Menu/Title/Play"); }));
    Tap("PopupProgressSelection", "Panel/Cloud/Keep");
    Settle();
    Play::Tap("Menu/Title/Play");
    EXPECT_TRUE(StepUntil([] { return Play::IsShown("Menu/MainMenu"); }));
    EXPECT_EQ(GetConfiguration().GetSelectedCityId(), 1);
}

void ReachLevelOnAnotherPhone(int level) {
    Services::BackendStore& backend = Services::Backend::instance->GetStore();
    for (auto& [id, account] : backend.state.accounts) {
        account.lastIdentity = "another phone";
        account.userData["maxLevel"] = level;
    }
    backend.Save();
}

// A player leaves the game open on their phone, plays on another one, and comes back. If they went on with a level, they would lose
// it in the choice between the two.
class TwoPhonesInTurnTest : public MoveTest {
protected:
    void OpenMap() {
        Use("phone");
        GetPlayer().GetProgress().SetFTUEsToDone(0, 59);
        Win(1);   // there is no gift of the day yet, whose popup would open first
        RestartWithTitle();
        ASSERT_TRUE(StepUntil([] { return Play::IsShown("Menu/Title/Play"); }));
        Play::Tap("Menu/Title/Play");
        ASSERT_TRUE(StepUntil([] { return Play::IsShown("Menu/MainMenu"); }));
        Wait(3);
    }
    void PlayOnAnotherPhone() {
        World::Get().SetFocus(false);
        ReachLevelOnAnotherPhone(7);
        World::Get().SetFocus(true);
        Settle();
    }
    void ExpectQuestionInsteadOfLevel() {
        Tap("PopupPlay", "Panel/Play");
        Wait(0.3);
        if (Play::IsShown("Controls/Play/Button")) Play::Tap("Controls/Play/Button");   // the player is impatient
        Tap("PopupProgressSelection", "Panel/Cloud/Keep");
        Settle();
        EXPECT_EQ(GetLevel(), 7);
    }
};

TEST_F(TwoPhonesInTurnTest, ProgressIsChosenBeforeTheNextLevel) {
    OpenMap();
    Popup::PopupManager::GetInstance().PlayCurrentLevel();
    PlayOnAnotherPhone();
    ExpectQuestionInsteadOfLevel();
    EXPECT_TRUE(StepUntil([] { return GetPopup() == "PopupWelcomeWeek"; })) << "the gift of the day follows";
}

// The player would lose the gift if they then chose the other phone's progress.
TEST_F(TwoPhonesInTurnTest, ProgressIsChosenBeforeTheGiftOfTheDay) {
    OpenMap();
    Win(5);   // from now on, there is a gift each day
    PlayOnAnotherPhone();
    Tap("PopupProgressSelection", "Panel/Cloud/Keep");
    EXPECT_TRUE(StepUntil([] { return GetPopup() == "PopupWelcomeWeek"; }));
}

TEST_F(TwoPhonesInTurnTest, ProgressIsChosenBeforeALevelOfTheTileSetEvent) {
    OpenMap();
    WorldMapMenu::GetInstance()->CloseCityMap(Attention::TakeFromOthers());   // the question can't open on the world map
    Wait(5);
    BottomUi::GetInstance()->SelectElement(BottomUi::GetInstance()->GetIndex<PageEvents>());
    Wait(1);
    World::Get().FindComponent<Zuzivaz::TileSetEventLevelStarter>(/*withInactive=*/true)->StartLevel({});
    PlayOnAnotherPhone();
    ExpectQuestionInsteadOfLevel();
}

TEST_F(TwoPhonesInTurnTest, ProgressIsChosenBeforeALostLevelIsPlayedAgain) {
    OpenMap();
    Popup::PopupManager::GetInstance().PlayCurrentLevel();
    Tap("PopupPlay", "Panel/Play");
    Wait(5);
    Zuzivaz::ZuzivazSceneManager::GetInstance().GetGameController().GetLevelEnd().QuitLevel();
    ASSERT_TRUE(StepUntil([] { return GetPopup() == "PopupFail"; }));
    PlayOnAnotherPhone();
    Tap("PopupFail", "Panel/Retry");
    ExpectQuestionInsteadOfLevel();
}

// The player returns after two weeks. They would lose the gift for that if they then chose the other phone's progress.
TEST_F(TwoPhonesInTurnTest, ProgressIsChosenBeforeTheWelcomeBackGift) {
    OpenMap();
    GetPlayer().GetProgress().SetMaxEngagedLevel(2);   // new players don't get this gift
    Sync();
    Engine::Clock::Advance(15 * 24 * 3600);
    PlayOnAnotherPhone();
    Tap("PopupProgressSelection", "Panel/Cloud/Keep");
    EXPECT_TRUE(StepUntil([] { return GetPopup() == "PopupWelcomeWagon"; })) << "the gift follows";
}

TEST_F(MoveTest, PicturesFromTheOldPhoneAreNotMarkedAsNew) {
    Use("phone");
    GetPlayer().GetProgress().SetMaxWorld(3);
    SignIn("lena");
    Use("second");
    SignIn("lena");
    EXPECT_EQ(GetPlayer().GetProgress().GetMaxWorld(), 3);
    EXPECT_EQ(DataFramework::Get<ProfileObserver>()->GetCountOfNewlyUnlockedFeatures(ProfileSelectionContentType::All), 0);
}

TEST_F(MoveTest, PurchasesFollowThePlayerToOtherPhonesAndAccounts) {
    Use("tablet");
    Win(5);
    SignIn("lena", "FB");
    Sync();

    Use("phone");
    DataFramework::Get<IAPHandler>()->BuyProductID("goldTier2");
    Wait(1.5);
    const int bought = GetGold();
    EXPECT_GE(bought, GetGoldIn("goldTier2"));
    DataFramework::Get<IAPHandler>()->BuyProductID("extraHeart");
    Wait(1.5);
    SignIn("lena");
    Sync();

    Use("second");
    SignIn("lena");
    EXPECT_EQ(GetGold(), bought);
    EXPECT_TRUE(GetPlayer().GetConsumables().HasFirstAdditionalHeart());
    EXPECT_TRUE(GetPlayer().GetSettings().GetIsPayer()) << "players who have paid see no ads";
    SignIn("lena", "FB");
    EXPECT_EQ(GetLevel(), 5);
    EXPECT_EQ(GetGold(), 500 + GetGoldIn("goldTier2"));
    Use("phone");
    EXPECT_EQ(GetGold(), 500 + GetGoldIn("goldTier2")) << "purchases must not be granted twice";
}

TEST_F(MoveTest, ProgressQuestionShowsTheLatestState) {
    Use("phone");
    GetPlayer().GetCloudSync().dialogs->AskForProgress({.local = {0, 3, 300}}, false);
    Win(4);
    EmptyMap::Show();
    ASSERT_TRUE(StepUntil([] { return GetPopup() == "PopupProgressSelection"; }));
    const auto shown = Popup::PopupManager::GetInstance().GetCurrentPopup()->GetObject().Find("Panel/Local/Text");
    EXPECT_TRUE(shown->GetComponent<Engine::Text>()->GetText().starts_with(Translate("pu_progress_other_description", 5, 400)));
}

TEST_F(MoveTest, LoginOfAnotherPlayerIsRefused) {
    Use("phone");
    Win(7);
    SignIn("lena", "FB");
    Sync();

    Use("second");
    Win(3);
    SignIn("marco", "FB");
    TapSetting("FB");   // signs out
    ClearPopups();
    EXPECT_FALSE(FBHandler::IsLoggedIn());
    SignIn("lena", "FB");
    EXPECT_EQ(GetPopup(), "PopupMessage");
    EXPECT_FALSE(FBHandler::IsLoggedIn());
    EXPECT_EQ(GetLevel(), 3);
}

TEST_F(MoveTest, DeletedAccountCannotBeRestored) {
    Use("phone");
    Win(7);
    SignIn("lena");
    Sync();
    AskForDeletion("lena");
    WriteToSupport("1");
    EXPECT_EQ(GetPopup(), "PopupDeleteAccount");   // the popup now says goodbye, and can't be closed
    Engine::Input::PressBack();
    Wait(1);
    EXPECT_EQ(GetPopup(), "PopupDeleteAccount");
    World::Get().SetFocus(false);
    const auto reminders = Engine::Files::Read(Engine::Files::GetDataFolder() / "reminders.json");
    EXPECT_EQ(reminders.value_or("").find("title"), std::string::npos) << *reminders;

    Use("phone");
    EXPECT_EQ(GetLevel(), 0);
    Use("second");
    SignIn("lena");
    EXPECT_EQ(GetPopup(), "");
    EXPECT_EQ(GetLevel(), 0);
}

TEST_F(MoveTest, GameIsBlockedWhileTheAccountIsDeleted) {
    Use("phone");
    SignIn("lena");
    AskForDeletion("lena");
    BackendTroubles::Get().delay = 8;
    WriteToSupport("1");
    EXPECT_TRUE(Popup::PopupManager::GetInstance().GetShowSpinner());
    BackendTroubles::Get() = {};
    EXPECT_TRUE(StepUntil([] { return GetPopup() == "PopupDeleteAccount"; }));
    EXPECT_FALSE(Popup::PopupManager::GetInstance().GetShowSpinner());
}

TEST_F(MoveTest, ConfirmedDeletionGoesOnAfterARestart) {
    Use("phone");
    Win(7);
    SignIn("lena");
    AskForDeletion("lena");
    BackendTroubles::Get().delay = 8;
    WriteToSupport("1");
    EXPECT_EQ(GetPopup(), "PopupSettings") << "the backend mustn't have answered yet";
    BackendTroubles::Get() = {};
    RestartWithTitle();
    EXPECT_TRUE(StepUntil([] { return GetPopup() == "PopupDeleteAccount"; }));   // says goodbye
    Use("phone");
    EXPECT_EQ(GetLevel(), 0);
    Use("second");
    SignIn("lena");
    EXPECT_EQ(GetLevel(), 0);
}

TEST_F(MoveTest, InterruptedDeletionKeepsTheAccount) {
    Use("phone");
    Win(7);
    SignIn("lena");
    Sync();
    AskForDeletion("marco");   // marco is a different person
    EXPECT_EQ(GetPopup(), "PopupMessage");
    ClearPopups();
    SignIn("lena");

    AskForDeletion("lena");
    WriteToSupport("no");
    EXPECT_EQ(GetPopup(), "PopupSettings");
    ClearPopups();

    AskForDeletion("lena");
    BackendTroubles::Get().refused = 1;
    WriteToSupport("1");
    Wait(10);
    EXPECT_EQ(GetPopup(), "PopupMessage");
    BackendTroubles::Get() = {};
    Use("phone");
    EXPECT_EQ(GetLevel(), 7);
}

// The game is killed while the player claims gifts from the inbox, and the backend loses some answers. Each gift must still
// be granted exactly once.
TEST_F(MoveTest, KilledGameGrantsEachGiftOnce) {
    const auto play = [this](int killedAfter, float troubles) {   // kills the game after `killedAfter` frames
        EXPECT_TRUE(RunUntilKilled([&] {
            Use("phone");
            BackendTroubles::Get() = {.refused = troubles, .lost = troubles, .garbled = troubles};
            InboxHelper& inbox = *DataFramework::Get<InboxHelper>();
            for (int frame = 0; frame != killedAfter; ++frame) {
                if (frame % 5 == 0) inbox.FetchNewRequests();
                std::optional<Bundle> granted;
                if (!inbox.GetRequests().empty() && frame > 2) inbox.TryClaimRequest(*inbox.GetRequests()[0], granted);
                World::Get().Step(0.02);
            }
            raise(SIGKILL);
        }));
    };
    for (int frames = 1; frames < 14; frames += 3) play(frames, 0.25f);
    play(60, 0);
    Use("phone");
    EXPECT_EQ(GetGold(), 100);   // the welcome gift
    EXPECT_TRUE(DataFramework::Get<InboxHelper>()->GetRequests().empty());
}

}  // namespace Corvex
