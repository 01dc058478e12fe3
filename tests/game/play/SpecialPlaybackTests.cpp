#include <algorithm>

#include "engine/graphics/Image.h"
#include "engine/scene/World.h"
#include "engine/text/Text.h"
#include "game/analytics/AnalyticsSpy.h"
#include "game/audio/AudioController.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/LevelTest.h"
#include "game/play/controller/DartMode.h"
#include "game/play/controller/Hints.h"
#include "game/play/controller/PowerUpPlayback.h"
#include "game/play/hud/GameUIManager.h"
#include "game/play/hud/GoalUI.h"
#include "game/play/hud/PossibleMatchIndicator.h"
#include "game/play/hud/ScoreBehaviour.h"
#include "game/play/hud/TimeEffects.h"
#include "game/play/views/ComboDroplet.h"
#include "game/play/views/GameView.h"
#include "game/play/views/TileView.h"
#include "game/play/views/TileViewComponents.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex::Zuzivaz {

class SpecialPlaybackTest : public LevelTest {
protected:
    void Dart(TilePosition target) {
        controller->OnSpecialButtonClicked(SpecialType::Dart);
        WaitForPlayer();
        Tap(target);
        WaitForPlayer();
        Step(2);
    }
    template <class Effect>
    void ExpectSpecialCameraDuring() {
        const auto isThere = [] { return static_cast<bool>(Engine::World::Get().FindComponent<Effect>()); };
        StepUntil(isThere);
        for (Step(); isThere(); Step()) ASSERT_TRUE(controller->GetGameUI()->GetEffectsCamera()->IsEnabled());
    }
};

TEST_F(SpecialPlaybackTest, ViewsMatchTheBoardAfterStormsOfAnySize) {
    for (const int matches : {1, 12}) {
        Start(DrawRow("aa" + std::string(2 * matches, 'b')));
        StormSpecialResult storm;
        const auto tiles = GetModel().GetFaceLookupTable().AllPlayableMatchingTilesWithMatches().back();
        for (std::size_t i = 0; i < tiles.size(); i += 2) {
            storm.matchResults.push_back(GetModel().MatchTiles(tiles[i], tiles[i + 1], false));
        }
        ASSERT_EQ(std::ssize(storm.matchResults), matches);
        controller->GetPowerUps().PlaySpecialResult(storm);
        StepUntil([this] { return !controller->GetPowerUps().IsPlayingStormEffects(); });
        Step(2);
        ExpectViewsAgree();
    }
}

TEST_F(SpecialPlaybackTest, DartAlsoRemovesThePartnerOnceThatIsFree) {
    // The target lies on its partner, so the partner is free as soon as the target is gone.
    Start({{"aa..bb..bb", "aa..bb..bb"}, {"aa........", "aa........"}});
    Dart({0, 0, 1});
    EXPECT_EQ(GetModel().GetAvailableTiles().size(), 2);
    ExpectViewsAgree();

    // Another tile covers the partner. So the partner stays, with a dart in it.
    Start({{"aa..aa..bb", "aa..aa..bb"}, {"bb........", "bb........"}});
    Dart({4, 0, 0});
    EXPECT_EQ(GetModel().GetAvailableTiles().size(), 3);
    const auto partner = (*controller->GetView())[{0, 0, 0}];
    EXPECT_TRUE(partner->IsCracked());
    ExpectViewsAgree();
    PlayToWin();
}

TEST_F(SpecialPlaybackTest, DartCanWinTheLevel) {
    Start(DrawRow("aa"));
    Dart({0, 0, 0});
    StepUntil([] { return Popup::PopupManager::GetInstance().GetCurrentPopupName() == "PopupWinCeremony"; });
}

