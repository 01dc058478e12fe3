#include "game/state/PlayerTest.h"
#include "game/state/events/OnboardingPhase2ABTestSetting.h"

namespace Corvex {

TEST_F(PlayerTest, SwitchingToShortCitiesAndBackKeepsTheProgress) {
    OnboardingPhase2ABTestSetting& cities = GetProgress().GetOnboardingPhase2Settings();
    const auto read = [&] {   // returns the scores of each city
        std::vector<std::string> all;
        for (WorldSetting& world : GetProgress().GetWorlds()) {
            std::string& text = all.emplace_back();
            for (const LevelSetting& level : world.GetLevels()) text += fmt::format("{} ", level.GetMaxScore());
        }
        while (!all.empty() && all.back().find_first_not_of("0 ") == std::string::npos) all.pop_back();
        return all;
    };
    std::vector<ContentContainer::City> parts(5);   // the first city in three parts, and the other two cities
    for (int i = 0; i < 5; ++i) parts[i].cityId = i;
    GetConfiguration().contentContainer->shortCities = std::move(parts);
    for (int i = 0; i < 60; ++i) GetLevel(0, i).SetMaxScore(100 + i);
    for (int i = 0; i < 15; ++i) GetProgress().GetWorld(0).GetCollection().GetCollectables()[i].SetAmount(i + 1);
    GetLevel(1, 3).SetMaxScore(500);
    GetLevel(2, 4).SetMaxScore(600);
    GetProgress().SetMaxWorld(2);
    GetProgress().SetMaxLevel(5);
    GetProgress().UnlockProgressUpToMaxLevel();
    const auto before = read();

    cities.SetFromJsonDataLocally({{"onbPh2Event", true}});
    cities.MoveResults();
    EXPECT_EQ(GetProgress().GetMax(), (WorldLevelIndex{4, 5}));
    EXPECT_EQ(GetLevel(0, 19).GetMaxScore(), 119);
    EXPECT_EQ(GetLevel(1, 0).GetMaxScore(), 120);
    EXPECT_EQ(GetLevel(2, 19).GetMaxScore(), 159);
    EXPECT_EQ(GetLevel(3, 3).GetMaxScore(), 500);
    EXPECT_EQ(GetLevel(4, 4).GetMaxScore(), 600);
    EXPECT_EQ(GetProgress().GetWorld(2).GetCollection().GetCollectables()[4].GetAmount(), 15);

    cities.SetFromJsonDataLocally({{"onbPh2Event", false}});
    cities.MoveResults();
    EXPECT_EQ(GetProgress().GetMax(), (WorldLevelIndex{2, 5}));
    EXPECT_EQ(read(), before);
    EXPECT_EQ(GetProgress().GetWorld(0).GetCollection().GetCollectables()[14].GetAmount(), 15);
}

TEST_F(PlayerTest, PlayersWhoJoinTheTestGetShortCitiesAtOnce) {
    ContentContainer::City part;
    part.levelCount = 20;
    GetConfiguration().contentContainer->shortCities = {part};
    const auto countLevels = [] { return GetConfiguration().GetCity(0)->levelCount; };
    EXPECT_EQ(countLevels(), 60);
    DataFramework::Get<GameConfigBehaviour>()->GetExperimentConfiguration().UpdateContent(
        R"({"experiments": [{"experimentName": "074_Onboarding_Phase_2", "experimentGroup": "Short"}]})");
    EXPECT_EQ(countLevels(), 20);
}

}  // namespace Corvex
