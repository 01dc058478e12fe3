#include "game/tournaments/popups/PopupTournament.h"

#include "engine/core/Enum.h"
#include "engine/graphics/Canvas.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/LevelFeatureRecords.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/StringExtensions.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/trees/TournamentSetting.h"
#include "game/widgets/extensions/Extensions.h"

namespace Corvex::Zuzivaz {

using AnalyticsDataDispatching::AnalyticsDataDispatcher;
using AnalyticsDataDispatching::AnalyticsTournamentData;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Extension::StringExtensions;
using Popup::PopupManager;
using StatusBoxType = TournamentStatusBox::StatusBoxType;

REGISTER_COMPONENT(PopupTournamentStart)
REGISTER_COMPONENT(PopupTournamentEnd)

namespace {

constexpr int timeoutFrames = 5 * 60;   // maximum time to wait for the final ranking
constexpr float aroundBox = 295;        // total height of the headline above the status box and the button below the box

std::string GetLeagueName(int league) { return Engine::ToName(static_cast<LeagueType>(league)); }

std::string GetLeagueTitle(int league) {
    return StringExtensions::ToUpperAt(Translate("league_" + StringExtensions::ToCamelCase(GetLeagueName(league))), 0);
}

// Tells analytics that the player has seen their result in a tournament that has ended. `ownEntry` is their place in the ranking,
// or empty if they have none.
void ReportSeenResult(const TournamentHandler& tournament, const TournamentHandler::OwnEntry& ownEntry) {
    const TournamentSetting& saved = tournament.GetTournamentSetting();   // still describes the ended tournament
    const int endedId = saved.GetLastStartedSeen();
    DataFramework::Get<AnalyticsDataDispatcher>()->FireTournamentEndedSeen(
        AnalyticsTournamentData()
            .SetType(Engine::ToName(tournament.GetTournamentData()->tournamentInfo.type))
            .SetId(std::to_string(endedId))
            .SetLeague(GetLeagueName(saved.GetLastLeagueStartedSeen()))
            .SetScore(saved.GetOldScore())
            .SetLeaderboardId(saved.GetLastLeaderboardId())
            .SetOwnRank(ownEntry ? std::optional(ownEntry->rank) : std::nullopt));
}

// Returns true if the player has taken part in the tournament that has ended. `score` is their score in it.
bool HasPlayedInEndedTournament(const TournamentSetting& saved, int score) {
    if (score > 0) return true;
    // Players can win a level without getting points. Then only the ID of the tournament tells that they have taken part.
    const int endedId = saved.GetLastStartedSeen();
    return saved.GetLastParticipatedId() == endedId;
}

// Returns a text about the player's result in a tournament. It is empty if they haven't taken part, and weren't relegated.
std::string DescribeResult(bool isRelegated, bool hasPlayed) {
    if (isRelegated) return Translate("pu_tournamentEnd_relegation");
    return hasPlayed ? Translate("pu_tournamentEnd_text") : "";
}

}  // namespace

void PopupTournament::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, boxTemplate, boxParent, bgTrans);
}

void PopupTournament::SetSorting(int order) {
    PopupBase::SetSorting(order);
    if (tournamentBox) tournamentBox->SetBaseSortingLayer(GetSortingOrder());
}

// Returns the status box. Creates it on first use, behind the other parts of the popup.
TournamentStatusBox& PopupTournament::PrepareBox() {
    if (!tournamentBox) {
        tournamentBox = Engine::SceneObject::Instantiate(boxTemplate, boxParent.Get());
        tournamentBox->GetTransform().SetAsFirstSibling();
        tournamentBox->GetObject().SetActive(true);
        PopupManager::GetInstance().UpdateLayers();   // necessary after adding objects to an open popup
    }
    return *tournamentBox;
}

void PopupTournament::FitFrameToBox() { bgTrans->SetHeight(aroundBox + tournamentBox->GetTransform().GetSize().y); }

int PopupTournament::GetSortingOrder() const { return GetComponent<Engine::Canvas>()->sortingOrder; }

// --- Popup at the start of a tournament

