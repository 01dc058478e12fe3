#include <algorithm>
#include <set>

#include "engine/graphics/Canvas.h"
#include "engine/graphics/Screen.h"
#include "engine/ui/ScrollView.h"
#include "game/accounts/PhonesTest.h"
#include "game/backend/BackendTroubles.h"
#include "game/board/DrawnLevel.h"
#include "game/board/content/LevelContext.h"
#include "game/logins/FBHandler.h"
#include "game/play/popups/entry/PopupPlay.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/friends/FBFriendsRanking.h"
#include "game/popups/friends/InterfaceFBItem.h"
#include "game/tutorials/EntryTutorials.h"
#include "game/tutorials/FTUEManager.h"

namespace Corvex::Zuzivaz {

using Popup::PopupManager;

// Lena has friends in the game, and opens a level that she has won.
class LevelRankingTest : public PhonesTest {
protected:
    LevelRankingTest() {
        Engine::Screen::SetSize(Engine::Canvas::referenceSize);
        Use("phone");
        Win(20);
        LoginTroubles::Get().person = "lena";
        DataFramework::Get<FBHandler>()->Login([] {}, [] {}, [] {});
        Play::Until([] { return DataFramework::Get<FBHandler>()->GetFriendsCount() == 4; });
        Play::For(3);
    }
    ~LevelRankingTest() override { BackendTroubles::Get() = {}; }

