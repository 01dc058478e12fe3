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

// Returns null if the configuration contains no valid tournament of this type.
const TournamentData* FindDefinition(TournamentTypes type) {
    const TournamentData* found = GetConfiguration().GetTournament(type);
    return found && found->IsPossible() ? found : nullptr;
}

bool IsRunning(const TournamentData& definition) {
    const Engine::UtcTime now = Clock::GetUtc();
    return definition.GetStartDate() <= now && now < definition.GetEndDate();
}

// There are two groups of tournaments: those of the Lantern Festival, and all others. Each group has its own screens.
bool IsInGroup(const TournamentHandler& tournament, SharedLeagueTypes sharedLeague) {
    return tournament.HasData() && tournament.GetTournamentData()->tournamentInfo.sharedLeague == sharedLeague;
}

// Returns true if the tournament is running, and the player has won enough levels to take part.
bool IsOpenToPlayer(const TournamentHandler& tournament) {
    const Engine::UtcTime now = Clock::GetUtc();
    const bool isRunning = tournament.GetStartDate() < now && now < tournament.GetEndDate();
    const int minLevel = GetConfiguration().ui.blueStarTournaments.minLevel;   // for all types of tournaments
    return isRunning && GetPlayer().GetProgress().GetCurrentLevelIndex() >= minLevel;
}

// Called when a new tournament replaces the last one, so that the player starts without a score. Keeps the old score for the popup
// with the results.
void StartWithoutScore(TournamentHandler& tournament, int newId) {
    const TournamentTypes type = tournament.GetTournamentType();
    TournamentSetting& setting = tournament.GetTournamentSetting();   // what is saved about the player
    const int lastId = setting.GetCurrentId();
    const bool isFirstTournament = lastId == -1;
    setting.SetOldScore(isFirstTournament ? 0 : GetPlayer().GetProgress().GetTournamentScore(type, lastId));
    setting.SetLastSeenRank(-1);   // none yet
    GetPlayer().WipeLeaderboardProgress(type);   // removes the points that levels have earned in the last tournament
    setting.SetCurrentId(newId);
}

// Returns true if a newer tournament is about to replace the player's last one. Scores that were won offline must be
// sent to the server before that, because TakeNewTournament() clears them.
bool MustSendScores() {
    return std::ranges::any_of(GetConfiguration().tournaments, [](const TournamentData& definition) {
        const int last = GetPlayer().GetSettings().GetTournamentSetting(definition.tournamentInfo.type).GetCurrentId();
        return definition.IsPossible() && last >= 0 && last < definition.tournamentInfo.tournament;
    });
}

