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

Engine::Routine RequestConfiguration() {
    co_await Engine::Seconds{1};
    DataFramework::Get<GameConfigLoader>()->TryToGetConfiguration();
}

}  // namespace

void EOCMenuContainer::Describe(Engine::Fields& fields) {
    RewardedButton::Describe(fields);
    LIST_FIELDS(fields, iconWithRank, iconWithoutRank, containerImage, containerButton, rankText, timeLeftText);
}

// Called when the player returns from a level. Returns how many points they have won there for the tournament of the Lantern
// Festival ("EOC"). These points then fly to this button.
int EOCMenuContainer::TakeNewRewardCount(const ProgressStruct& progress) const {
    EOCWorldSetting& festival = GetPlayer().GetProgress().GetEOCWorld();
    const int nextLevel = festival.GetEOCLevelIndex().GetValue();
    const int lastLevel = nextLevel - 1;
    const bool hasWon = progress.HasStarProgress();   // each win at the festival gives new stars
    const bool hasWonFestivalLevel = progress.isEOCLevel && hasWon && lastLevel >= 0;
    return hasWonFestivalLevel ? GetScoreInCurrentTournament(festival.GetLevels()[lastLevel], TournamentTypes::UserEOC) : 0;
}

void EOCMenuContainer::OnEnable() {
    shouldRefreshConfig = true;
    UpdateShownInfo();
    EOCTournament::Get().UpdateLeaderboard();
}

void EOCMenuContainer::OnStart() {
    TournamentHandler::stateChanged.Add(this, &EOCMenuContainer::OnChanged);
    EOCTournament::Get().leaderboardUpdated.Add(this, &EOCMenuContainer::OnChanged);
    containerButton->clicked.Add(*this, [] { PopupManager::GetInstance().ShowPopup<PopupEOCRanking>(); });
}

void EOCMenuContainer::OnChanged(TournamentHandler& tournament) {
    if (&tournament == &EOCTournament::Get()) UpdateShownInfo();
}

// Shows the player's rank in the tournament of the Lantern Festival on this button, and tells them if they have taken or lost the
// lead.
void EOCMenuContainer::UpdateShownInfo() {
    const int rank = EOCTournament::Get().GetOwnRank().value_or(-1);
    containerImage->SetSprite(rank >= 0 ? iconWithRank : iconWithoutRank);
    rankText->SetText(rank >= 0 ? fmt::format("#{}", rank + 1) : "");
    rankText->GetObject().SetActive(rank >= 0);   // without a rank, the others move together
    AnnounceLeadChange(rank);
}

// The player with the highest score of the week leads the tournament of the Lantern Festival. If the player has taken or lost the
// lead since they last saw their rank, a popup tells them. `rank` is their present rank: 0 for the leader, and -1 without a rank.
void EOCMenuContainer::AnnounceLeadChange(int rank) {
    const TournamentHandler& tournament = EOCTournament::Get();
    const RankingUserProfile* own = tournament.GetOwnEntry();
    if (!own || !EOCTournament::IsCurrent()) return;   // the ranking may still be that of last week
    const auto& topRanks = tournament.GetCurrentLeaderboard()->topRanks;
    if (topRanks.size() < 2) return;   // there is nobody else

    TournamentSetting& setting = tournament.GetTournamentSetting();
    const int lastSeenRank = setting.GetLastSeenRank();
    const bool isLeader = rank == 0, wasLeader = lastSeenRank == 0;
    const bool hasLeadChanged = isLeader != wasLeader && rank >= 0 && lastSeenRank >= 0;
    if (!hasLeadChanged) return setting.SetLastSeenRank(rank);
    if (announcement.IsRunning() || PopupManager::IsNull()) return;   // the popup is already due, or can't open

    RankingUserProfile me = DataFramework::Get<LeaderboardBehaviour>()->GetMyRankingEntry();   // with the latest name and picture
    me.score = own->score;
    PopupEOCNewLeaderData data;
    if (isLeader) {
        data.oldLeader = topRanks[1];   // in second place, now that the player has taken the lead
        data.newLeader = me;
    } else {
        data.oldLeader = me;
        data.newLeader = topRanks[0];
    }
    data.onSeen = [&setting, rank] { setting.SetLastSeenRank(rank); };   // until then, the change stays unannounced
    announcement = Commands::RunOn(AnnounceWhenFree(data), *this);
}

// Opens the popup as soon as the player isn't busy. Tries again if the player has started something else by then.
CommandEnumerator EOCMenuContainer::AnnounceWhenFree(PopupEOCNewLeaderData data) {
    const auto isBusy = [] { return !Attention::IfPlayerIsFree(); };
    bool wasFree = false;
    while (!wasFree) {
        co_yield Commands::WaitWhile(isBusy);
        wasFree = co_yield PopupManager::GetInstance().ShowIfFree<PopupEOCNewLeader>(data);
    }
}

void EOCMenuContainer::OnUpdate() {
    const bool isRunning = EOCTournament::IsCurrent() && EOCTournament::Get().GetRemainingTimeSpan() > std::chrono::milliseconds(0);
    timeLeftText->SetText(isRunning ? EOCTournament::DescribeTimeLeft() : Translate("generic_ended"));
    if (!isRunning) TryRefreshConfigOnce();   // the server may know the next tournament
}

void EOCMenuContainer::TryRefreshConfigOnce() {
    if (!shouldRefreshConfig) return;
    shouldRefreshConfig = false;
    StartRoutine(RequestConfiguration());
}

}  // namespace Corvex::Zuzivaz
