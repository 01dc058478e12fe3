#include "game/tournaments/eoc/EOCMenuContainer.h"

#include <fmt/format.h>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/backend/GameConfigLoader.h"
#include "game/foundation/commands/Attention.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/ProgressStruct.h"
#include "game/state/trees/TournamentSetting.h"
#include "game/state/trees/UserProgress.h"
#include "game/tournaments/LeaderboardBehaviour.h"
#include "game/tournaments/RunningScore.h"
#include "game/tournaments/eoc/PopupEOCNewLeader.h"
#include "game/tournaments/eoc/PopupEOCRanking.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Popup::PopupManager;

REGISTER_COMPONENT(EOCMenuContainer)

namespace {

Engine::Routine AskForConfiguration() {
    co_await Engine::Seconds{1};
    DataFramework::Get<GameConfigLoader>()->TryToGetConfiguration();
}

}  // namespace

void EOCMenuContainer::Describe(Engine::Fields& fields) {
    RewardedButton::Describe(fields);
    AUTHORED(fields, iconWithRank, iconWithoutRank, containerImage, containerButton, rankText, timeLeftText);
}

// Returns how much the last level has added to the player's score. Its stars count double if the player has never lost the level.
int EOCMenuContainer::CountRewards(const ProgressStruct& progress) const {
    EOCWorldSetting& festival = GetPlayer().GetProgress().GetEOCWorld();
    const int level = festival.GetEOCLevelIndex().GetValue() - 1;
    const bool isWon = progress.isEOCLevel && progress.HasStarProgress() && level >= 0;
    return isWon ? GetRunningScore(festival.GetLevels()[level], TournamentTypes::UserEOC) : 0;
}

void EOCMenuContainer::OnEnable() {
    shouldRefreshConfig = true;
    UpdateShownInfo();
    EOCTournament::Get().UpdateLeaderboard();
}

void EOCMenuContainer::OnStart() {
    TournamentHandler::stateChanged.Add(this, &EOCMenuContainer::OnChanged);
    EOCTournament::Get().leaderboardUpdated.Add(this, &EOCMenuContainer::OnChanged);
    containerButton->clicked.Add(*this, [] { PopupManager::GetInstance().ShowPU<PopupEOCRanking>(); });
}

void EOCMenuContainer::OnChanged(TournamentHandler& tournament) {
    if (&tournament == &EOCTournament::Get()) UpdateShownInfo();
}

void EOCMenuContainer::UpdateShownInfo() {
    const int rank = EOCTournament::Get().GetOwnRank().value_or(-1);
    containerImage->SetSprite(rank >= 0 ? iconWithRank : iconWithoutRank);
    rankText->SetText(rank >= 0 ? fmt::format("#{}", rank + 1) : "");
    AnnounceLeadChange(rank);
}

// Opens a popup if the player has taken or lost the lead since they last saw their rank. The new rank is saved when
// they have seen the popup. Rankings of the previous week are ignored.
void EOCMenuContainer::AnnounceLeadChange(int rank) {
    const TournamentHandler& tournament = EOCTournament::Get();
    const RankingUserProfile* own = tournament.GetOwnEntry();
    if (!own || !EOCTournament::IsCurrent() || tournament.GetCurrentLeaderboard()->topRanks.size() < 2) return;
    TournamentSetting& setting = tournament.GetTournamentSetting();
    const int last = setting.GetLastSeenRank();
    if ((rank == 0 || last == 0) && rank != last && rank >= 0 && last >= 0) {
        if (announcement.IsRunning() || PopupManager::IsNull()) return;
        RankingUserProfile me = DataFramework::Get<LeaderboardBehaviour>()->GetMyRankingEntry();
        me.score = own->score;
        const auto& others = tournament.GetCurrentLeaderboard()->topRanks;
        PopupEOCNewLeaderData data;
        data.newLeader = rank == 0 ? me : others[0];
        data.oldLeader = rank == 0 ? others[1] : me;
        data.onSeen = [&setting, rank] { setting.SetLastSeenRank(rank); };
        announcement = Commands::RunOn(AnnounceWhenFree(data), *this);
    } else {
        setting.SetLastSeenRank(rank);
    }
}

CommandEnumerator EOCMenuContainer::AnnounceWhenFree(PopupEOCNewLeaderData data) {
    do {
        co_yield Commands::WaitWhile([] { return !Attention::Ask(); });
    } while (!(co_yield PopupManager::GetInstance().ShowIfFree<PopupEOCNewLeader>(data)));
}

void EOCMenuContainer::OnUpdate() {
    const bool isRunning = EOCTournament::IsCurrent() && EOCTournament::Get().GetRemainingTimeSpan() > std::chrono::milliseconds(0);
    timeLeftText->SetText(isRunning ? EOCTournament::DescribeTimeLeft() : Translate("generic_ended"));
    if (!isRunning) TryRefreshConfigOnce();
}

void EOCMenuContainer::TryRefreshConfigOnce() {
    if (std::exchange(shouldRefreshConfig, false)) StartRoutine(AskForConfiguration());
}

}  // namespace Corvex::Zuzivaz