// Tells the player that a tournament has started, how to get points in it, and in which league they compete.
void PopupTournamentStart::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<PopupTournamentStartData>(newData);
    if (!data || !data->handler || !data->handler->HasData()) return;
    TournamentHandler& tournament = *data->handler;
    const auto& info = tournament.GetTournamentData()->tournamentInfo;
    const std::string kind = Engine::ToName(info.type);
    const std::string explanation = Translate("pu_tournamentStart_text_v2_" + kind);
    TournamentStatusBox& box = PrepareBox();
    box.SetHeaderText("");
    box.SetDescription(Extensions::AsTextWithHighlights(explanation, "LessonHighlight"));
    box.SetRankInformation(StatusBoxType::Start, tournament, {.league = info.league}, /*showRays=*/true, GetSortingOrder());
    FitFrameToBox();

    DataFramework::Get<AnalyticsDataDispatcher>()->FireTournamentStartedSeen(
        AnalyticsTournamentData()
            .SetType(kind)
            .SetLeague(GetLeagueName(info.league))
            .SetId(std::to_string(info.tournament))
            .SetLeaderboardId(info.GetLeaderboardId()));
}

// --- Popup at the end of a tournament

// Called when a tournament has ended, and the player is on the map. Requests their final rank from the server, and then opens a
// popup that shows it.
CommandEnumerator PopupTournamentEnd::ShowFor(Engine::Handle<TournamentHandler> handler) {
    const auto finalRank = std::make_shared<TournamentHandler::OwnEntry>();   // stays empty if the server doesn't respond in time
    const auto requestFinalRank = [=](Commands::Done done) {
        handler->FetchOwnEntry(handler->GetTournamentSetting().GetLastLeaderboardId(), [=](const auto& ownEntry) {
            *finalRank = ownEntry;
            done();
        });
    };
    co_yield Commands::WaitForCall(requestFinalRank, timeoutFrames);
    const bool isPopupDue = handler->GetTournamentSetting().GetEndPopupPending().GetValue();
    if (!isPopupDue) co_return;   // the player has seen the result in the meantime

    PopupTournamentEndData data;
    data.handler = handler;
    data.showDescription = true;
    data.ownEntry = *finalRank;
    data.onSeen = [handler] { handler->GetTournamentSetting().GetEndPopupPending().SetValue(false); };
    co_yield PopupManager::GetInstance().ShowIfFree<PopupTournamentEnd>(data);
}

// Shows the player's result in a tournament that has ended. Good players are promoted to a better league for the next tournament,
// and others can be relegated.
void PopupTournamentEnd::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<PopupTournamentEndData>(newData);
    if (!data || !data->handler || !data->handler->HasData()) return;
    TournamentHandler& tournament = *data->handler;
    const TournamentSetting& saved = tournament.GetTournamentSetting();   // still describes the ended tournament
    const int endedLeague = saved.GetLastLeagueStartedSeen();
    const int nextLeague = tournament.GetTournamentData()->tournamentInfo.league;   // already describes the next tournament
    const auto& ownEntry = data->ownEntry;   // from the final ranking; empty if the server hasn't sent it
    const int score = ownEntry ? ownEntry->score : saved.GetOldScore();
    const int rankNumber = ownEntry ? ownEntry->rank + 1 : -1;
    const bool hasPlayed = HasPlayedInEndedTournament(saved, score);

    TournamentStatusBox& box = PrepareBox();
    box.SetHeaderText(hasPlayed ? "" : GetLeagueTitle(nextLeague));   // players without a result only learn their next league
    box.SetDescription(data->showDescription ? DescribeResult(/*isRelegated=*/nextLeague < endedLeague, hasPlayed) : "");
    box.SetRankInformation(StatusBoxType::End, tournament,
                           {.league = nextLeague, .previousLeague = endedLeague, .score = score, .rank = rankNumber},
                           /*showRays=*/true, GetSortingOrder());
    FitFrameToBox();

    ReportSeenResult(tournament, ownEntry);
}

void PopupTournamentEnd::ReturnToPool() {
    PopupTournament::ReturnToPool();
    seen();
}

}  // namespace Corvex::Zuzivaz
