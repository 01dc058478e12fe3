#include "game/Play.h"
#include "game/Prices.h"
#include "game/accounts/PhonesTest.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/popups/framework/PopupManager.h"
#include "game/tournaments/eoc/CruiseShop.h"
#include "game/tournaments/eoc/PopupEOCRanking.h"
#include "game/tournaments/eoc/PopupHallOfFame.h"

namespace Corvex::Zuzivaz {

using Popup::PopupManager;

// A player at the end of all cities, with the built-in backend.
class BeyondTheLastCityTest : public PhonesTest {
protected:
    BeyondTheLastCityTest() {
        Use("phone");
        GetPlayer().GetProgress().SetMaxLevel(59);
        Sync();
    }
    template <class T>
    static void Open() {
        PopupManager::GetInstance().ShowPopup<T>();
        Play::For(1.5);
    }
    template <class T>
    static std::vector<Engine::Handle<T>> GetRows(std::string_view path) {
        const auto parent = Play::Find(path);
        return parent ? parent->GetComponentsInChildren<T>() : std::vector<Engine::Handle<T>>();
    }
};

TEST_F(BeyondTheLastCityTest, BoxCostsItsShellsOnce) {
    const int price = GetPriceOf("mysteryMedium").shells;
    UserConsumables& owned = GetPlayer().GetConsumables();
    const int gold = owned.GetGold();
    owned.SetShell(price + 1);
    Open<PopupEOCCruiseShop>();
    const std::string buy = "PopupEOCCruiseShop/Panel/Mystery/Boxes/CruiseShopItem/Buy";
    Play::Tap(buy);
    Play::Until([] { return PopupManager::GetInstance().GetCurrentPopupName() == "GiftEffect"; });
    EXPECT_EQ(owned.GetShell(), 1);
    EXPECT_EQ(owned.GetGold(), gold + GetGoldIn("mysteryMedium"));

    PopupManager::GetInstance().ClosePopup();
    Play::For(1.5);
    Play::Tap(buy);
    Play::For(1.5);
    EXPECT_EQ(PopupManager::GetInstance().GetCurrentPopupName(), "PopupMessage");
    EXPECT_EQ(owned.GetShell(), 1);
}

// Players can tap anywhere to open and close a box that they have bought.
TEST_F(BeyondTheLastCityTest, TapsThatCloseABoxBuyNoOther) {
    UserConsumables& owned = GetPlayer().GetConsumables();
    owned.SetShell(1000);
    Open<PopupEOCCruiseShop>();
    const std::string buy = "PopupEOCCruiseShop/Panel/Mystery/Boxes/CruiseShopItem/Buy";
    Play::Tap(buy);
    Play::Until([] { return PopupManager::GetInstance().GetCurrentPopupName() == "GiftEffect"; });
    const int shells = owned.GetShell();
    Play::Until([&] {
        Play::Tap(buy);
        return PopupManager::GetInstance().GetCurrentPopupName() != "GiftEffect";
    });
    // Taps for half a second more. On a slow phone, these are fewer taps.
    for (const double end = Engine::Clock::GetTime() + 0.55; Engine::Clock::GetTime() < end;) Play::Tap(buy);
    Play::For(1);
    EXPECT_EQ(owned.GetShell(), shells);
}

TEST_F(BeyondTheLastCityTest, RemovedBoxCausesAMessage) {
    GetPlayer().GetConsumables().SetShell(GetPriceOf("mysteryMedium").shells);
    Open<PopupEOCCruiseShop>();
    GetConfiguration().products.clear();
    Play::Tap("PopupEOCCruiseShop/Panel/Mystery/Boxes/CruiseShopItem/Buy");
    Play::Until([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupMessage"; });
}

TEST_F(BeyondTheLastCityTest, RewardsAreShownForEachRank) {
    EOCTournament::Get().UpdateTournamentData(GetConfiguration().GetTournament(TournamentTypes::UserEOC));
    Open<PopupEOCInfo>();
    std::string ranks;
    for (const auto& row : GetRows<EOCRankInfo>("PopupEOCInfo/Panel/Ranks")) {
        const auto text = row->GetObject().Find("Ranks");
        ranks += text->IsActive() ? text->GetComponent<Engine::Text>()->GetText() + " " : "medal ";
    }
    EXPECT_EQ(ranks, "medal 2.-10. 11.-50. 51.+ ");
}

TEST_F(BeyondTheLastCityTest, LevelsAreHarderForHigherRanks) {
    TournamentHandler& tournament = EOCTournament::Get();
    tournament.UpdateTournamentData(GetConfiguration().GetTournament(TournamentTypes::UserEOC));
    EXPECT_FLOAT_EQ(EOCTournament::GetDifficulty(), 1) << "without a rank";
    for (const auto& [rank, difficulty] : {std::pair(0, 1.6f), std::pair(20, 1.2f), std::pair(70, 1.0f)}) {
        LeaderboardRanking ranking;
        ranking.ownEntry.emplace().rank = rank;
        tournament.TakeLeaderboard(ranking);
        EXPECT_FLOAT_EQ(EOCTournament::GetDifficulty(), difficulty) << rank;
    }
}

TEST_F(BeyondTheLastCityTest, EndOfTheTournamentDoesNotLookLikeALostConnection) {
    Open<PopupEOCRanking>();
    TournamentHandler& tournament = EOCTournament::Get();
    tournament.ResetRankingInfo();   // as at the end
    TournamentHandler::stateChanged(tournament);
    const Engine::SceneObject& popup = PopupManager::GetInstance().GetCurrentPopup()->GetObject();
    EXPECT_FALSE(popup.Find("Panel/Offline")->IsActiveSelf());
    EXPECT_TRUE(popup.Find("Panel/Spinner")->IsActiveSelf());
    Play::For(1.5);
    EXPECT_FALSE(popup.Find("Panel/Spinner")->IsActiveSelf());
}

TEST_F(BeyondTheLastCityTest, HallOfFameShowsEarlierWinners) {
    Open<PopupHallOfFame>();
    Play::Until([] { return !GetRows<HallOfFameUserItem>("PopupHallOfFame/Panel/Winners/View/Rows").empty(); });
    EXPECT_FALSE(Play::IsShown("PopupHallOfFame/Panel/Spinner"));
}

}  // namespace Corvex::Zuzivaz
