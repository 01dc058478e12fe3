#include <algorithm>

#include "engine/core/Random.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/InputField.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/debug/DebugGoods.h"
#include "game/debug/DebugMenu.h"
#include "game/debug/ReadNumber.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/tournaments/LeaderboardBehaviour.h"
#include "game/tournaments/eoc/PopupEOCNewLeader.h"
#include "game/tournaments/popups/PopupEOCEnd.h"

namespace Corvex {

using Popup::PopupManager;

// For testing the levels after the last city, and their tournament.
class DebugEOCTab : public DebugMenuTab {
public:
    void EnterEOC() {
        const auto* last = GetConfiguration().GetLastCity(true);
        if (!last) return;
        UserDataBehaviour& player = GetPlayer();
        const WorldLevelIndex lastLevel = {last->cityId, last->levelCount - 1};
        player.UnlockAllLevelsUntil(lastLevel.worldIndex, lastLevel.levelIndex);
        player.GetProgress().SetMaxEngagedLevel(GetConfiguration().GetAbsoluteLevelIndex(lastLevel));
        player.GetProgress().SetMaxWorld(last->cityId + 1);
        player.GetProgress().SetMaxLevel(0);
        player.GetProgress().UnlockAllProgressBelowMaxLevel();   // opens the gate after the last level
        player.SyncWithServer(false);
    }
    void SetEOCLevel() {
        const auto typed = ReadAmount(levelInputField->GetText());
        if (!typed) return;
        EOCWorldSetting& world = GetPlayer().GetProgress().GetEOCWorld();
        const int count = std::max(std::min(*typed, maxLevels), world.GetEOCLevelIndex().GetValue());
        const int before = GetConfiguration().GetLastAbsoluteLevelIndex(true);
        for (int i = 0; i < count; ++i) world.GetLevels()[i].Won(3, 3, before + i, false);
        world.GetEOCLevelIndex().SetValue(count);
        GetPlayer().SyncWithServer(false);
        GetLeaderboard().GetTournament(TournamentTypes::UserEOC).UpdateLeaderboard();
    }
    void SetShellAmount() {
        if (const auto shells = ReadAmount(shellInputField->GetText())) SetGoodAmount(GoodType::Shell, *shells);
    }

    void ShowEndPU() {
        const auto rank = ReadAmount(rankInputField->GetText()), score = ReadAmount(scoreInputField->GetText());
        if (!rank || !score) return;
        Zuzivaz::PopupEOCEndData data;
        data.winner = GetMe(*rank, *score);
        data.rank = *rank;
        data.score = *score;
        data.bundle = GetConfiguration().GetBundleById(bundleInputField->GetText());
        PopupManager::GetInstance().ShowPU<Zuzivaz::PopupEOCEnd>(Popup::OpenFlags::None, data);
        debugMenu->ToggleDebugMenu();
    }
    void ShowNewLeaderPU(bool leaderSelf) {
        Zuzivaz::PopupEOCNewLeaderData data;
        data.oldLeader = GetMe(1, 100);
        data.newLeader = GetMe(0, 200);
        RankingUserProfile& other = leaderSelf ? data.oldLeader : data.newLeader;
        other.userId = Engine::Random::MakeGuid();
        other.profilePictureSpriteId = 1;
        PopupManager::GetInstance().ShowPU<Zuzivaz::PopupEOCNewLeader>(Popup::OpenFlags::None, data);
        debugMenu->ToggleDebugMenu();
    }

    void Describe(Engine::Fields& fields) override {
        DebugMenuTab::Describe(fields);
        AUTHORED(fields, rankInputField, scoreInputField, bundleInputField, shellInputField, levelInputField);
        fields.Method("EnterEOC", &DebugEOCTab::EnterEOC);
        fields.Method("SetEOCLevel", &DebugEOCTab::SetEOCLevel);
        fields.Method("SetShellAmount", &DebugEOCTab::SetShellAmount);
        fields.Method("ShowEndPU", &DebugEOCTab::ShowEndPU);
        fields.Method("ShowNewLeaderPU", &DebugEOCTab::ShowNewLeaderPU);
    }

private:
    static constexpr int maxLevels = 1000;

    static LeaderboardBehaviour& GetLeaderboard() { return *DataFramework::Get<LeaderboardBehaviour>(); }
    static RankingUserProfile GetMe(int rank, int score) {
        RankingUserProfile me = GetLeaderboard().GetMyRankingEntry();
        me.rank = rank;
        me.score = score;
        return me;
    }

    Engine::Handle<Engine::InputField> rankInputField, scoreInputField, bundleInputField, shellInputField, levelInputField;
};
REGISTER_COMPONENT(DebugEOCTab)

}  // namespace Corvex
