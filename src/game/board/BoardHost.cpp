#include "game/board/model/IBoardHost.h"

#include "game/config/GameConfigBehaviour.h"
#include "game/config/ports/IPlayerFacts.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/tutorials/FTUEManager.h"

namespace Corvex {

namespace Zuzivaz {
namespace {

// Answers from the game's own managers. What timed events say is still to come, and is as if there were none.
class BoardHost : public IBoardHost {
public:
    GameConfigurationWrapper& GetConfiguration() const override {
        return *DataFramework::Get<GameConfigBehaviour>()->GetGameConfiguration();
    }
    bool UsesBlacklist() const override {
        return FindConfigValue(&ConfigurationDelta::useBlacklist, IsTrue()).value_or(false);
    }

    WorldLevelIndex GetHighestLevel() const override { return IPlayerFacts::Get().GetMax(); }

    bool HasTutorial(BoardTutorial tutorial, WorldLevelIndex level) const override {
        return FTUEManager::GetInstance()->GetData().HasFTUE(GetName(tutorial), level);
    }
    WorldLevelIndex GetTutorialLevel(BoardTutorial tutorial) const override {
        return FTUEManager::GetInstance()->GetData().GetLevelIndex(GetName(tutorial));
    }

private:
    static std::string GetName(BoardTutorial tutorial) { return Engine::ToName(tutorial) + "FTUE"; }
};

IBoardHost* chosen = nullptr;

}  // namespace

IBoardHost* IBoardHost::Get() {
    static BoardHost host;
    if (chosen) return chosen;
    const auto configuration = DataFramework::Find<GameConfigBehaviour>();
    return configuration && configuration->GetGameConfiguration() ? &host : nullptr;
}

void IBoardHost::Set(IBoardHost* host) { chosen = host; }

}  // namespace Zuzivaz
}  // namespace Corvex