TEST_F(SpecialPlaybackTest, DartHasSoundsForFlyingAndHitting) {
    // GetCurrentSoundEffect() also returns None when an earlier sound ends. So sounds are off until the dart flies.
    AudioController& audio = AudioController::GetInstance();
    audio.SetSoundEnabled(false);
    Start(DrawRow("aabb"));
    controller->OnSpecialButtonClicked(SpecialType::Dart);
    WaitForPlayer();
    Tap({0, 0, 0});
    audio.SetSoundEnabled(true);
    const auto tile = (*controller->GetView())[{0, 0, 0}];
    for (const auto heard : {SoundEffectType::DartFly, SoundEffectType::DartTileBreak}) {
        StepUntil([&] { return audio.GetCurrentSoundEffect() == heard; });
        EXPECT_EQ(tile->GetMarkedAsDestroyed(), heard == SoundEffectType::DartTileBreak);
    }
}

TEST_F(SpecialPlaybackTest, TilesFreedByADartAreCountedBeforeAShuffle) {
    Start({{"EEEE......aa", "EEEE......aa"}, {"ccaacc......", "ccaacc......"}});
    Dart({10, 0, 0});
    const int teddies = GetModel().GetTeddyGoalTilesLeft(), score = GetModel().GetGameScore();
    controller->OnSpecialButtonClicked(SpecialType::Shuffle);
    WaitForPlayer();
    EXPECT_EQ(GetModel().GetTeddyGoalTilesLeft(), teddies - 1);
    EXPECT_GT(GetModel().GetGameScore(), score);
    EXPECT_EQ(controller->GetGameUI()->GetComponentInChildren<ScoreBehaviour>()->GetScore(), GetModel().GetGameScore());
    ExpectViewsAgree();
}

TEST_F(SpecialPlaybackTest, HintContinuesAfterADart) {
    for (const TilePosition target : {TilePosition{2, 0, 0}, TilePosition{16, 0, 0}}) {   // a teddy, and a normal tile
        Start(DrawLevel({{"aaEEaa..ccEEcc..bb..bb", "aaEEaa..ccEEcc..bb..bb"}}));
        controller->OnSpecialButtonClicked(SpecialType::Hint);
        WaitForPlayer();
        Dart(target);
        EXPECT_FALSE(controller->GetHints().GetCurrentTiles().empty());
    }
}

TEST_F(SpecialPlaybackTest, HintGlowsAgainWhenTheDartIsPutAway) {
    Start(DrawRow("aabbcc"));
    controller->OnSpecialButtonClicked(SpecialType::Hint);
    WaitForPlayer();
    const TileList hinted = controller->GetHints().GetCurrentTiles();
    const auto isGlowing = [this](const TileRef& tile) {
        return controller->FindTileView(*tile)->GetComponents().hintRenderer->GetObject().IsActive();
    };
    controller->OnSpecialButtonClicked(SpecialType::Dart);
    Step(2);
    EXPECT_TRUE(std::ranges::none_of(hinted, isGlowing)) << "while the player aims";
    controller->OnSpecialButtonClicked(SpecialType::Dart);
    Step(2);
    EXPECT_EQ(controller->GetHints().GetCurrentTiles(), hinted);
    EXPECT_TRUE(std::ranges::all_of(hinted, isGlowing));
}

TEST_F(SpecialPlaybackTest, HintMovesOnIfAStormTakesItsTiles) {
    Start(DrawRow("aabbccdd"));
    controller->OnSpecialButtonClicked(SpecialType::Hint);
    WaitForPlayer();
    const TileList hinted = controller->GetHints().GetCurrentTiles();
    ASSERT_EQ(hinted.size(), 2u);
    const auto get = [&](int i) { return std::static_pointer_cast<MatchableTileModel>(hinted[i]); };
    StormSpecialResult storm;
    storm.matchResults.push_back(GetModel().MatchTiles(get(0), get(1), false));
    controller->GetPowerUps().PlaySpecialResult(storm);
    StepUntil([this] { return !controller->GetPowerUps().IsPlayingStormEffects(); });
    EXPECT_EQ(controller->GetHints().GetCurrentTiles().size(), 2u);
    for (const TileRef& tile : controller->GetHints().GetCurrentTiles()) EXPECT_FALSE(tile->IsCleared());
}

