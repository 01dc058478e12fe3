#include "services/backend/Players.h"

#include <algorithm>

#include "engine/core/Encoding.h"
#include "engine/core/Log.h"
#include "engine/platform/Platform.h"
#include "game/config/GameConfigBehaviour.h"
#include "services/ServerClock.h"
#include "services/logins/People.h"
#include "services/people/Crowd.h"
#include "services/tournaments/Board.h"
#include "services/tournaments/TournamentCalendar.h"

namespace Services {

using Corvex::TournamentTypes;
using Engine::Json;

namespace {

constexpr const char* unnamed = "Guest";

struct SyncedState {
    struct Profile {
        Corvex::Extension::UntrustedName userName = unnamed;
        int pictureSpriteId = 0, borderSpriteId = 0;
    };

    Profile profile;
    int maxWorld = 0, maxLevel = 0, maxEngagedLevel = 0;
};
struct SyncedLevel {
    int maxScore = -1, starCount = 0, winCount = 0;
};
struct SyncedScore {
    int id = -1, score = 0;
};

// Calls `use` with the key and content of each entry of a list in a player's saved state. The game saves lists as objects, which
// have other members, too.
template <class Use>
void ForEachEntry(const Json& parent, const char* name, const Use& use) {
    const auto list = parent.find(name);
    if (list == parent.end() || !list->is_object()) return;
    for (const auto& [key, entry] : list->items()) {
        if (entry.is_object()) use(key, entry);
    }
}

// Returns the points that a level gives in a tournament. `score` is what the game has saved for the level. In tournaments of first
// wins, that is the number of tries, and fewer tries give more points.
int GetPoints(TournamentTypes type, int score) {
    if (type != TournamentTypes::UserFirstWins) return score;
    return GetDocument().ui.firstWinsTournaments.GetPoints(/*attempts=*/score);
}

TournamentDate GetRunningWeek(std::int64_t time) { return TournamentDate::FindRunningOrNext(TournamentTypes::UserEOC, time); }

}  // namespace

Corvex::GameConfigurationWrapper& GetDocument() {
    return *Corvex::DataFramework::Get<Corvex::GameConfigBehaviour>()->GetGameConfiguration();
}

std::string GetCountry() {
    const std::string culture = Engine::Platform::GetCulture();
    return culture.substr(culture.find('-') + 1);
}

int CountCityLevels() { return GetDocument().GetLastAbsoluteLevelIndex(true) + 1; }

int CountFestivalLevels(const Fellow& bot, std::int64_t time) {
    return std::clamp(bot.CountWonLevels(time) - CountCityLevels(), 0, bot.CountWonLevels(GetRunningWeek(time).start, time));
}

// The game regularly sends the player's saved state to the backend, and `account` keeps it. Reads what the backend needs from it,
// such as the player's name and stars.
SyncedPlayer::SyncedPlayer(const Account& account) {
    const bool hasState = account.userData.is_object();
    if (!hasState) return;   // a new player, for whom the default values are right
    try {
        Read(account.userData);
    } catch (const std::exception& error) {   // players must be able to go on, even if their state is damaged
        Engine::Log::Warning("A player's state can't be read: {}", error.what());
    }
}

// Adds the results of one level to the player's totals: their wins, their stars, and their scores in tournaments.
void SyncedPlayer::AddLevel(const Json& savedLevel) {
    const auto level = Engine::FromJson<SyncedLevel>(savedLevel);
    const bool hasWon = level.maxScore > 0;
    if (!hasWon) return;
    ++wonLevels;
    wins += std::max(1, level.winCount);   // the count can be missing, but the player has won at least once
    stars += level.starCount;
    // Players can win the level during several tournaments. Each tournament adds up the points of all levels. Usually, these are
    // the saved scores. But for tournaments of first wins, the game saves the number of tries, and GetPoints() converts it.
    ForEachEntry(savedLevel, "tournamentScores", [&](const std::string& typeName, const Json& savedScore) {
        const auto [tournamentId, score] = Engine::FromJson<SyncedScore>(savedScore);
        const auto type = Engine::FindEnumValue<TournamentTypes>(typeName);   // empty if this version doesn't know the type
        if (type && score > 0) scores[{*type, tournamentId}] += GetPoints(*type, score);
    });
}

// Reads what the backend needs to know about a player from their saved state, which their device has sent.
void SyncedPlayer::Read(const Json& userData) {
    const auto state = Engine::FromJson<SyncedState>(userData);
    if (!state.profile.userName.empty()) name = state.profile.userName;
    picture = state.profile.pictureSpriteId;
    border = state.profile.borderSpriteId;

    // The device has saved the number of the last level that the player has started, counted over all cities. This number is too
    // low if a city has been inserted before the level since then. But the player has certainly started all levels before the last
    // one that is unlocked.
    const int levelsBeforeLastUnlocked = GetDocument().GetAbsoluteLevelIndex({state.maxWorld, state.maxLevel});
    maxEngagedLevel = std::max(state.maxEngagedLevel, levelsBeforeLastUnlocked);

    const auto addLevel = [this](const std::string&, const Json& savedLevel) { AddLevel(savedLevel); };
    const auto addCity = [&](const std::string&, const Json& savedCity) { ForEachEntry(savedCity, "levels", addLevel); };
    ForEachEntry(userData, "worlds", addCity);
    ReadFestival(userData);
}

// Players who have finished all cities go on in the Lantern Festival, which begins anew each week. Adds its levels to the player's
// totals. The festival is saved as "eocWorld", because it comes at the end of the content.
void SyncedPlayer::ReadFestival(const Json& userData) {
    const auto festival = userData.find("eocWorld");
    if (festival == userData.end() || !festival->is_object()) return;
    ForEachEntry(*festival, "levels", [this](const std::string&, const Json& savedLevel) { AddLevel(savedLevel); });
    const bool isOfThisWeek = festival->value("eocTournamentId", -1) == GetRunningWeek(GetServerTime()).number;
    festivalLevels = isOfThisWeek ? festival->value("eocLevelIndex", 0) : 0;
}

int SyncedPlayer::GetScore(TournamentTypes type, int tournament) const {
    const auto found = scores.find({type, tournament});
    return found != scores.end() ? found->second : 0;
}

std::string SyncedPlayer::GetCallName() const {
    const std::string shown = Engine::UnescapeUrl(name);
    return name == unnamed ? "" : shown.substr(0, shown.find("\u200B"));
}

// Returns what other players see about a real player, for example in rankings.
Corvex::FacebookUserProfile MakeProfile(const Account& account, const std::string& accountId) {
    const SyncedPlayer player(account);
    Corvex::FacebookUserProfile profile;
    profile.userId = accountId;
    profile.profileName = player.name;
    profile.profilePictureSpriteId = player.picture;
    profile.profileBorderSpriteId = player.border;
    profile.goldenStarCount = player.stars;
    const auto blueStarTournament = TournamentDate::FindRunningOrLast(TournamentTypes::UserBlueStar, GetServerTime());
    profile.blueStarCount = player.GetScore(blueStarTournament.type, blueStarTournament.number);
    profile.maxEngagedLevel = player.maxEngagedLevel;   // in the cities
    // After the last city, players go on in the Lantern Festival. It is also called "EOC", the end of the content.
    profile.eocLevelIndex = player.festivalLevels;
    profile.wonLeaderboardIds = account.wonLeaderboardIds;
    return profile;
}

// Returns what real players see about an invented player ("bot"), for example in rankings.
Corvex::FacebookUserProfile MakeProfile(const Fellow& bot, std::int64_t time) {
    const int wonLevels = bot.CountWonLevels(time), cityLevels = CountCityLevels();
    Corvex::FacebookUserProfile profile;
    profile.userId = bot.GetId();
    profile.profileName = Engine::EscapeUrl(bot.GetName());   // the game expects escaped names
    profile.profilePictureSpriteId = bot.GetPicture();
    profile.profileBorderSpriteId = bot.GetBorder();
    profile.goldenStarCount = bot.CountStars(std::min(wonLevels, cityLevels));
    const auto blueStarTournament = TournamentDate::FindRunningOrLast(TournamentTypes::UserBlueStar, time);
    profile.blueStarCount = Board::GetScore(bot, blueStarTournament, time);
    profile.maxEngagedLevel = std::min(wonLevels + 1, cityLevels);   // in the cities
    // After the last city, players go on in the Lantern Festival. It is also called "EOC", the end of the content.
    profile.eocLevelIndex = CountFestivalLevels(bot, time);
    if (const Person* person = bot.GetFacebookFriend()) {   // some bots can be Facebook friends, and have a photo there
        profile.profilePictureSpriteId = Corvex::FacebookUserProfile::FacebookProfilePictureId;
        profile.facebook = {person->id, person->name};
    }
    return profile;
}

// Returns the URL-escaped name of a real or invented player, or an empty text if there is no such player.
std::string FindProfileName(const BackendState& state, const std::string& id) {
    const auto account = state.accounts.find(id);
    if (account != state.accounts.end()) return SyncedPlayer(account->second).name;   // is already escaped in the saved state
    const auto bot = Crowd::Get().Find(id);
    return bot ? Engine::EscapeUrl(bot->GetName()) : "";
}

}  // namespace Services
