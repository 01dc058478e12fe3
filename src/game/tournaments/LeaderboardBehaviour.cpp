#include "game/tournaments/LeaderboardBehaviour.h"

#include <algorithm>

#include "engine/core/Enum.h"
#include "engine/core/Log.h"
#include "engine/scene/ComponentTypes.h"
#include "game/backend/GameConfigLoader.h"
#include "game/backend/records/ClubRecords.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/logins/FBHandler.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "game/tournaments/popups/PopupTournament.h"

namespace Corvex {

using CommandLibrary::CommandEnumerator;
using Engine::Clock;
using Popup::PopupManager;
using Zuzivaz::PopupTournamentEnd;
using Zuzivaz::PopupTournamentStart;
using Zuzivaz::PopupTournamentStartData;

REGISTER_COMPONENT(LeaderboardBehaviour)

namespace {

// None: it was never given a number, or ends before it begins.
const TournamentData* FindDefinition(TournamentTypes type) {
    const TournamentData* found = GetConfiguration().GetTournament(type);
    return found && found->IsPossible() ? found : nullptr;
}

bool IsRunning(const TournamentData& definition) {
    const Engine::UtcTime now = Clock::GetUtc();
    return definition.GetStartDate() <= now && now < definition.GetEndDate();
}

// What the player has won offline still counts for the last tournament, if the backend hears of it before it is cleared here.
bool HasScoresToSend() {
    return std::ranges::any_of(GetConfiguration().tournaments, [](const TournamentData& definition) {
        const int last = GetPlayer().GetSettings().GetTournamentSetting(definition.tournamentInfo.type).GetCurrentId();
        return definition.IsPossible() && last >= 0 && last < definition.tournamentInfo.tournament;
    });
}

// They may lift him into another league, of which the next configuration tells.
Engine::Routine SendScores() {
    constexpr double atMost = 10;
    const auto result = std::make_shared<std::optional<CloudSync::Result>>();
    GetPlayer().GetCloudSync().SyncProgress([result](CloudSync::Result answer) { *result = answer; }, true);
    const auto isOver = [end = Clock::GetRealtime() + atMost](bool isAnswered) {
        return isAnswered || Clock::GetRealtime() >= end;
    };
    co_await Engine::Until{[=] { return isOver(result->has_value()); }};
    if (*result != CloudSync::Result::Success) co_return;
    const auto loader = DataFramework::Get<GameConfigLoader>();
    loader->TryToGetConfiguration();
    co_await Engine::Until{[=] { return isOver(!loader->IsGettingConfiguration()); }};
}

}  // namespace

void LeaderboardBehaviour::OnCreate() {
    for (const auto& [type, name] : Engine::GetEnumNames<TournamentTypes>()) {
        TournamentHandler::decendingGiftRanks[type].clear();
        for (auto* ranks :
             {&TournamentHandler::promotionRanks, &TournamentHandler::relegationRanks, &TournamentHandler::targetSize}) {
            (*ranks)[type] = 0;
        }
    }
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded.Add(
        this, &LeaderboardBehaviour::OnServerConfigurationsLoaded);
    TournamentHandler::stateChanged.Add(this, &LeaderboardBehaviour::OnTournamentStateChanged);
}

void LeaderboardBehaviour::OnUpdate() {
    if (!allowUpdate) return;
    for (TournamentHandler* tournament : GetTournaments()) tournament->Update();
}

// --- Which there are

TournamentHandler& LeaderboardBehaviour::GetTournament(TournamentTypes type, bool replaceNullData, bool skipCache) {
    const auto found = std::ranges::find(tournaments, type, [](auto& each) { return each->GetTournamentType(); });
    const bool isNew = found == tournaments.end();
    TournamentHandler& tournament = isNew ? *tournaments.emplace_back(std::make_unique<TournamentHandler>(type)) : **found;
    if (isNew || skipCache || (replaceNullData && !tournament.HasData())) tournament.UpdateTournamentData(FindDefinition(type));
    return tournament;
}

std::vector<TournamentHandler*> LeaderboardBehaviour::GetTournaments() {
    if (tournaments.empty()) {
        for (const auto& [type, name] : Engine::GetEnumNames<TournamentTypes>()) GetTournament(type);
    }
    std::vector<TournamentHandler*> all;
    for (const auto& tournament : tournaments) all.push_back(tournament.get());
    return all;
}

std::vector<TournamentHandler*> LeaderboardBehaviour::GetActiveTournaments() {
    auto active = GetTournaments();
    std::erase_if(active, [](const auto* tournament) { return !tournament->CanParticipate(); });
    return active;
}

TournamentHandler* LeaderboardBehaviour::GetActiveTournament(SharedLeagueTypes sharedLeague) {
    for (TournamentHandler* tournament : GetActiveTournaments()) {
        if (tournament->HasData() && tournament->GetTournamentData()->tournamentInfo.sharedLeague == sharedLeague) {
            return tournament;
        }
    }
    return nullptr;
}

TournamentHandler& LeaderboardBehaviour::GetSuitableTournament(SharedLeagueTypes sharedLeague) {
    const auto all = GetTournaments();
    const Engine::UtcTime now = Clock::GetUtc();
    TournamentHandler *next = nullptr, *last = nullptr;
    for (TournamentHandler* each : all) {
        if (!each->HasData() || each->GetTournamentData()->tournamentInfo.sharedLeague != sharedLeague) continue;
        if (each->IsRunning()) return *each;
        if (each->GetStartDate() > now && (!next || each->GetStartDate() < next->GetStartDate())) next = each;
        if (each->GetEndDate() < now && (!last || each->GetEndDate() > last->GetEndDate())) last = each;
    }
    return next ? *next : last ? *last : *all.front();
}

// --- What the calendar brings

void LeaderboardBehaviour::OnServerConfigurationsLoaded() {
    const bool isFirst = !DataFramework::Get<GameConfigLoader>()->GetServerConfigurationsReceived();
    if (!setup.IsRunning()) setup = StartRoutine(SetupFromServerConfig(isFirst));   // else that takes this one, too
}

Engine::Routine LeaderboardBehaviour::SetupFromServerConfig(bool isFirst) {
    while (!GetPlayer().IsInitialized()) co_await Engine::NextFrame{};
    if (HasScoresToSend()) co_await SendScores();
    const auto definitions = GetConfiguration().tournaments;
    for (const TournamentData& definition : definitions) {
        if (definition.IsPossible()) {
            TakeNewTournament(definition);
        } else if (definition.tournamentInfo.tournament >= 0) {
            Engine::Log::Warning("The tournament {} ends before it begins", definition.tournamentInfo.GetLeaderboardId());
        }
    }
    CheckTournaments();
    if (!isFirst) co_return;
    for (TournamentHandler* tournament : GetTournaments()) tournament->UpdateLeaderboard();   // nobody had answered before
}

// The scores take their number from the definition, so that comes first.
void LeaderboardBehaviour::TakeNewTournament(const TournamentData& definition) {
    const auto [sharedLeague, type, number, league, division, maxLeague] = definition.tournamentInfo;
    TournamentHandler& tournament = GetTournament(type, true);
    if (tournament.GetEventId() <= number) tournament.UpdateTournamentData(&definition);   // who travels has other hours

    TournamentSetting& setting = tournament.GetTournamentSetting();
    const int last = setting.GetCurrentId();
    if (last > number && IsRunning(definition)) {   // the clock went ahead when that was taken
        tournament.UpdateTournamentData(&definition);
        setting.GoBackTo(number);
        tournament.UpdateStateWithForceRefresh();
    }
    if (last >= number) return;
    setting.SetOldScore(last == -1 ? 0 : GetPlayer().GetProgress().GetTournamentScore(type, last));
    setting.SetLastSeenRank(-1);
    GetPlayer().WipeLeaderboardProgress(type);
    setting.SetCurrentId(number);
    tournament.UpdateStateWithForceRefresh();
}

void LeaderboardBehaviour::CheckTournaments() {
    for (const auto& [type, name] : Engine::GetEnumNames<TournamentTypes>()) {
        if (type == TournamentTypes::UserEOC) continue;
        TournamentHandler& tournament = GetTournament(type);
        CheckEnd(tournament);
        CheckStart(tournament);
    }
}

void LeaderboardBehaviour::CheckEnd(TournamentHandler& tournament) {
    TournamentSetting& setting = tournament.GetTournamentSetting();
    const int started = setting.GetLastStartedSeen();
    if (started < 0 || setting.GetLastEndedSeen() >= started || started >= tournament.GetEventId()) return;
    setting.GetEndPUPending().SetValue(true);
    setting.SetLastEndedSeen(started);
}

// What is saved of the last start tells about the one that has ended: it stays until the player has seen that.
void LeaderboardBehaviour::CheckStart(TournamentHandler& tournament) {
    TournamentSetting& setting = tournament.GetTournamentSetting();
    const Engine::UtcTime now = Clock::GetUtc();
    if (setting.GetEndPUPending().GetValue() || setting.GetLastStartedSeen() >= tournament.GetEventId()) return;
    if (now <= tournament.GetStartDate() || now >= tournament.GetEndDate()) return;
    const int minLevel = GetConfiguration().ui.blueStarTournaments.minLevel;
    if (GetPlayer().GetProgress().GetCurrentLevelIndex() < minLevel) return;
    const auto& info = tournament.GetTournamentData()->tournamentInfo;
    setting.GetStartPUPending().SetValue(true);
    setting.SetLastStartedSeen(info.tournament);
    setting.SetLastLeaderboardId(info.GetLeaderboardId());
    setting.SetLastLeagueStartedSeen(info.league);
}

// --- What the player is shown of it

void LeaderboardBehaviour::OnTournamentStateChanged(TournamentHandler&) {
    if (PopupManager::IsNull()) return;   // the map asks by itself when it opens
    CheckTournaments();
    if (const auto& map = PopupManager::GetInstance().GetLevelMap()) map->TryShowLatecomers();
}

CommandEnumerator LeaderboardBehaviour::ShowPusWhenAllowed() { return GetPendingTournamentPUs(); }

// Each comes until he has closed it, and first of all what is over. What he opens himself on the way leaves the others for later.
CommandEnumerator LeaderboardBehaviour::GetPendingTournamentPUs() {
    const auto& types = Engine::GetEnumNames<TournamentTypes>();
    for (const auto& [type, name] : types) {
        TournamentHandler& tournament = GetTournament(type);
        if (!tournament.HasData() || !tournament.GetTournamentSetting().GetEndPUPending().GetValue()) continue;
        co_yield PopupTournamentEnd::ShowFor(tournament);
        CheckStart(tournament);
    }
    for (const auto& [type, name] : types) {
        TournamentHandler& tournament = GetTournament(type);
        TournamentSetting& setting = tournament.GetTournamentSetting();
        if (!tournament.HasData()) continue;
        if (!IsRunning(*tournament.GetTournamentData())) setting.GetStartPUPending().SetValue(false);   // he has missed it
        if (setting.GetStartPUPending().GetValue() && !setting.GetEndPUPending().GetValue()) {
            PopupTournamentStartData data;
            data.handler = tournament;
            data.onSeen = [&setting] { setting.GetStartPUPending().SetValue(false); };
            co_yield PopupManager::GetInstance().ShowUnasked<PopupTournamentStart>(data);
        }
    }
}

// --- The player's own entry

RankingUserProfile LeaderboardBehaviour::GetMyRankingEntry() {
    UserProgress& progress = GetPlayer().GetProgress();
    UserSettings& settings = GetPlayer().GetSettings();
    ProfileSettings& profile = settings.GetProfile();

    RankingUserProfile entry;
    entry.profileName = profile.GetUserName();
    entry.profileBorderSpriteId = profile.GetBorderSpriteId();
    entry.profilePictureSpriteId = profile.GetPictureSpriteId();
    entry.selectedTileSetId = settings.GetSelectedTileSetId();
    entry.userId = progress.GetConfiguration().myLinkedCognitoId;
    entry.goldenStarCount = progress.GetStarCount();
    entry.blueStarCount = GetTournament(TournamentTypes::UserBlueStar).GetLocalScore();
    entry.maxEngagedLevel = progress.GetMaxEngagedLevel();
    entry.eocLevelIndex = progress.GetEOCWorld().GetEOCLevelIndex().GetValue();
    const FBUser& me = DataFramework::Get<FBHandler>()->GetMe();
    entry.facebook = {me.facebookId, me.GetFirstName()};
    if (const auto club = settings.GetClubSettings().GetClubProfile()) entry.clubProfile = *club;
    entry.isOwn = true;
    return entry;
}

}  // namespace Corvex
