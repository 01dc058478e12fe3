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
    // Players reach the Lantern Festival ("EOC", end of content) when they have won all levels of all cities. For testers, this
    // marks all these levels as won.
    void EnterEOC() {
        const auto* lastCity = GetConfiguration().GetLastCity(/*releasedContentOnly=*/true);
        if (!lastCity) return;
        const WorldLevelIndex lastLevel = {lastCity->cityId, lastCity->levelCount - 1};
        UserDataBehaviour& player = GetPlayer();
        player.UnlockAllLevelsUntil(lastLevel.worldIndex, lastLevel.levelIndex);
        UserProgress& progress = player.GetProgress();
        progress.SetMaxEngagedLevel(GetConfiguration().GetAbsoluteLevelIndex(lastLevel));   // the furthest level that was started
        // The player is now at the first level of the festival, which counts as one more city.
        progress.SetMaxWorld(lastCity->cityId + 1);
        progress.SetMaxLevel(0);
        progress.UnlockProgressUpToMaxLevel();   // opens the gate between the last city and the festival
        player.GetCloudSync().differentMaxWorldProgressLoaded();   // leads to the world map, because the map still shows a city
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

    // Lets testers see the popup at the end of the Lantern Festival's tournament. It shows the winner, and the player's own rank,
    // score and reward. Testers type these three. The player doesn't really get the reward.
    void ShowEndPU() {
        const auto rank = ReadAmount(rankInputField->GetText()), score = ReadAmount(scoreInputField->GetText());
        if (!rank || !score) return;
        Zuzivaz::PopupEOCEndData data;
        data.winner = MakeRankingEntry(*rank, *score);   // the popup needs a winner, so it shows the player, whatever their rank is
        data.rank = *rank;
        data.score = *score;
        data.bundle = GetConfiguration().GetBundleById(bundleInputField->GetText());
        PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupEOCEnd>(Popup::OpenFlags::None, data);
        debugMenu->ToggleDebugMenu();   // closes the menu, which would cover the popup
    }
    // Lets testers see the popup for a new leader in the tournament. If `leaderSelf` is true, the player has overtaken another
    // player. If it is false, another player has overtaken them.
    void ShowNewLeaderPU(bool leaderSelf) {
        Zuzivaz::PopupEOCNewLeaderData data;
        data.oldLeader = MakeRankingEntry(/*rank=*/1, /*score=*/100);
        data.newLeader = MakeRankingEntry(/*rank=*/0, /*score=*/200);
        // Both entries are the player's own until now. Turn one of them into another player.
        RankingUserProfile& otherPlayer = leaderSelf ? data.oldLeader : data.newLeader;
        otherPlayer.userId = Engine::Random::MakeGuid();
        otherPlayer.profilePictureSpriteId = 1;
        PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupEOCNewLeader>(Popup::OpenFlags::None, data);
        debugMenu->ToggleDebugMenu();   // closes the menu, which would cover the popup
    }

    // Connects this tab with its template, whose buttons call these functions. "EOC" is the Lantern Festival, which follows after
    // the last city, and "PU" means popup.
    void Describe(Engine::Fields& fields) override {
        DebugMenuTab::Describe(fields);
        LIST_FIELDS(fields, rankInputField, scoreInputField, bundleInputField, shellInputField, levelInputField);
        fields.AddMethod("EnterEOC", &DebugEOCTab::EnterEOC);
        fields.AddMethod("SetEOCLevel", &DebugEOCTab::SetEOCLevel);
        fields.AddMethod("SetShellAmount", &DebugEOCTab::SetShellAmount);
        fields.AddMethod("ShowEndPU", &DebugEOCTab::ShowEndPU);
        fields.AddMethod("ShowNewLeaderPU", &DebugEOCTab::ShowNewLeaderPU);
    }

private:
    static constexpr int maxLevels = 1000;

    static LeaderboardBehaviour& GetLeaderboard() { return *DataFramework::Get<LeaderboardBehaviour>(); }
    // Testers can open the tournament's popups without playing. Returns the data for these popups: the player's name and picture,
    // with an invented rank and score.
    static RankingUserProfile MakeRankingEntry(int rank, int score) {
        RankingUserProfile entry = GetLeaderboard().GetMyRankingEntry();
        entry.rank = rank;
        entry.score = score;
        return entry;
    }

    Engine::Handle<Engine::InputField> rankInputField, scoreInputField, bundleInputField, shellInputField, levelInputField;
};
REGISTER_COMPONENT(DebugEOCTab)

}  // namespace Corvex
