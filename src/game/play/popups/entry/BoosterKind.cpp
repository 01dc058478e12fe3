#include "game/play/popups/entry/BoosterKind.h"

#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/tutorials/FTUEManager.h"

namespace Corvex::Zuzivaz {

bool BoosterKind::IsIntroduced() const {
    const UserProgress& progress = GetPlayer().GetProgress();
    return progress.HasPlayedBoostFTUE(type) || FTUEManager::GetInstance()->GetGoodFtueIndex(good) < progress.GetMax();
}

int BoosterKind::GetIntroductionLevel() const {
    const auto configuration = DataFramework::Get<GameConfigBehaviour>()->GetGameConfiguration();
    return configuration->GetAbsoluteLevelIndex(FTUEManager::GetInstance()->GetGoodFtueIndex(good)) + 1;
}

}  // namespace Corvex::Zuzivaz
