#include "services/backend/ClubCalls.h"

#include <algorithm>

#include <unicode/normalizer2.h>

#include "engine/core/Encoding.h"
#include "engine/core/Random.h"
#include "engine/core/Strings.h"
#include "game/config/GameConfigurationWrapper.h"
#include "services/Durations.h"
#include "services/ServerClock.h"
#include "services/backend/Players.h"
#include "services/identity/IdentityServices.h"
#include "services/tournaments/PlayerTournaments.h"

namespace Services {

using Corvex::ErrorCodes;
using Corvex::Extension::MakeTextSafe, Corvex::Extension::Lines;
using Engine::Json;

namespace {

constexpr std::int64_t maxAge = 30 * day;

// Deletes what real players have done in a club, if it is too old to be shown there.
void DeleteOldDeeds(ClubDeeds& deeds) {
    const std::int64_t oldest = GetServerTime() - maxAge;
    const auto isOld = [=](const auto& each) { return each.at < oldest; };
    std::erase_if(deeds.messages, isOld);
    std::erase_if(deeds.requests, isOld);
    std::erase_if(deeds.applications, isOld);
    for (auto* each : {&deeds.helps, &deeds.rewards, &deeds.claims, &deeds.flags}) std::erase_if(*each, isOld);
    std::erase_if(deeds.boxes, [=](const auto& box) { return box.timestamp < oldest; });
    // In clubs that a real player has founded, former members are kept. The roster needs them to calculate which invented
    // players could join, because that depends on who led the club at the time.
    const bool isFoundedByPlayer = !deeds.founder.empty();
    if (isFoundedByPlayer) return;
    std::erase_if(deeds.players, [=](const auto& stay) { return stay.until && stay.until < oldest; });
}

// Deletes redeemed letters after 30 days. A letter with the prize of a tournament is kept as long as the account lists the
// tournament. Otherwise the player would get the prize again if a late score changes the result.
void DeleteOldLetters(Account& account) {
    const std::int64_t oldest = GetServerTime() - maxAge;
    std::erase_if(account.letters, [&](const Account::Letter& letter) {
        const auto hasItsPrize = [&](const auto& tournament) { return letter.id == GetPrizeId(tournament); };
        return letter.isRedeemed && letter.deliveredAt < oldest && std::ranges::none_of(account.tournaments, hasItsPrize);
    });
}

// Combines letters with their accents. Some keyboards type them as separate characters.
std::string CombineAccents(std::string_view text) {
    UErrorCode error = U_ZERO_ERROR;
    std::string composed;
    icu::StringByteSink<std::string> sink(&composed);
    icu::Normalizer2::getNFCInstance(error)->normalizeUTF8(0, text, sink, nullptr, error);
    return composed;
}

// Removes an application from the club, so that its leaders can't answer it any more.
void Withdraw(BackendState& state, const Account::Application& application) {
    const auto club = state.clubs.find(application.clubId);
    if (club != state.clubs.end()) {
        std::erase_if(club->second.applications, [&](const auto& each) { return each.id == application.id; });
    }
}

// Decides about the caller's applications to clubs if the real players who lead these clubs haven't answered. The caller is
// accepted if the club has become public or isn't led by real players any more, and rejected after 14 days. Clubs that have removed
// the caller before don't accept them.
void AnswerForAbsentLeaders(BackendCall& call, std::int64_t now) {
    constexpr std::int64_t maxWait = 14 * day;
    for (auto& application : call.account.applications) {
        if (application.answeredAt) continue;
        const LiveClub club(call.state, application.clubId);
        const bool needsNoAnswer = club.GetData().clubIsPublic || !club.GetRoster().IsLedByPlayer();
        application.isAccepted = needsNoAnswer && !IsBanned(call, application.clubId);
        const bool hasExpired = application.at + maxWait <= now;
        if (application.isAccepted || hasExpired) application.answeredAt = now;
    }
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
    const std::string text = CombineAccents(Engine::Trim(safeText));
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
    data.clubRegion = static_cast<ClubRegion>(
        std::clamp(static_cast<int>(data.clubRegion), 0, static_cast<int>(ClubRegion::Oceanic)));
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

// Makes a real player a member of a club, and withdraws all their applications, because players can only be in one club.
void Join(BackendState& state, const std::string& accountId, const std::string& clubId, std::int64_t time) {
    Account& account = state.accounts[accountId];
    account.clubId = clubId;
    account.wasRemoved = false;
    for (const auto& application : account.applications) Withdraw(state, application);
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

// This backend runs on the player's device. If the device's clock was wrong for some time, saved dates can be in the future. This
// corrects them, because messages, letters and memberships would be hidden until then.
void CorrectFutureDates(BackendCall& call, std::int64_t now) {
    // A clock that isn't set starts in 1970, and all saved dates seem to be in the future, although they are right.
    // `now` doesn't show this, because it's never before 2015.
    const bool isClockSet = GetServerDate() >= Corvex::Extension::earliestNow;
    if (!isClockSet) return;

    constexpr std::int64_t maxPlannedAhead = 2 * day;   // answers to applications are planned in advance
    const auto correct = [=](std::int64_t& time) {
        if (time > now + maxPlannedAhead) time = now;
    };
    correct(call.account.createdAt);
    for (auto& letter : call.account.letters) {
        const bool waitsForTournament = letter.request.value("type", "") == "Tournament";   // prizes arrive when it ends
        if (!waitsForTournament) correct(letter.deliveredAt);
    }
    for (auto& application : call.account.applications) correct(application.answeredAt);
    const auto club = call.state.clubs.find(call.account.clubId);
    if (club == call.state.clubs.end()) return;
    ClubDeeds& deeds = club->second;
    for (auto& stay : deeds.players) correct(stay.from);
    for (auto& message : deeds.messages) correct(message.at);
    for (auto& request : deeds.requests) {
        correct(request.at);
        for (auto& help : request.helpers) correct(help.at);
    }
}

// Deletes old letters from the caller's inbox, and old records of what real players have done in the caller's club ("deeds"). Also
// ends their membership and applications in clubs that this version of the game doesn't have any more.
void TidyUp(BackendCall& call, std::int64_t now) {
    CorrectFutureDates(call, now);   // from times when the device's clock was wrong
    DeleteOldLetters(call.account);
    if (!call.account.clubId.empty()) {
        DeleteOldDeeds(GetDeeds(call));
        if (!LiveClub::Exists(call.state, call.account.clubId)) Leave(call.state, call.accountId, now);
    }
    std::erase_if(call.account.applications,
                  [&](const auto& each) { return !LiveClub::Exists(call.state, each.clubId); });
}

// Tells the caller which clubs have answered their applications. The caller joins the first club that has accepted them.
void DeliverAnswersToApplications(BackendCall& call, std::int64_t now) {
    std::vector<Account::Application> answered;
    std::ranges::copy_if(call.account.applications, std::back_inserter(answered),
                         [=](const auto& each) { return each.answeredAt && each.answeredAt <= now; });
    std::ranges::sort(answered, {}, &Account::Application::answeredAt);
    for (const auto& application : answered) {
        std::erase_if(call.account.applications, [&](const auto& each) { return each.id == application.id; });
        Withdraw(call.state, application);
        const LiveClub club(call.state, application.clubId);
        const bool canJoin = application.isAccepted && club.CountMembers() < ClubRoster::maxMembers;
        SendClubMessage(call.account, canJoin ? "club_invite_accepted" : "club_invite_rejected", club.GetData().clubName);
        if (canJoin) {
            Join(call.state, call.accountId, application.clubId, now);   // also withdraws the caller's other applications
            return;
        }
    }
}

}  // namespace

// The backend does nothing between calls. So each call begins with what has become due for the caller and their club: old data is
// deleted, and their applications to clubs are answered.
void CatchUpWithClubs(BackendCall& call) {
    const std::int64_t now = GetServerTime();
    TidyUp(call, now);
    AnswerForAbsentLeaders(call, now);
    DeliverAnswersToApplications(call, now);
}

// Each week, the club names its best player and its best donator. Other members can reward them with gold. If the caller is one of
// the two, each reward becomes a letter in their inbox.
void CollectRewards(BackendCall& call) {
    if (call.account.clubId.empty()) return;
    const auto collect = [&](const std::string& postId, const char* kind,
                             const Corvex::Clubs::ClubWeeklyStats::TopUser& top) {
        if (top.id != call.accountId) return;
        for (const std::string& contributor : top.contributors) {
            const std::string id = fmt::format("reward {} {} {}", postId, kind, contributor);
            const bool wasSent =
                std::ranges::find(call.account.letters, id, &Account::Letter::id) != call.account.letters.end();
            if (wasSent) continue;
            call.account.letters.push_back(
                {.id = id,
                 .redeemCode = Engine::Random::MakeGuid(),
                 .deliveredAt = GetServerTime(),
                 .request = {
                     {"type", "WeeklyStat"},
                     {"contributorId", contributor},
                     {"contributorName", FindProfileName(call.state, contributor)},
                     {"descriptionLocTag", "inbox_club_reward"},
                     {"bundle",
                      {{"id", "clubReward"}, {"goods", {{"Gold", GetDocument().ui.club.contributeToWeeklyStat}}}}}}});
        }
    };
    for (const auto& post : LiveClub(call.state, call.account.clubId).GetWeeklyStats(call.accountId)) {
        collect(post.messageId, "player", post.topPlayer);
        collect(post.messageId, "donator", post.topDonator);
    }
}

}  // namespace Services
