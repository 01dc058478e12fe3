#include "services/backend/ClubCalls.h"

#include <algorithm>

#include "engine/core/Encoding.h"
#include "engine/core/Random.h"
#include "engine/core/Strings.h"
#include "game/config/GameConfigurationWrapper.h"
#include "services/Durations.h"
#include "services/ServerClock.h"
#include "services/backend/Players.h"
#include "services/clubs/Newcomers.h"
#include "services/identity/IdentityServices.h"
#include "services/tournaments/PlayerTournaments.h"

namespace Services {

using Corvex::ErrorCodes;
using Corvex::Extension::MakeTextSafe, Corvex::Extension::Lines;
using Engine::Json;

namespace {

constexpr std::int64_t maxAge = 30 * day;

// `deeds` is what real players have done in a club, such as writing messages or giving hearts. Deletes what is older than 30 days,
// because the club doesn't show it any more.
void DeleteOldDeeds(ClubDeeds& deeds) {
    const std::int64_t oldest = GetServerTime() - maxAge;
    const auto isOld = [=](const auto& each) { return each.at < oldest; };
    std::erase_if(deeds.messages, isOld);
    std::erase_if(deeds.requests, isOld);
    std::erase_if(deeds.helps, isOld);
    std::erase_if(deeds.rewards, isOld);
    std::erase_if(deeds.claims, isOld);
    std::erase_if(deeds.flags, isOld);
    std::erase_if(deeds.boxes, [=](const auto& giftBox) { return giftBox.timestamp < oldest; });
    std::erase_if(deeds.players, [=](const auto& membership) {
        const bool hasLeft = membership.until != 0;
        return hasLeft && membership.until < oldest;
    });
}

// Letters bring gifts and news to the player's inbox. Deletes letters that are older than 30 days, if the player has taken what was
// in them.
void DeleteOldLetters(Account& account) {
    const std::int64_t oldest = GetServerTime() - maxAge;
    std::erase_if(account.letters, [&](const Account::Letter& letter) {
        const bool isOld = letter.isRedeemed && letter.deliveredAt < oldest;
        if (!isOld) return false;
        // If the player's last score in a tournament arrives late, the prize is sent again, unless a letter shows that the player
        // has already taken it. So keep this letter as long as the account remembers the tournament.
        const auto isPrizeOf = [&](const auto& tournament) { return letter.id == GetPrizeId(tournament); };
        return std::ranges::none_of(account.tournaments, isPrizeOf);
    });
}

}  // namespace

void Refuse(ErrorCodes code, const char* reason) { throw HandledError(code, reason); }

// Reads a text that a player has written for others, without control characters and the like. Refuses the backend call if the text
// is too long or has bad words.
std::string ReadCleanText(const Json& json, int maxLength) {
    if (json.is_null()) return "";
    if (!json.is_string()) Refuse(ErrorCodes::messageNotAString, "The text isn't a string");
    const std::string& written = json.get_ref<const std::string&>();
    const int noLimit = static_cast<int>(written.size());   // long texts must be refused below, not cut by MakeTextSafe()
    const std::string safeText = MakeTextSafe(written, noLimit, Lines::Several);
    const std::string text(Engine::Trim(safeText));
    if (Engine::CountUtf16Units(text) > maxLength) Refuse(ErrorCodes::maxLengthExceeded, "This text is too long");
    if (!IdentityServices::Get().moderation.IsClean(text))
        Refuse(ErrorCodes::messageFoulmouthed, "The text contains bad words");
    return text;
}

// Reads the settings that a player has entered for a new or existing club. Refuses bad texts, and corrects numbers that are out of
// range.
Corvex::Clubs::ClubData ReadClubData(const BackendCall& call) {
    using Corvex::Clubs::ClubData, Corvex::Clubs::ClubRegion;
    constexpr int minNameLength = 3, maxNameLength = 30, maxMottoLength = 200;
    constexpr int lastRegion = static_cast<int>(ClubRegion::Oceanic);
    const Json& json = Engine::CheckType(call.parameters.at("clubData"), Json::value_t::object);
    auto data = Engine::FromJson<ClubData>(json);
    const Json name = json.value("clubName", Json());
    if (!name.is_string()) Refuse(ErrorCodes::clubNameIsNotString, "The club's name isn't a string");
    data.clubName = ReadCleanText(name, maxNameLength);
    if (Engine::CountUtf16Units(data.clubName) < minNameLength)
        Refuse(ErrorCodes::clubNameMustHaveThreeChars, "The club's name is too short");
    data.clubMotto = ReadCleanText(json.value("clubMotto", Json()), maxMottoLength);
    data.clubBadgeId = std::max(0, data.clubBadgeId);
    // Leaders can't require a higher level than their own, unless the club already does. With -1, everybody may join.
    const int currentMinLevel = call.account.clubId.empty() ? 0 : GetOwnClub(call).GetData().clubMinLevelIndex;
    const int ownLevel = SyncedPlayer(call.account).maxEngagedLevel;
    data.clubMinLevelIndex = std::clamp(data.clubMinLevelIndex, -1, std::max({0, currentMinLevel, ownLevel}));
    data.clubRegion = static_cast<ClubRegion>(std::clamp(static_cast<int>(data.clubRegion), 0, lastRegion));
    return data;
}

LiveClub GetOwnClub(const BackendCall& call) {
    if (call.account.clubId.empty()) Refuse(ErrorCodes::permissionDenied, "The player isn't in a club");
    return LiveClub(call.state, call.account.clubId);
}

LiveClub GetLedClub(const BackendCall& call) {
    LiveClub club = GetOwnClub(call);
    const ClubMember* member = club.GetRoster().FindMember(call.accountId);
    if (!member || !member->IsLeading()) Refuse(ErrorCodes::permissionDenied, "Only the club's leaders can do this");
    return club;
}

Json GetOwnProfile(const BackendCall& call) {
    return Engine::ToJson(GetOwnClub(call).GetPrivateProfile(call.accountId));
}

ClubDeeds& GetDeeds(const BackendCall& call) { return call.state.clubs[call.account.clubId]; }

bool IsDoneAlready(const BackendCall& call, const std::vector<ClubDeeds::Deed>& deeds, const std::string& about) {
    return std::ranges::any_of(deeds, [&](const auto& deed) { return deed.about == about && deed.by == call.accountId; });
}

bool IsBanned(const BackendCall& call, const std::string& clubId) {
    const auto deeds = call.state.clubs.find(clubId);
    const auto isAboutCaller = [&](const auto& deed) { return deed.about == call.accountId; };
    return deeds != call.state.clubs.end() && std::ranges::any_of(deeds->second.kicked, isAboutCaller);
}

void CheckRoom(const LiveClub& club, ErrorCodes refusal) {
    if (club.CountMembers() >= ClubRoster::maxMembers) Refuse(refusal, "This club is full");
}

void CheckLevel(const BackendCall& call, const LiveClub& club) {
    const int requiredLevel = std::max(GetDocument().clubMinLevelIndex.value_or(0), club.GetData().clubMinLevelIndex);
    if (SyncedPlayer(call.account).maxEngagedLevel < requiredLevel)
        Refuse(ErrorCodes::unreachedLevel, "The player hasn't reached the required level");
}

// Makes a real player a member of a club, and deletes all their applications, because players can only be in one club.
void Join(BackendState& state, const std::string& accountId, const std::string& clubId, std::int64_t time) {
    Account& account = state.accounts[accountId];
    account.clubId = clubId;
    account.wasRemoved = false;   // if another club has kicked the player out before, they needn't be told any more
    account.applications.clear();
    state.clubs[clubId].players.push_back({.id = accountId, .from = time});
}

// Ends a real player's membership. The club still remembers when the player was a member.
void Leave(BackendState& state, const std::string& accountId, std::int64_t time) {
    Account& account = state.accounts[accountId];
    ClubDeeds& deeds = state.clubs[account.clubId];
    for (auto& stay : deeds.players) {
        const bool isCurrentStay = stay.id == accountId && stay.until == 0;
        if (isCurrentStay) stay.until = time;
    }
    deeds.roles.erase(accountId);
    account.clubId.clear();
}

// Puts a message about a club into a player's inbox, for example that it has accepted them. `messageLocTag` is the key of the text.
void SendClubMessage(Account& to, const std::string& messageLocTag, const std::string& clubName) {
    const std::string code = Engine::Random::MakeGuid();
    to.letters.push_back({.id = code,
                          .redeemCode = code,
                          .deliveredAt = GetServerTime(),
                          .request = {{"type", "ClubMessage"},
                                      {"messageLocTag", messageLocTag},
                                      {"clubName", clubName},
                                      {"descriptionLocTag", "inbox_club_answer"},
                                      {"buttonLocTag", "inbox_club_read"}}});
}

namespace {

// Runs before each call from the game. Deletes old data about the player and their club.
void TidyUp(BackendCall& call, std::int64_t now) {
    DeleteOldLetters(call.account);   // from the player's inbox
    const bool isInClub = !call.account.clubId.empty();
    if (isInClub) {
        DeleteOldDeeds(GetDeeds(call));   // for example what real players have written in the club's chat
        // A new version of the game can lack a club that an earlier version has invented.
        if (!LiveClub::Exists(call.state, call.account.clubId)) Leave(call.state, call.accountId, now);
    }
    std::erase_if(call.account.applications,
                  [&](const auto& application) { return !LiveClub::Exists(call.state, application.clubId); });
}

// Tells the caller which clubs have answered their applications. The caller joins the first club that has accepted them.
void DeliverAnswersToApplications(BackendCall& call, std::int64_t now) {
    std::vector<Account::Application> answered;
    std::ranges::copy_if(call.account.applications, std::back_inserter(answered),
                         [=](const auto& each) { return each.answeredAt <= now; });
    std::ranges::sort(answered, {}, &Account::Application::answeredAt);
    for (const auto& application : answered) {
        std::erase_if(call.account.applications, [&](const auto& each) { return each.id == application.id; });
        const LiveClub club(call.state, application.clubId);
        const bool canJoin = application.isAccepted && club.CountMembers() < ClubRoster::maxMembers;
        SendClubMessage(call.account, canJoin ? "club_invite_accepted" : "club_invite_rejected", club.GetData().clubName);
        if (canJoin) {
            Join(call.state, call.accountId, application.clubId, now);   // also deletes the caller's other applications
            return;
        }
    }
}

// Another member of the club has rewarded the player with gold, for being the best of a week. Puts a letter with the gold into the
// player's inbox. `occasion` says which week it was, and in what the player was the best.
void SendReward(BackendCall& call, const std::string& occasion, const std::string& giverId) {
    auto& letters = call.account.letters;
    const std::string id = fmt::format("reward {} {}", occasion, giverId);
    const bool wasSentBefore = std::ranges::find(letters, id, &Account::Letter::id) != letters.end();
    if (wasSentBefore) return;   // this runs whenever the player opens the inbox
    const int gold = GetDocument().ui.club.contributeToWeeklyStat;   // the amount of a reward
    letters.push_back({.id = id,
                       .redeemCode = Engine::Random::MakeGuid(),
                       .deliveredAt = GetServerTime(),
                       .request = {{"type", "WeeklyStat"},
                                   {"contributorId", giverId},
                                   {"contributorName", FindProfileName(call.state, giverId)},
                                   {"descriptionLocTag", "inbox_club_reward"},
                                   {"bundle", {{"id", "clubReward"}, {"goods", {{"Gold", gold}}}}}}});
}

}  // namespace

// The backend does nothing between calls. So each call begins with what has become due: old data is deleted, invented players join
// the clubs of real ones, and the caller's applications to clubs are answered.
void CatchUpWithClubs(BackendCall& call) {
    const std::int64_t now = GetServerTime();
    TidyUp(call, now);
    for (auto& [id, deeds] : call.state.clubs) {
        const bool isFoundedByPlayer = !deeds.founder.empty();
        if (isFoundedByPlayer) LetNewcomersIn(id, deeds, now);
    }
    DeliverAnswersToApplications(call, now);
}

// Each week, a club names the member who has won the most levels, and the one who has given the most hearts. Other members can
// reward these two with gold. This runs when a player opens their inbox. If they are one of the two, they find a letter for each
// reward.
void CollectRewards(BackendCall& call) {
    const bool isInClub = !call.account.clubId.empty();
    if (!isInClub) return;
    for (const auto& result : LiveClub(call.state, call.account.clubId).GetWeeklyStats(call.accountId)) {
        if (result.topPlayer.id == call.accountId) {
            for (const std::string& giverId : result.topPlayer.contributors)
                SendReward(call, /*occasion=*/result.messageId + " player", giverId);
        }
        if (result.topDonator.id == call.accountId) {
            for (const std::string& giverId : result.topDonator.contributors)
                SendReward(call, /*occasion=*/result.messageId + " donator", giverId);
        }
    }
}

}  // namespace Services
