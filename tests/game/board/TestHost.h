#pragma once

#include <optional>

#include "game/board/model/IBoardHost.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/config/liveops/CorvexEvent.h"

namespace Corvex::Zuzivaz {

// Provides the configuration for all boards that are built during its lifetime.
struct TestHost : IBoardHost {
    mutable GameConfigurationWrapper configuration;
    ConsumablesConfiguration& consumables = configuration.consumablesConfiguration;
    std::optional<DifficultyParamsEvent> difficultyParams;
    std::optional<SuperBooster> superBooster;
    bool isSuperBoosterActiveForBombs = false;
    bool usesBlacklist = false;
    bool isInLevelDifficultyExperiment = false;
    WorldLevelIndex highestLevel;
    int endOfContentLevel = 0;

    TestHost() { Set(this); }
    ~TestHost() override { Set(nullptr); }

    GameConfigurationWrapper& GetConfiguration() const override { return configuration; }
    bool UsesBlacklist() const override { return usesBlacklist; }
    const DifficultyParamsEvent* GetDifficultyParams() const override {
        return difficultyParams ? &*difficultyParams : nullptr;
    }
    bool IsInLevelDifficultyExperiment() const override { return isInLevelDifficultyExperiment; }
    const SuperBooster* GetSuperBooster() const override { return superBooster ? &*superBooster : nullptr; }
    bool IsSuperBoosterActiveForBombs() const override { return isSuperBoosterActiveForBombs; }
    WorldLevelIndex GetHighestLevel() const override { return highestLevel; }
    int GetEndOfContentLevelIndex() const override { return endOfContentLevel; }
};

}  // namespace Corvex::Zuzivaz
