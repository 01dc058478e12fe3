#include "engine/core/Clock.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Image.h"
#include "engine/graphics/Screen.h"
#include "engine/input/Input.h"
#include "engine/scene/World.h"
#include "game/audio/AudioController.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/LevelTest.h"
#include "game/play/controller/AutoPlayer.h"
#include "game/play/hud/GameUIManager.h"
#include "game/play/hud/PowerUpManager.h"
#include "game/play/hud/ScoreBehaviour.h"
#include "game/play/views/GameView.h"
#include "game/play/views/TileView.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/widgets/input/FastForward.h"

namespace Corvex::Zuzivaz {

using Popup::PopupManager;

using Layers = std::vector<std::vector<std::string>>;

struct Kind {
    const char* name;
    Layers layers;
    float timeToClear = 0;
    SpecialDefinition specials = {};

    friend void PrintTo(const Kind& kind, std::ostream* out) { *out << kind.name; }
};

class LevelKindTest : public LevelTest, public testing::WithParamInterface<Kind> {};

TEST_P(LevelKindTest, LevelCanBeWonByTaps) {
    LevelData data = DrawLevel(GetParam().layers);
    data.timeToClear = GetParam().timeToClear;
    data.specialDefinition = GetParam().specials;
    Start(data);
    PlayToWin();
    const auto score = controller->GetGameUI()->GetComponentInChildren<ScoreBehaviour>(true);
    StepUntil([&] { return score->GetScore() == static_cast<std::uint32_t>(GetModel().GetGameScore()); });
    LeaveWonLevel();
    StepUntil([this] { return starter->leaveType.has_value(); });
    EXPECT_EQ(starter->leaveType, LeaveLevelType::Win);
}

TEST_F(LevelTest, HudKeepsItsPicturesWhileTheLevelIsHidden) {
    const auto countPictures = [this] {
        return std::ranges::count_if(controller->GetGameUI()->GetComponentsInChildren<Engine::Image>(true),
                                     [](const auto& image) { return image->GetSprite() != nullptr; });
    };
    Start(DrawRow("aabb"));
    const auto before = countPictures();
    controller->GetObject().SetActive(false);
    controller->GetObject().SetActive(true);
    Start(DrawRow("aabb"));
    EXPECT_EQ(countPictures(), before);
}

TEST_F(LevelTest, BoardStaysInItsPlaceWhenTheScreenChanges) {
    Start(DrawRow("aabb"));
    PlayMove();
    WaitForPlayer();
    const Engine::Transform& board = *controller->GetView()->GetSpawnTransform();
    const Engine::Vector3 place = board.GetLocalPosition();
    for (const Engine::Vector2 size : {Engine::Vector2(320, 800), Engine::Canvas::referenceSize}) {
        Engine::Screen::SetSize(size);
        Step(0.1);
    }
    EXPECT_NEAR(board.GetLocalPosition().x, place.x, 0.001f) << "the remaining tiles must not move to the middle";
}

TEST_F(LevelTest, TwoFingersCanTakeAPairAtOnce) {
    Start(DrawRow("aabb"));
    const auto pair = GetModel().GetFaceLookupTable().AllPlayableMatchingTilesWithMatches().front();
    for (int finger : {0, 1}) {
        const Engine::Vector3 place = controller->FindTileView(*pair[finger])->GetTransform().GetPosition();
        Engine::Input::Press(Engine::Camera::GetMain()->WorldToScreen(place), finger);
    }
    Step();
    EXPECT_EQ(GetModel().GetAvailableTiles().size(), 2u);
}

TEST_F(LevelTest, TwoPeopleWhoTapTheSamePairGetIt) {
    for (const double later : {0.0, 0.05, 0.2, 0.45}) {   // seconds between their taps
        Start(DrawRow("aabb"));
        const auto pair = GetModel().GetFaceLookupTable().AllPlayableMatchingTilesWithMatches().front();
        for (const auto& tile : {pair[0], pair[1]}) {
            const Engine::Vector3 place = controller->FindTileView(*tile)->GetTransform().GetPosition();
            for (int finger : {0, 1}) {
                Engine::Input::Press(Engine::Camera::GetMain()->WorldToScreen(place), finger);
                if (finger == 0 && later > 0) Step(later);
            }
            Step(0.1);
            for (int finger : {0, 1}) Engine::Input::Release(Engine::Camera::GetMain()->WorldToScreen(place), finger);
            Step(0.1);
        }
        EXPECT_EQ(GetModel().GetAvailableTiles().size(), 2u) << later;
    }
}

TEST_F(LevelTest, TapOnTheSelectedTileDeselectsItUnlessItComesTooSoon) {
    Start(DrawRow("aabb"));
    Tap({0, 0, 0});
    Step(0.2);
    Tap({0, 0, 0});
    EXPECT_TRUE(GetModel().GetSelectedTile());
    Step(0.3);
    Tap({0, 0, 0});
    EXPECT_FALSE(GetModel().GetSelectedTile());
}

TEST_F(LevelTest, PausePopupLeadsToTheSettingsAndBack) {
    const auto waitFor = [this](std::string_view name) {
        StepUntil([=] { return PopupManager::GetInstance().GetCurrentPopupName() == name; });
        Step(1);
    };
    Start(DrawRow("aabb"));
    Tap({0, 0, 0});   // the clock starts with the first tap
    Engine::World::Get().SetFocus(false);
    waitFor("PopupPause");
    TapPopup("Panel/Settings");
    waitFor("PopupSettings");
    TapPopup("Panel/CloseButton");
    waitFor("PopupPause");
    TapPopup("Panel/ResumeCloseButton");
    waitFor("");
    PlayToWin();
}

// Levels react to two thumbs. But wet screens report touches that nobody has made, and these mustn't press anything in a popup.
TEST_F(LevelTest, PopupsFollowOnlyOneFinger) {
    const auto countFingers = [] {
        for (const int finger : {0, 1}) Engine::Input::Press({5, 5}, finger);
        Step(0.1);
        const auto count = Engine::Input::GetTouches().size();
        for (const int finger : {0, 1}) Engine::Input::Release({5, 5}, finger);
        Step(0.1);
        return count;
    };
    Start(DrawRow("aabb"));
    EXPECT_EQ(countFingers(), 2u);
    Tap({0, 0, 0});   // the pause menu only opens in levels that have begun
    Engine::World::Get().SetFocus(false);
    StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupPause"; });
    Step(1);
    EXPECT_EQ(countFingers(), 1u);
    TapPopup("Panel/ResumeCloseButton");
    StepUntil([] { return !PopupManager::GetInstance().HasOpenPopup(); });
    EXPECT_EQ(countFingers(), 2u);
}

TEST_F(LevelTest, TimeStandsStillDuringAPause) {
    Start(DrawRow("aabb"));
    EXPECT_TRUE(controller->IsFrozen()) << "before the first tap";
    Tap({0, 0, 0});
    EXPECT_FALSE(controller->IsFrozen());
    WaitForPlayer();
    controller->GetPowerUpManager()->OnPauseButtonPressed();
    Tap({4, 0, 0});
    EXPECT_TRUE(controller->IsFrozen()) << "after a tap just before the menu covers the tiles";
    StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupPause"; });
    Step(1);
    TapPopup("Panel/ResumeCloseButton");
    StepUntil([] { return !PopupManager::GetInstance().HasOpenPopup(); });
    Step(1);
    EXPECT_FALSE(controller->IsFrozen());
}

TEST_F(LevelTest, SoundButtonClicksWhenItTurnsSoundsOffOrOn) {
    Start(DrawRow("aabb"));
    Tap({0, 0, 0});
    Engine::World::Get().SetFocus(false);
    StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupPause"; });
    for (const bool isOn : {false, true}) {
        Step(3);
        TapPopup("Panel/Sound");
        Step(0.05);
        EXPECT_EQ(AudioController::GetInstance().GetSoundEnabled(), isOn);
        EXPECT_EQ(AudioController::GetInstance().GetCurrentSoundEffect(), SoundEffectType::UIButton) << isOn;
    }
}

TEST_F(LevelTest, TapFastForwardsTheAnimationsAtTheStartOfALevel) {
    const auto measure = [this](bool isImpatient) {
        GetPlayer().GetConsumables().HandleLevelQuit(LeaveLevelType::Win);
        controller->StartLevel(level, controller->GetLevelContext());
        Step(1);
        if (isImpatient) Engine::Input::Tap({375, 667});
        const double start = Engine::Clock::GetUnscaledTime();
        WaitForPlayer();
        return Engine::Clock::GetUnscaledTime() - start;
    };
    const auto measureOnSlowPhone = [&] {
        const Play::SlowPhone phone;
        return measure(false);
    };
    constexpr std::pair<BoostTypes, double> shows[] = {
        {BoostTypes::LuckyStreakUniqueExtraCombo, 3}, {BoostTypes::HighlightPlayableTiles, 2}};
    for (const auto& [boost, atLeast] : shows) {
        Start(DrawRow("aabb"), {boost});
        const double usual = measure(false);
        EXPECT_GT(usual, atLeast);
        EXPECT_LT(measure(true), 1);
        EXPECT_LT(measureOnSlowPhone(), usual + 1);
        EXPECT_EQ(Engine::Clock::GetScale(), 1);
    }
    PlayToWin();
}

// After "Play", the player's finger is above the power-ups.
TEST_F(LevelTest, TapsThatSpeedUpTheStartUseNoPowerUp) {
    Start(DrawRow("aabb"));
    const auto& bombs = GetPlayer().GetConsumables().GetGoodSetting(GoodType::PowerUpBomb);
    bombs->SetValue(1);
    GetPlayer().GetConsumables().HandleLevelQuit(LeaveLevelType::Win);
    controller->StartLevel(level, controller->GetLevelContext());
    Step(1);
    const auto tapBomb = [this] { TapAt(controller->GetPowerUpManager()->GetBomb()->GetTransform()); };
    tapBomb();
    WaitForPlayer();
    tapBomb();
    EXPECT_EQ(bombs->GetValue(), 1);
    Step(0.5);
    tapBomb();
    EXPECT_EQ(bombs->GetValue(), 0);
}

TEST_F(LevelTest, StormThatWinsTheLevelSkipsTheFlashlight) {
    Start(DrawLevel({{"GG..GG..aa..aa", "GG..GG..aa..aa"}}), {BoostTypes::Storm, BoostTypes::HighlightPlayableTiles});
    GetPlayer().GetConsumables().HandleLevelQuit(LeaveLevelType::Win);
    controller->StartLevel(level, controller->GetLevelContext());
    for (const auto& tile : GetModel().GetTiles<GoldenTileModel>()) tile->stormAffected = true;
    StepUntil([this] { return IsOver(); });
    bool isLit = false;
    StepUntil([&] {
        isLit |= controller->GetGameUI()->GetEffectsCamera()->IsEnabled();
        return PopupManager::GetInstance().GetCurrentPopupName() == "PopupWinCeremony";
    });
    EXPECT_FALSE(isLit) << "the flashlight appears while the tiles fly off";
    EXPECT_FALSE(FastForward::IsOffered());
    LeaveWonLevel();
}

TEST_F(LevelTest, AutoPlayerReplaysLogsAndWinsLevels) {
    Start({{"aa..bb..cc..aa", "aa..bb..cc..aa"}, {"bb..cc........", "bb..cc........"}});
    AutoPlayer& player = *controller->GetComponent<AutoPlayer>();
    player.replayLog = "tapped [TilePosition: X:4 Y:0 Z:1] and [TilePosition: X:8 Y:0 Z:0]";
    player.AutoPlay(1);
    StepUntil([this] { return GetModel().GetMatchesDone() == 1; });

    player.replayLog.clear();
    player.AutoPlay(4);
    StepUntil([this] { return IsOver(); });
    Step(1);
    EXPECT_EQ(GetModel().GetGameState(), GameState::Won);
    EXPECT_EQ(Engine::Clock::GetScale(), 1);

    Start(DrawRow("aabbccdd"));
    player.AutoPlay(4);
    Step();
    controller->QuitLevel();
    EXPECT_EQ(Engine::Clock::GetScale(), 1);
}

// Each tile takes two columns and two rows of letters. The second list is the layer on top of the first. The player makes
// random moves, so any moves must win these levels.
INSTANTIATE_TEST_SUITE_P(
    All, LevelKindTest,
    testing::Values(Kind{"Faces", {{"aabbcc", "aabbcc", "ccbbaa", "ccbbaa"}, {"..aa..", "..aa..", "..aa..", "..aa.."}}},
                    Kind{"Gold", {{"GGaabbGG", "GGaabbGG", "..aabb..", "..aabb.."}}},
                    Kind{"Teddies",
                         {{"aaEEbb", "aaEEbb", "ccEEcc", "ccEEcc"}, {"..bb..", "..bb..", "..aa..", "..aa.."}}},
                    Kind{"Trunks",
                         {{"TTTTTT..LL", "TTTTTT..LL", "TTTTTT..LL", "TTTTTT..LL"},
                          {"..aa....aa", "..aa....aa", "..bb....bb", "..bb....bb"}}},
                    Kind{"Time", {{"aabbccaa", "aabbccaa", "bbccddee", "bbccddee"}, {"..dd..ee", "..dd..ee"}}, 120},
                    Kind{"Stones",
                         {{"..cc....ee", "..cc....ee", "bbuubb..uu", "bbuubb..uu", "..cc....ee", "..cc....ee",
                           "ddnndd..nn", "ddnndd..nn", "ff......ff", "ff......ff"}}},
                    Kind{"Envelopes",
                         {{"..cc......", "..cc......", "bbzzbb..zz", "bbzzbb..zz", "..cc......", "..cc......",
                           "ddvvdd..vv", "ddvvdd..vv"}}},
                    Kind{"Specials",
                         {{"aa..HH..CC..aa", "aa..HH..CC..aa", "bb..cc..bb..cc", "bb..cc..bb..cc", "..BB......dd..dd",
                           "..BB......dd..dd"}},
                         0,
                         {.bombSpecials = 1, .hintSpecials = 1, .comboSpecials = 1}}));

}  // namespace Corvex::Zuzivaz