TEST_F(SpecialPlaybackTest, HintGoesOnWhenThePlayerHasTakenItsSpecialTile) {
    Start({{"aa..aa", "aa..aa"}, {"CC....", "CC...."}});   // a combo tile covers the only pair
    const TileList& hinted = controller->GetHints().GetCurrentTiles();
    controller->OnSpecialButtonClicked(SpecialType::Hint);
    WaitForPlayer();
    EXPECT_EQ(hinted.size(), 1u);
    Tap({0, 0, 1});
    WaitForPlayer();
    EXPECT_EQ(hinted.size(), 2u);
}

TEST_F(SpecialPlaybackTest, HintForGivenFacesWaitsUntilTwoAreFree) {
    Start({{"pp..qq..bb", "pp..qq..bb"}, {"....bb....", "....bb...."}});
    controller->GetPowerUps().PlaySpecialResult(HintSpecialResult{1, {FaceType::FlowersPlum, FaceType::FlowersBamboo}});
    EXPECT_TRUE(controller->GetHints().GetCurrentTiles().empty());
    Tap({4, 0, 1});
    Tap({8, 0, 0});
    WaitForPlayer();
    EXPECT_EQ(controller->GetHints().GetCurrentTiles().size(), 2);
}

TEST_F(SpecialPlaybackTest, GoalCountsEachPairOfABomb) {
    Start(DrawRow("aabbccddeepp"));
    const auto getGoal = [this] {
        return controller->GetGameUI()->GetComponentInChildren<Goal>()->GetComponentInChildren<Engine::Text>()->GetText();
    };
    std::vector<std::string> shown = {getGoal()};
    controller->OnSpecialButtonClicked(SpecialType::Bomb);
    const std::size_t pairs = (12 - GetModel().GetAvailableTiles().size()) / 2;
    ASSERT_GT(pairs, 1u);
    do {
        Step();
        if (getGoal() != shown.back()) shown.push_back(getGoal());
    } while (controller->GetBlockInput());
    EXPECT_EQ(shown.size(), 1 + pairs) << shown.back();
}

TEST_F(SpecialPlaybackTest, AnalyticsCountOnlyThrownDarts) {
    using namespace AnalyticsDataDispatching;
    const AnalyticsSpy analytics(*DataFramework::Get<AnalyticsDataDispatcher>());
    Start(DrawRow("aabb"));
    for (const bool isThrown : {false, true}) {
        controller->OnSpecialButtonClicked(SpecialType::Dart);
        WaitForPlayer();
        if (isThrown) Tap({0, 0, 0});
        controller->GetDart().End();
    }
    WaitForPlayer();
    controller->QuitLevel();
    const std::string round = ToText(*analytics.Get("LevelCancelled").at(0));
    EXPECT_NE(round.find("level.dartPowerUpsUsed=1 "), std::string::npos) << round;
}

TEST_F(SpecialPlaybackTest, EffectsStayVisibleUntilTheyReachTheBar) {
    LevelData timed = DrawLevel({{"CC..II..aa..bb..aa..bb", "CC..II..aa..bb..aa..bb"}});
    timed.timeToClear = 100;
    Start(timed);
    Tap({0, 0, 0});
    Step(28.5);   // the combo is about to end
    Tap({4, 0, 0});
    ExpectSpecialCameraDuring<TimeEffect>();

    Start(timed);
    Tap({0, 0, 0});
    WaitForPlayer();
    controller->OnSpecialButtonClicked(SpecialType::Shuffle);
    WaitForPlayer();
    ExpectSpecialCameraDuring<ComboDroplet>();
    EXPECT_FALSE(controller->GetGameUI()->GetEffectsCamera()->IsEnabled());
}

TEST_F(SpecialPlaybackTest, NumberOfMatchesIsUpdatedAfterASpecialTile) {
    Start({{"aa..aa..bb..bb", "aa..aa..bb..bb"}, {"HH............", "HH............"}});
    const auto text = controller->GetGameUI()->GetPossibleMatchIndicator()->GetComponentInChildren<Engine::Text>(true);
    EXPECT_EQ(text->GetText(), "1");
    Tap({0, 0, 1});
    WaitForPlayer();
    EXPECT_EQ(text->GetText(), "2");
}

