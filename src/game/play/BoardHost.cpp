#include "engine/scene/Component.h"
#include "engine/scene/ComponentTypes.h"
#include "game/board/model/IBoardHost.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/Challenges.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/events/OnboardingPhase2ABTestSetting.h"
#include "game/state/events/PlainEventSettings.h"
#include "game/state/events/SuperBoosterSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/tutorials/FTUEManager.h"

namespace Corvex::Zuzivaz {

// Gives the code in src/game/board access to the configuration and to the player's progress.
class BoardHost : public Engine::Component, public IBoardHost {
public:
    GameConfigurationWrapper& GetConfiguration() const override {
        return *DataFramework::Get<GameConfigBehaviour>()->GetGameConfiguration();
    }
    bool UsesBlacklist() const override {
        return FindConfigValue(&ConfigurationDelta::useBlacklist, IsTrue()).value_or(false);
    }

    const DifficultyParamsEvent* GetDifficultyParams() const override {
        return GetProgress().GetEvent<DifficultyParamsSetting>().GetCurrentConfig();
    }
    bool IsInLevelDifficultyExperiment() const override {
        return GetProgress().GetEvent<LevelDifficultyABTestSetting>().GetCurrentConfig();
    }
    bool IsInOnboardingPhase2() const override { return GetProgress().GetOnboardingPhase2Settings().DecideIfCitiesAreShort(); }
    const SuperBooster* GetSuperBooster() const override {
        return GetProgress().GetEvent<SuperBoosterSetting>().GetCurrentConfig();
    }
    bool IsSuperBoosterActiveForBombs() const override {
        return GetProgress().GetEvent<SuperBoosterSetting>().IsActivatedForBooster("Bomb");
    }
    float ActivateSuperBoosterAndDrawWinChanceGain() override {
        return GetProgress().GetEvent<SuperBoosterSetting>().DrawDifficultyModifier();
    }

    WorldLevelIndex GetHighestLevel() const override { return GetProgress().GetMax(); }
    int GetWinCount(WorldLevelIndex level) const override { return GetProgress().GetLevel(level).GetWinCount(); }
    int GetLastLevelWithoutDailyChallenges() const override { return Challenges::GetMinDailyChallengesAbsLevelIndex(); }
    int GetEndOfContentTournamentId() const override { return GetProgress().GetEOCWorld().GetEnteredTournamentId().GetValue(); }
    int GetEndOfContentLevelIndex() const override { return GetProgress().GetEOCWorld().GetEOCLevelIndex().GetValue(); }

    bool HasTutorial(BoardTutorial tutorial, WorldLevelIndex level) const override {
        return FTUEManager::GetInstance()->GetData().HasFTUE(GetName(tutorial), level);
    }
    WorldLevelIndex GetTutorialLevel(BoardTutorial tutorial) const override {
        return FTUEManager::GetInstance()->GetData().GetLevelIndex(GetName(tutorial));
    }

private:
    static UserProgress& GetProgress() { return DataFramework::Get<UserDataBehaviour>()->GetProgress(); }
    static std::string GetName(BoardTutorial tutorial) { return Engine::ToName(tutorial) + "FTUE"; }
};

REGISTER_COMPONENT(BoardHost)

}  // namespace Corvex::Zuzivaz
