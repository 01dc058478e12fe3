#include "engine/core/Clock.h"
#include "engine/graphics/Image.h"
#include "engine/scene/World.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/play/LevelTest.h"
#include "game/play/controller/AutoPlayer.h"
#include "game/play/hud/GameUIManager.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"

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

TEST_P(LevelKindTest, IsWonByTaps) {
    LevelData data = DrawLevel(GetParam().layers);
    data.timeToClear = GetParam().timeToClear;
    data.specialDefinition = GetParam().specials;
    Start(data);
    PlayToWin();
    LeaveWonLevel();
    StepUntil([this] { return starter->leaveType.has_value(); });
    EXPECT_EQ(starter->leaveType, LeaveLevelType::Win);
}

void PlayFromMap() {
    Engine::World::Get().LoadScene("MenuScene", true);
    while (!Engine::World::Get().FindComponent<LevelMapBehaviour>(true)) Engine::World::Get().Step(0.02);
    Engine::World::Get().FindComponent<LevelMapBehaviour>(true)->PlayCurrentLevel();
}

TEST_F(LevelTest, AWonLevelLeadsToTheNext) {
    PlayFromMap();
    StepUntil([this] { return !controller->GetBlockInput(); });
    EXPECT_EQ(GameController::GetCurrentAbsLevel(), 1);
    PlayToWin();
    LeaveWonLevel();
    StepUntil([this] { return !controller->GetBlockInput(); });
    EXPECT_EQ(GameController::GetCurrentAbsLevel(), 2);
    std::erase(errors, "No seed for winChance found!");   // none was measured yet
}

TEST_F(LevelTest, WhoHasNoLifeWaitsForTheNext) {
    UserConsumables& consumables = DataFramework::Get<UserDataBehaviour>()->GetConsumables();
    consumables.SetLastHeartAt(Engine::Clock::GetUtc());
    consumables.SetHearts(0);
    PlayFromMap();
    StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopUpNewHearts"; });
    Engine::Clock::Advance(consumables.GetHeartRespawnSeconds());
    StepUntil([this] { return !controller->GetBlockInput(); });
    EXPECT_EQ(GameController::GetCurrentAbsLevel(), 1);
    std::erase(errors, "No seed for winChance found!");   // none was measured yet
}

class GateTest : public LevelTest, public testing::WithParamInterface<int> {};

TEST_P(GateTest, OpensForWhoWinsTheLevelBeforeIt) {
    UserProgress& progress = DataFramework::Get<UserDataBehaviour>()->GetProgress();
    progress.SetMaxLevel(GetParam() - 1);
    for (int before = 0; before < GetParam() / 20 - 1; ++before) {
        progress.GetWorld(0).GetCollection().SetGateClaimed(before, true);
    }
    progress.GetLevel({0, GetParam() - 1}).Won(100, 1, GetParam(), false);
    PlayFromMap();
    StepUntil([this] { return !controller->GetBlockInput(); });
    EXPECT_EQ(GameController::GetCurrentAbsLevel(), GetParam() + 1);
    std::erase_if(errors, [](const std::string& error) {   // the levels before were never played
        return error.find("UserDataSelfRepair") != std::string::npos;
    });
}
INSTANTIATE_TEST_SUITE_P(WithinACityAndToTheNext, GateTest, testing::Values(20, 60));

TEST_F(LevelTest, KeepsItsPicturesWhileItIsLeft) {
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

TEST_F(LevelTest, PlaysByItself) {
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
}

// Twice the same letters make a row of tiles; the second list lies on the first.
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
                         {{"..cc....ff", "..cc....ff", "bbuubb..uu", "bbuubb..uu", "..cc....ff", "..cc....ff",
                           "ddnndd..nn", "ddnndd..nn"}}},
                    Kind{"Envelopes",
                         {{"..cc......", "..cc......", "bbzzbb..zz", "bbzzbb..zz", "..cc......", "..cc......",
                           "ddvvdd..vv", "ddvvdd..vv"}}},
                    Kind{"Specials",
                         {{"aa..HH..CC..aa", "aa..HH..CC..aa", "bb..cc..bb..cc", "bb..cc..bb..cc", "..BB......dd..dd",
                           "..BB......dd..dd"}},
                         0,
                         {.bombSpecials = 1, .hintSpecials = 1, .comboSpecials = 1}}),
    [](const auto& info) { return info.param.name; });

}  // namespace Corvex::Zuzivaz