// The flashlight dims blocked tiles. The mark of a selected tile only appears when the tile is bright again.
TEST_F(SpecialPlaybackTest, PowerUpAlsoDeselectsATileWhoseMarkIsYetToAppear) {
    Start(DrawLevel({{"aabbaa..bb..cc..cc", "aabbaa..bb..cc..cc"}}), {BoostTypes::HighlightPlayableTiles});
    const auto freeTile = (*controller->GetView())[{2, 0, 0}];
    for (const TilePosition position : {TilePosition(0, 0, 0), TilePosition(4, 0, 0), TilePosition(2, 0, 0)}) Tap(position);
    controller->OnSpecialButtonClicked(SpecialType::Hint);
    Step(1);
    EXPECT_FALSE(freeTile->IsSelected());
}

TEST_F(SpecialPlaybackTest, ComboTileMultipliesTheScoreAsLongAsTheCounterShows) {
    Start(DrawLevel({{"CC..aa..aa..bb..bb", "CC..aa..aa..bb..bb"}}));
    const GameUIManager& ui = *controller->GetGameUI();
    const auto score = ui.GetComponentInChildren<ScoreBehaviour>();
    const auto ring = ui.GetObject().Find("Screen/Top/Combo/Ring")->GetComponent<Engine::Image>();
    Tap({0, 0, 0});
    StepUntil([&] { return ring->GetFillAmount() > 0.9f; });
    StepUntil([&] { return ring->GetFillAmount() < 0.01f; }, /*atMost=*/60);
    PlayMove();
    EXPECT_EQ(score->GetScore(), ComboCounterModel::MaxMultiplier * GameModel::BaseScore);
}

// The player can't tap while teddies leave the board. That must not end their combo.
TEST_F(SpecialPlaybackTest, ComboWaitsUntilThePlayerCanTap) {
    constexpr auto startsAtFour = BoostTypes::LuckyStreakUniqueExtraCombo;
    const std::string teddies(16, 'E');   // eight of them, which need longer than the combo lasts
    const std::string row = "aa" + teddies + "aa..bbEEbb..cc..cc";
    Start(DrawLevel({{row, row}}), {startsAtFour});
    Tap({0, 0, 0});
    Tap({18, 0, 0});
    WaitForPlayer();
    Tap({30, 0, 0});
    Tap({34, 0, 0});
    EXPECT_EQ(GetModel().GetComboCounterModel().GetMultiplier(), 6);
}

// After a storm, the player's other boosters need some time before the first tap.
TEST_F(SpecialPlaybackTest, ComboOfAStormLastsUntilThePlayerCanTap) {
    Start(DrawRow("aabbbbccccddddeeeeppppssss"), {BoostTypes::Storm, BoostTypes::HighlightPlayableTiles});
    GetPlayer().GetConsumables().HandleLevelQuit(LeaveLevelType::Win);
    controller->StartLevel(level, controller->GetLevelContext());
    for (const auto& tile : GetModel().GetTiles<FaceTileModel>()) tile->stormAffected = tile->GetFaceType() != FaceType::Dots1;
    Step(1);
    WaitForPlayer();
    EXPECT_EQ(GetModel().GetMatchesDone(), 12);
    ComboCounterModel& combo = GetModel().GetComboCounterModel();
    combo.SubtractPassedTime();
    EXPECT_GT(combo.GetMultiplier(), 1);
}

TEST_F(SpecialPlaybackTest, InputIsBlockedWhileTilesAreShuffled) {
    Start(DrawRow("oooo"));
    controller->OnSpecialButtonClicked(SpecialType::Shuffle);
    EXPECT_TRUE(controller->IsFrozen() && controller->GetBlockInput());
    WaitForPlayer();
    EXPECT_FALSE(controller->IsFrozen());
    EXPECT_EQ(GetModel().GetAvailableTiles().size(), 4);
    ExpectViewsAgree();
    PlayToWin();
}

}  // namespace Corvex::Zuzivaz
