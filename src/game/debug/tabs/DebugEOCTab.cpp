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

// For testing the Lantern Festival, which has the levels after the last city (EOC: end of content), and its tournament.
class DebugEOCTab : public DebugMenuTab {
public:
    // Makes the player win all levels of all cities, so that they reach the festival.
    void EnterEOC() {
        const auto* lastCity = GetConfiguration().GetLastCity(/*releasedContentOnly=*/true);
        if (!lastCity) return;
        UserDataBehaviour& player = GetPlayer();
        const WorldLevelIndex lastLevel = {lastCity->cityId, lastCity->levelCount - 1};
        player.UnlockAllLevelsUntil(lastLevel.worldIndex, lastLevel.levelIndex);
        player.GetProgress().SetMaxEngagedLevel(GetConfiguration().GetAbsoluteLevelIndex(lastLevel));
        player.GetProgress().SetMaxWorld(lastCity->cityId + 1);   // the festival comes after the last city
        player.GetProgress().SetMaxLevel(0);
        player.GetProgress().UnlockProgressUpToMaxLevel();   // opens the gate after the last level
        player.SyncWithServer();
    }
    // Makes the player win the typed number of festival levels, with all stars. They can't lose levels that they have already won.
    void SetEOCLevel() {
        const auto typed = ReadAmount(levelInputField->GetText());
        if (!typed) return;
        EOCWorldSetting& festival = GetPlayer().GetProgress().GetEOCWorld();
        const int wonBefore = festival.GetEOCLevelIndex().GetValue();
        const int wonLevels = std::max(std::min(*typed, maxLevels), wonBefore);
        const int lastCityLevelIndex = GetConfiguration().GetLastAbsoluteLevelIndex(/*releasedContentOnly=*/true);
        constexpr int score = 3, stars = 3;
        for (int i = 0; i < wonLevels; ++i) {
            // Won() only uses this number to check that the level is high enough for tournaments. It needn't be exact.
            const int roughLevelNumber = lastCityLevelIndex + i;
            festival.GetLevels()[i].Won(score, stars, roughLevelNumber, /*isTileSetMode=*/false);
        }
        festival.GetEOCLevelIndex().SetValue(wonLevels);
        GetPlayer().SyncWithServer();
        GetLeaderboard().GetTournament(TournamentTypes::UserEOC).UpdateLeaderboard();
    }
    void SetShellAmount() {
        if (const auto shells = ReadAmount(shellInputField->GetText())) SetGoodAmount(GoodType::Shell, *shells);
    }

    // Shows the popup at the end of the festival's tournament, with a typed result and reward. The player doesn't get the reward.
    void ShowEndPU() {
        const auto rank = ReadAmount(rankInputField->GetText()), score = ReadAmount(scoreInputField->GetText());
        if (!rank || !score) return;
        Zuzivaz::PopupEOCEndData data;
        data.winner = GetMe(*rank, *score);
        data.rank = *rank;
        data.score = *score;
        data.bundle = GetConfiguration().GetBundleById(bundleInputField->GetText());
        PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupEOCEnd>(Popup::OpenFlags::None, data);
        debugMenu->ToggleDebugMenu();
    }
    // Shows the popup for a new leader in the tournament: either the player, or another player who has overtaken them.
    void ShowNewLeaderPU(bool leaderSelf) {
        Zuzivaz::PopupEOCNewLeaderData data;
        data.oldLeader = GetMe(/*rank=*/1, /*score=*/100);
        data.newLeader = GetMe(/*rank=*/0, /*score=*/200);
        RankingUserProfile& otherPlayer = leaderSelf ? data.oldLeader : data.newLeader;
        otherPlayer.userId = Engine::Random::MakeGuid();
        otherPlayer.profilePictureSpriteId = 1;
        PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupEOCNewLeader>(Popup::OpenFlags::None, data);
        debugMenu->ToggleDebugMenu();
    }

    // Connects this tab with its template, whose buttons call these functions. "EOC" is the Lantern Festival, which follows after
    // the last city, and "PU" means popup.
    void Describe(Engine::Fields& fields) override {
        DebugMenuTab::Describe(fields);
        AUTHORED(fields, rankInputField, scoreInputField, bundleInputField, shellInputField, levelInputField);
        fields.AddMethod("EnterEOC", &DebugEOCTab::EnterEOC);
        fields.AddMethod("SetEOCLevel", &DebugEOCTab::SetEOCLevel);
        fields.AddMethod("SetShellAmount", &DebugEOCTab::SetShellAmount);
        fields.AddMethod("ShowEndPU", &DebugEOCTab::ShowEndPU);
        fields.AddMethod("ShowNewLeaderPU", &DebugEOCTab::ShowNewLeaderPU);
    }

private:
    static constexpr int maxLevels = 1000;

    static LeaderboardBehaviour& GetLeaderboard() { return *DataFramework::Get<LeaderboardBehaviour>(); }
    // Returns the player's entry in the ranking, but with an invented rank and score.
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