    static std::shared_ptr<LevelData> MakeLevel(int index) {
        const auto level = std::make_shared<LevelData>(DrawLevel({{"aa..aa..", "aa..aa.."}}));
        level->Init(0.5f, {0, index}, index + 1);
        return level;
    }
    static void Open(int index, std::shared_ptr<LevelContext> context = std::make_shared<LevelContext>(), double seconds = 5) {
        hasPlayed = false;
        PlayPUData data;
        data.level = MakeLevel(index);
        data.levelNumber = std::to_string(index + 1);
        data.levelContext = std::move(context);
        data.onPlay = [](auto&&...) { hasPlayed = true; };
        PopupManager::GetInstance().ShowPopup<PopupPlay>(Popup::OpenFlags::None, data);
        Play::For(seconds);
    }
    static inline bool hasPlayed = false;
    static std::vector<Engine::Handle<InterfaceFBItem>> GetCards() {
        return PopupManager::GetInstance().GetFBFriendsRanking()->GetComponentsInChildren<InterfaceFBItem>();
    }
    static void LookThrough() {   // scrolls to the end, because cards are only created when they come into view
        const auto view = PopupManager::GetInstance().GetFBFriendsRanking()->GetComponentInChildren<Engine::ScrollView>();
        for (float share = 0; share <= 1; share += 0.05f) {
            view->SetNormalizedPosition({share, 0});
            Play::For(Play::frame);
        }
    }
    static std::vector<std::string> GetFriends() {
        std::vector<std::string> names;
        for (const auto& card : GetCards()) {
            if (card->GetEntry().isFriend) names.push_back(card->GetEntry().profileName);
        }
        std::ranges::sort(names);
        return names;
    }
};

TEST_F(LevelRankingTest, RankingShowsThePlayerFriendsAndOthers) {
    GetPlayer().GetProgress().GetLevel({0, 10}).SetMaxScore(1);   // the player has the lowest score
    Open(10);
    const auto cards = GetCards();
    ASSERT_EQ(cards.size(), 20u);
    EXPECT_EQ(GetFriends(), (std::vector<std::string>{"Aisha", "Marco", "Sofia"}));   // Tom hasn't reached this level
    EXPECT_TRUE(std::ranges::is_sorted(cards, std::greater(), [](const auto& card) { return card->GetEntry().score; }));
    EXPECT_TRUE(cards.back()->GetEntry().isOwn);
    EXPECT_EQ(std::ranges::count_if(cards, [](const auto& card) { return card->GetEntry().IsMine(); }), 1);

    Play::Tap(cards.back()->GetTransform());   // the ranking has scrolled to this card
    Play::For(2);
    EXPECT_EQ(PopupManager::GetInstance().GetCurrentPopupName(), "PopupUserProfile");
}

// This level explains its envelopes when it starts. The lesson has to wait until then.
TEST_F(LevelRankingTest, LessonOfTheLevelGoesOnAfterALookAtAProfile) {
    FTUEManager& tutorials = *FTUEManager::GetInstance();
    tutorials.areTutorialsEnabled = true;
    Open(21);
    ASSERT_TRUE(tutorials.IsRunningFTUE<StoneFTUE>());
    Play::Tap(GetCards().front()->GetTransform());
    Play::For(2);
    Play::Tap("PopupUserProfile/Panel/CloseButton");
    Play::For(1);
    Play::Tap("PopupPlay/Panel/Play");
    Play::For(1);
    EXPECT_TRUE(hasPlayed);
    EXPECT_TRUE(tutorials.IsRunningFTUE<StoneFTUE>());
    tutorials.EndFTUE();
    tutorials.areTutorialsEnabled = false;
}

TEST_F(LevelRankingTest, ProfileDoesNotOpenAfterStartingTheLevel) {
    Open(10);
    Play::Tap(GetCards().back()->GetTransform());
    Play::For(0.05);
    Play::Tap("PopupPlay/Panel/Play");
    Play::For(2);
    EXPECT_NE(Play::IsShown("PopupUserProfile"), hasPlayed);
}

TEST_F(LevelRankingTest, PlayersWithTheSameScoreComeAfterThePlayer) {
    Open(10);
    LookThrough();
    const int best = GetCards().front()->GetEntry().score;
    // The player has never won this level.
    EXPECT_FALSE(std::ranges::any_of(GetCards(), [](const auto& card) { return card->GetEntry().isOwn; }));
    PopupManager::GetInstance().GetFBFriendsRanking()->Init(MakeLevel(10), best);
    Play::For(2);
    EXPECT_LT(GetCards().size(), 8u);
    LookThrough();
    EXPECT_EQ(GetCards().size(), 21u);   // all players are known, so no new request is needed
    EXPECT_TRUE(GetCards().front()->GetEntry().isOwn);
}

TEST_F(LevelRankingTest, AnswerForAnotherLevelIsIgnored) {
    Open(10);
    const auto strip = PopupManager::GetInstance().GetFBFriendsRanking();
    strip->Init(MakeLevel(11), 0);
    strip->Init(MakeLevel(12), 7);
    Play::For(4);
    LookThrough();
    ASSERT_EQ(GetCards().size(), 20u);
    std::set<std::string> ids;
    for (const auto& card : GetCards()) ids.insert(card->GetEntry().userId);
    EXPECT_EQ(ids.size(), 20u);
}

TEST_F(LevelRankingTest, FriendsAreShownIfTheBackendDoesNotAnswer) {
    BackendTroubles::Get().lost = 1;
    Open(10);
    Play::For(15);
    EXPECT_EQ(GetCards().size(), 3u);
    EXPECT_EQ(GetFriends().size(), 3u);
}

TEST_F(LevelRankingTest, RankingFitsTheWindow) {
    Open(10);
    const auto& strip = PopupManager::GetInstance().GetFBFriendsRanking()->GetTransform();
    for (const Engine::Vector2 size : {Engine::Vector2{1600, 1200}, Engine::Canvas::referenceSize}) {
        Engine::Screen::SetSize(size);
        Play::For(0.5);
        const float screen = PopupManager::GetInstance().GetPopupParent().GetSize().x;
        EXPECT_NEAR(strip.GetSize().x, screen, 25);
    }
}

// On screens with a notch, the popup is scaled down. Its ranking must still reach both edges of the screen.
TEST_F(LevelRankingTest, RankingSlidesInAndReachesBothEdgesBelowANotch) {
    const Engine::Vector2 screen = Engine::Canvas::referenceSize;
    Engine::Screen::SetSafeArea({{0, 0}, screen - Engine::Vector2(0, 250)});
    PopupManager::GetInstance().ResizeUI();
    Open(10, std::make_shared<LevelContext>(), 0);
    bool hasSlid = false;
    for (int frame = 0; frame < 200; ++frame) {
        Play::For(Play::frame);
        hasSlid |= !GetCards().empty() && GetCards().front()->GetTransform().GetAnchoredPosition().x > 1;
    }
    const float scale = PopupManager::GetInstance().GetPopup<PopupPlay>()->GetTransform().GetLocalScale().x;
    EXPECT_LT(scale, 0.95f);
    EXPECT_NEAR(PopupManager::GetInstance().GetFBFriendsRanking()->GetTransform().GetSize().x * scale, screen.x, 25);
    EXPECT_TRUE(hasSlid);
    Engine::Screen::SetSafeArea({});
}

TEST_F(LevelRankingTest, LevelsBeyondTheMapHaveNoRanking) {
    Open(10);
    PopupManager::GetInstance().ClosePopup();
    Play::For(2);
    const auto endless = std::make_shared<EOCLevelContext>();
    endless->levelNumber = 7;
    Open(10, endless);
    EXPECT_FALSE(Play::IsShown("PopupPlay/Panel/Ranking"));
    EXPECT_TRUE(GetCards().empty());
}

}  // namespace Corvex::Zuzivaz