// Sends the player's scores to the server. Then loads the configuration again, because the scores may have moved the
// player to another league. Gives up after 10 seconds.
Engine::Routine SendScores() {
    constexpr double timeoutSeconds = 10;
    const auto result = std::make_shared<std::optional<CloudSync::Result>>();
    GetPlayer().GetCloudSync().SyncProgress([result](CloudSync::Result answer) { *result = answer; }, /*force=*/true);
    const auto isOver = [end = Clock::GetRealtime() + timeoutSeconds](bool isAnswered) {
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
    // The rules of the leagues are static, so they outlive this component. Start without those of an earlier one.
    for (const auto& [type, name] : Engine::GetEnumNames<TournamentTypes>()) {
        TournamentHandler::lastRanksOfGiftTiers[type].clear();
        TournamentHandler::promotionRanks[type] = 0;
        TournamentHandler::relegationRanks[type] = 0;
        TournamentHandler::targetSize[type] = 0;
    }
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded.Add(
        this, &LeaderboardBehaviour::OnServerConfigurationsLoaded);
    TournamentHandler::stateChanged.Add(this, &LeaderboardBehaviour::OnTournamentStateChanged);
}

void LeaderboardBehaviour::OnUpdate() {
    if (!allowUpdate) return;
    for (TournamentHandler* tournament : GetTournaments()) tournament->Update();
}

// --- Tournaments

// Returns the current tournament of this type. There is one handler for each type. It is created when it is first needed, and then
// keeps its data, such as the dates. To read the data from the configuration again, set `skipCache`. With `replaceNullData`, that
// only happens if the handler has no data.
TournamentHandler& LeaderboardBehaviour::GetTournament(TournamentTypes type, bool replaceNullData, bool skipCache) {
    auto found = std::ranges::find(tournaments, type, [](auto& each) { return each->GetTournamentType(); });
    const bool isNew = found == tournaments.end();
    if (isNew) found = tournaments.insert(found, std::make_unique<TournamentHandler>(type));
    TournamentHandler& tournament = **found;
    const bool mustReadData = isNew || skipCache || (replaceNullData && !tournament.HasData());
    if (mustReadData) tournament.UpdateTournamentData(FindDefinition(type));
    return tournament;
}

// Returns the tournaments that the game has needed so far: GetTournament() creates each of them on first use. If there are none
// yet, creates all, because callers rely on at least one.
std::vector<TournamentHandler*> LeaderboardBehaviour::GetTournaments() {
    if (tournaments.empty()) {
        for (const auto& [type, name] : Engine::GetEnumNames<TournamentTypes>()) GetTournament(type);   // adds it to `tournaments`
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

// Returns the tournament of a group in which the player can take part now, or null.
TournamentHandler* LeaderboardBehaviour::GetActiveTournament(SharedLeagueTypes sharedLeague) {
    for (TournamentHandler* tournament : GetActiveTournaments()) {
        if (IsInGroup(*tournament, sharedLeague)) return tournament;
    }
    return nullptr;
}

// Chooses the tournament of a group that its screens show: the running one, or else the one that starts next, or else the one that
// ended last.
TournamentHandler& LeaderboardBehaviour::GetSuitableTournament(SharedLeagueTypes sharedLeague) {
    const auto all = GetTournaments();
    const Engine::UtcTime now = Clock::GetUtc();
    TournamentHandler *next = nullptr, *last = nullptr;
    for (TournamentHandler* each : all) {
        if (!IsInGroup(*each, sharedLeague)) continue;
        if (each->IsRunning()) return *each;
        const bool startsLater = each->GetStartDate() > now, hasEnded = each->GetEndDate() < now;
        if (startsLater && (!next || each->GetStartDate() < next->GetStartDate())) next = each;
        if (hasEnded && (!last || each->GetEndDate() > last->GetEndDate())) last = each;
    }
    if (next) return *next;
    if (last) return *last;
    return *all.front();   // the server has sent no tournament of this group, but callers need one, even if it has no data
}

// Returns the tournament of a group whose ranking players can see: the running one, or else the one that ended last. Its handler
// may already have the dates of the next tournament of the same type, which is a week later.
TournamentHandler& LeaderboardBehaviour::GetRankedTournament(SharedLeagueTypes sharedLeague) {
    TournamentHandler* ranked = &GetSuitableTournament(sharedLeague);
    if (ranked->IsRunning()) return *ranked;
    const auto getLastEnd = [](const TournamentHandler& tournament) {
        const bool hasEnded = tournament.GetEndDate() < Clock::GetUtc();
        return hasEnded ? tournament.GetEndDate() : tournament.GetEndDate() - std::chrono::weeks(1);
    };
    for (TournamentHandler* each : GetTournaments()) {
        if (IsInGroup(*each, sharedLeague) && getLastEnd(*each) > getLastEnd(*ranked)) ranked = each;
    }
    return *ranked;
}

// --- New tournaments

void LeaderboardBehaviour::OnServerConfigurationsLoaded() {
    const bool isFirst = !DataFramework::Get<GameConfigLoader>()->GetServerConfigurationsReceived();
    // If SetupFromServerConfig() is still running, it uses the new configuration.
    if (!setup.IsRunning()) setup = StartRoutine(SetupFromServerConfig(isFirst));
}

// Called when the server has sent a configuration. It describes the current tournaments, which may be new. `isFirst` is true for
// the first configuration after the start of the game.
Engine::Routine LeaderboardBehaviour::SetupFromServerConfig(bool isFirst) {
    while (!GetPlayer().IsInitialized()) co_await Engine::NextFrame{};   // the player's saved data is still loading
    // In a new tournament, the player's score starts at 0 again. So first send scores that the server doesn't have yet.
    if (MustSendScores()) co_await SendScores();
    const auto definitions = GetConfiguration().tournaments;
    for (const TournamentData& definition : definitions) {
        const bool isThereATournament = definition.tournamentInfo.tournament >= 0;   // -1 if there is none of this type now
        if (definition.IsPossible()) {
            TakeNewTournament(definition);
        } else if (isThereATournament) {
            Engine::Log::Warning("tournament {} ends before it begins", definition.tournamentInfo.GetLeaderboardId());
        }
    }
    MarkDuePopups();   // a popup tells the player when a tournament has started or ended
    if (isFirst) {   // later, each tournament requests its ranking itself when something has changed
        for (TournamentHandler* tournament : GetTournaments()) tournament->UpdateLeaderboard();
    }
}

// Players compete in one tournament after another, and each has a higher number than the last. Called when the server has sent the
// current tournament. Usually, this is the next one, in which the player starts without a score, or the same as before.
void LeaderboardBehaviour::TakeNewTournament(const TournamentData& definition) {
    TournamentHandler& tournament = GetTournament(definition.tournamentInfo.type, /*replaceNullData=*/true);
    TournamentSetting& setting = tournament.GetTournamentSetting();   // what is saved about the player
    const int newId = definition.tournamentInfo.tournament;
    // Even if this isn't a new tournament, its dates may have changed, because the player has travelled to another time zone.
    tournament.UpdateTournamentData(&definition);
    const bool isNew = newId > setting.GetCurrentId();   // the saved ID is -1 if there was no tournament before
    if (!isNew) return;
    StartWithoutScore(tournament, newId);
    tournament.UpdateStateWithForceRefresh();   // tells the rest of the game about the change
}

// Decides which popups about the start and the end of tournaments are due. ShowPusWhenAllowed() opens them.
void LeaderboardBehaviour::MarkDuePopups() {
    for (const auto& [type, name] : Engine::GetEnumNames<TournamentTypes>()) {
        if (type == TournamentTypes::UserEOC) continue;   // players see its results in PopupEOCEnd
        TournamentHandler& tournament = GetTournament(type);
        CheckEnd(tournament);
        CheckStart(tournament);
    }
}

// When the server has sent the next tournament, the last one that was announced to the player has ended. Marks the popup with its
// results as pending, unless that has happened before.
void LeaderboardBehaviour::CheckEnd(TournamentHandler& tournament) {
    TournamentSetting& setting = tournament.GetTournamentSetting();
    const int announcedId = setting.GetLastStartedSeen();   // -1 if the player hasn't been told about any tournament yet
    const bool isReplaced = announcedId < tournament.GetConfiguredId();
    const bool isEndHandled = setting.GetLastEndedSeen() >= announcedId;
    if (announcedId < 0 || !isReplaced || isEndHandled) return;
    setting.GetEndPopupPending().SetValue(true);
    setting.SetLastEndedSeen(announcedId);
}

// When a new tournament has begun, a popup tells the player about it. Checks whether this popup is due, and notes that. It opens as
// soon as the player is on the map.
void LeaderboardBehaviour::CheckStart(TournamentHandler& tournament) {
    TournamentSetting& setting = tournament.GetTournamentSetting();   // what is saved about the player
    // The player first has to see the results of their last tournament. This function is called again after that.
    const bool hasUnseenResults = setting.GetEndPopupPending().GetValue();
    const bool isAlreadyAnnounced = setting.GetLastStartedSeen() >= tournament.GetConfiguredId();
    if (hasUnseenResults || isAlreadyAnnounced || !IsOpenToPlayer(tournament)) return;

    // The popup with the results needs the old values, so they are only overwritten after the player has seen it.
    const auto& info = tournament.GetTournamentData()->tournamentInfo;
    setting.GetStartPopupPending().SetValue(true);
    setting.SetLastStartedSeen(tournament.GetConfiguredId());
    setting.SetLastLeaderboardId(info.GetLeaderboardId());
    setting.SetLastLeagueStartedSeen(info.league);
}

// --- Popups

void LeaderboardBehaviour::OnTournamentStateChanged(TournamentHandler&) {
    if (PopupManager::IsNull()) return;   // the map calls ShowPusWhenAllowed() when it opens
    MarkDuePopups();
    // Opens the pending popups if the player is already on the map.
    if (const auto& map = PopupManager::GetInstance().GetLevelMap()) map->ScheduleNews();
}

// Called when the player is on the map. Opens a popup with the results of each tournament that has ended, and then a popup for each
// tournament that has started. The player may be busy with something else. Then the popup stays pending, and opens another time.
CommandEnumerator LeaderboardBehaviour::ShowPusWhenAllowed() {
    const auto& types = Engine::GetEnumNames<TournamentTypes>();
    for (const auto& [type, name] : types) {
        TournamentHandler& tournament = GetTournament(type);
        const bool hasUnseenResults = tournament.HasData() && tournament.GetTournamentSetting().GetEndPopupPending().GetValue();
        if (!hasUnseenResults) continue;
        co_yield PopupTournamentEnd::ShowFor(tournament);
        CheckStart(tournament);   // now that the player has seen the results, the popup about the next tournament can be due
    }
    for (const auto& [type, name] : types) {
        TournamentHandler& tournament = GetTournament(type);
        TournamentSetting& setting = tournament.GetTournamentSetting();
        if (!tournament.HasData()) continue;
        const bool isOver = !IsRunning(*tournament.GetTournamentData());
        if (isOver) setting.GetStartPopupPending().SetValue(false);   // too late to announce the start
        const bool hasUnseenResults = setting.GetEndPopupPending().GetValue();   // the player was too busy for them
        if (hasUnseenResults || !setting.GetStartPopupPending().GetValue()) continue;
        PopupTournamentStartData data;
        data.handler = tournament;
        data.onSeen = [&setting] { setting.GetStartPopupPending().SetValue(false); };
        co_yield PopupManager::GetInstance().ShowIfFree<PopupTournamentStart>(data);
    }
}

// --- The player's own entry

// Describes the player like the other players in a ranking, for example with their name and their picture. The ranking from the
// server also contains the player, but this is the latest data.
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
