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

constexpr int longestWait = 5 * 60;   // frames, for the last ranking
constexpr float aroundBox = 295;      // the headline above it, and the button below

std::string GetLeagueName(int league) { return Engine::ToName(static_cast<LeagueType>(league)); }

std::string GetLeagueTitle(int league) {
    return StringExtensions::ToUpperAt(Translate("league_" + StringExtensions::ToCamelCase(GetLeagueName(league))), 0);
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

// Below the popup's own parts.
TournamentStatusBox& PopupTournament::PrepareBox() {
    if (!tournamentBox) {
        tournamentBox = Engine::SceneObject::Instantiate(boxTemplate, boxParent.Get());
        tournamentBox->GetTransform().SetAsFirstSibling();
        tournamentBox->GetObject().SetActive(true);
        PopupManager::GetInstance().UpdateLayers();
    }
    return *tournamentBox;
}

void PopupTournament::FitFrame() { bgTrans->SetHeight(aroundBox + tournamentBox->GetTransform().GetSize().y); }

int PopupTournament::GetSortingOrder() const { return GetComponent<Engine::Canvas>()->sortingOrder; }

// --- It begins

void PopupTournamentStart::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<PopupTournamentStartData>(newData);
    if (!data || !data->handler || !data->handler->HasData()) return;
    TournamentHandler& tournament = *data->handler;
    const auto& info = tournament.GetTournamentData()->tournamentInfo;
    const std::string kind = Engine::ToName(info.type);
    TournamentStatusBox& box = PrepareBox();
    box.SetHeaderText("");
    box.SetDescription(Extensions::AsTextWithHighlights(Translate("pu_tournamentStart_text_v2_" + kind), "LessonHighlight"));
    box.SetRankInformation(StatusBoxType::Start, tournament, info.league, -1, -1, true, -1, GetSortingOrder());
    FitFrame();

    DataFramework::Get<AnalyticsDataDispatcher>()->FireTournamentStartedSeen(
        AnalyticsTournamentData()
            .SetType(kind)
            .SetLeague(GetLeagueName(info.league))
            .SetId(std::to_string(info.tournament))
            .SetLeaderboardId(info.GetLeaderboardId()));
}

// --- It has ended

CommandEnumerator PopupTournamentEnd::ShowFor(Engine::Handle<TournamentHandler> handler) {
    const auto answer = std::make_shared<TournamentHandler::OwnEntry>();
    co_yield Commands::WaitForCall([=](Commands::Done done) {
        handler->FetchOwnEntry(handler->GetTournamentSetting().GetLastLeaderboardId(), [=](const auto& ownEntry) {
            *answer = ownEntry;
            done();
        });
    }, longestWait);
    if (!handler->GetTournamentSetting().GetEndPUPending().GetValue()) co_return;   // he has heard of it meanwhile

    PopupTournamentEndData data;
    data.handler = handler;
    data.showGiftText = true;
    data.ownEntry = *answer;
    data.onSeen = [handler] { handler->GetTournamentSetting().GetEndPUPending().SetValue(false); };
    co_yield PopupManager::GetInstance().ShowUnasked<PopupTournamentEnd>(data);
}

void PopupTournamentEnd::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<PopupTournamentEndData>(newData);
    if (!data || !data->handler || !data->handler->HasData()) return;
    TournamentHandler& tournament = *data->handler;
    const TournamentSetting& setting = tournament.GetTournamentSetting();
    const auto& info = tournament.GetTournamentData()->tournamentInfo;   // already that of the next one
    const int previous = setting.GetLastLeagueStartedSeen(), ended = setting.GetLastStartedSeen();
    const auto& own = data->ownEntry;
    const int score = own ? own->score : setting.GetOldScore();
    const bool hasFallen = info.league < previous;
    const bool hasPlayed = score > 0 || setting.GetLastParticipatedId() == ended;   // since then he may have played in the next one

    TournamentStatusBox& box = PrepareBox();
    box.SetHeaderText(hasPlayed ? "" : GetLeagueTitle(info.league));
    box.SetDescription(!data->showGiftText ? ""
                       : hasFallen         ? Translate("pu_tournamentEnd_relegation")
                       : hasPlayed         ? Translate("pu_tournamentEnd_text")
                                           : "");
    box.SetRankInformation(StatusBoxType::End, tournament, info.league, score, own ? own->rank + 1 : -1, true, previous,
                           GetSortingOrder());
    FitFrame();

    DataFramework::Get<AnalyticsDataDispatcher>()->FireTournamentEndedSeen(
        AnalyticsTournamentData()
            .SetType(Engine::ToName(info.type))
            .SetId(std::to_string(ended))
            .SetLeague(GetLeagueName(previous))
            .SetScore(setting.GetOldScore())
            .SetLeaderboardId(setting.GetLastLeaderboardId())
            .SetOwnRank(own ? std::optional(own->rank) : std::nullopt));
}

void PopupTournamentEnd::Hide() {
    PopupTournament::Hide();
    seen();
}

}  // namespace Corvex::Zuzivaz
