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

// Tells analytics that the player has seen their result in the last tournament.
void ReportSeenResult(const TournamentHandler& tournament, const TournamentHandler::OwnEntry& ownEntry) {
    const TournamentSetting& ended = tournament.GetTournamentSetting();
    DataFramework::Get<AnalyticsDataDispatcher>()->FireTournamentEndedSeen(
        AnalyticsTournamentData()
            .SetType(Engine::ToName(tournament.GetTournamentData()->tournamentInfo.type))
            .SetId(std::to_string(ended.GetLastStartedSeen()))   // the ID of the last tournament whose start the player has seen
            .SetLeague(GetLeagueName(ended.GetLastLeagueStartedSeen()))
            .SetScore(ended.GetOldScore())   // as saved on this device, even if the server knows a newer score
            .SetLeaderboardId(ended.GetLastLeaderboardId())
            .SetOwnRank(ownEntry ? std::optional(ownEntry->rank) : std::nullopt));
}

}  // namespace

void PopupTournament::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, boxTemplate, boxParent, bgTrans);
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

void PopupTournament::FitFrame() { bgTrans->SetHeight(aroundBox + tournamentBox->GetTransform().GetSize().y); }

int PopupTournament::GetSortingOrder() const { return GetComponent<Engine::Canvas>()->sortingOrder; }

// --- Popup at the start of a tournament

// Tells the player that a tournament has started, and what counts in it.
void PopupTournamentStart::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<PopupTournamentStartData>(newData);
    if (!data || !data->handler || !data->handler->HasData()) return;
    TournamentHandler& tournament = *data->handler;
    const auto& info = tournament.GetTournamentData()->tournamentInfo;
    const std::string kind = Engine::ToName(info.type);
    TournamentStatusBox& box = PrepareBox();
    box.SetHeaderText("");
    box.SetDescription(Extensions::AsTextWithHighlights(Translate("pu_tournamentStart_text_v2_" + kind), "LessonHighlight"));
    box.SetRankInformation(StatusBoxType::Start, tournament, {.league = info.league}, /*showRays=*/true, GetSortingOrder());
    FitFrame();

    DataFramework::Get<AnalyticsDataDispatcher>()->FireTournamentStartedSeen(
        AnalyticsTournamentData()
            .SetType(kind)
            .SetLeague(GetLeagueName(info.league))
            .SetId(std::to_string(info.tournament))
            .SetLeaderboardId(info.GetLeaderboardId()));
}

// --- Popup at the end of a tournament

// Tells the player how a tournament has ended. First requests their final rank from the server.
CommandEnumerator PopupTournamentEnd::ShowFor(Engine::Handle<TournamentHandler> handler) {
    const auto result = std::make_shared<TournamentHandler::OwnEntry>();   // stays empty if the server doesn't respond in time
    co_yield Commands::WaitForCall([=](Commands::Done done) {
        handler->FetchOwnEntry(handler->GetTournamentSetting().GetLastLeaderboardId(), [=](const auto& ownEntry) {
            *result = ownEntry;
            done();
        });
    }, timeoutFrames);
    // The player has seen the result while the ranking was loading.
    if (!handler->GetTournamentSetting().GetEndPopupPending().GetValue()) co_return;

    PopupTournamentEndData data;
    data.handler = handler;
    data.showDescription = true;
    data.ownEntry = *result;
    data.onSeen = [handler] { handler->GetTournamentSetting().GetEndPopupPending().SetValue(false); };
    co_yield PopupManager::GetInstance().ShowIfFree<PopupTournamentEnd>(data);
}

// Shows the player's result in a tournament, and whether they were promoted to a better league or relegated.
void PopupTournamentEnd::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<PopupTournamentEndData>(newData);
    if (!data || !data->handler || !data->handler->HasData()) return;
    // The tournament's data already describes the next tournament. Its settings still describe the ended one.
    TournamentHandler& tournament = *data->handler;
    const auto& next = tournament.GetTournamentData()->tournamentInfo;
    const TournamentSetting& ended = tournament.GetTournamentSetting();
    const int endedLeague = ended.GetLastLeagueStartedSeen();
    const auto& ownEntry = data->ownEntry;
    const int score = ownEntry ? ownEntry->score : ended.GetOldScore();
    const bool isRelegated = next.league < endedLeague;
    // If the player has already joined the next tournament, only the score tells that they took part in the ended one.
    const bool isEndedTheLastJoined = ended.GetLastParticipatedId() == ended.GetLastStartedSeen();
    const bool hasPlayed = score > 0 || isEndedTheLastJoined;

    TournamentStatusBox& box = PrepareBox();
    box.SetHeaderText(hasPlayed ? "" : GetLeagueTitle(next.league));   // players without a result only learn their next league
    if (data->showDescription && isRelegated) {
        box.SetDescription(Translate("pu_tournamentEnd_relegation"));
    } else {
        box.SetDescription(data->showDescription && hasPlayed ? Translate("pu_tournamentEnd_text") : "");
    }
    box.SetRankInformation(
        StatusBoxType::End, tournament,
        {.league = next.league, .previousLeague = endedLeague, .score = score, .rank = ownEntry ? ownEntry->rank + 1 : -1},
        /*showRays=*/true, GetSortingOrder());
    FitFrame();

    ReportSeenResult(tournament, ownEntry);
}

void PopupTournamentEnd::ReturnToPool() {
    PopupTournament::ReturnToPool();
    seen();
}

}  // namespace Corvex::Zuzivaz
