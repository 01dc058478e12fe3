#include "game/state/events/ClubSettings.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "engine/core/Clock.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/SocialRecords.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/ComposedErrorCode.h"
#include "game/backend/GameConfigLoader.h"
#include "game/backend/records/ClubRecords.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/foundation/logging/Logger.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {

using AnalyticsDataDispatching::AnalyticsClubData;
using AnalyticsDataDispatching::AnalyticsDataDispatcher;
using Clubs::ClubMemberState;
using CommandLibrary::CommandDelegate;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Engine::Clock;

namespace {

void AssertMembersHaveIds(const Clubs::PrivateClubProfile& club) {
    for (const auto& member : club.clubMembers) {
        Assertions::Assert::IsFalse(member.userId.empty(),
                                    "No valid userId for " + member.profileName + " of club " + club.clubId);
    }
}

// Asks the backend to add the player to a club. `onEnded` is also called if the backend refuses.
AWSCognitoLambda::Request SendJoinRequest(ClubSettings& clubs, const std::string& clubId,
                                          const std::function<void(ClubSettings::Club)>& onJoined,
                                          const std::function<void(bool succeeded)>& onEnded) {
    const auto settings = Engine::Handle(&clubs);   // null if the game is quitting when the response arrives
    return DataFramework::Get<AWSCognitoLambda>()->JoinClub(
        clubId, {.onResult =
                     [=](const Clubs::PrivateClubProfile& joined) {
                         if (!settings) return;
                         const auto club = std::make_shared<Clubs::PrivateClubProfile>(joined);
                         settings->HandleNewUsersClub(club);
                         const auto analytics = DataFramework::Get<AnalyticsDataDispatcher>();
                         analytics->FireClubJoined(AnalyticsClubData().SetClubId(club->clubId));
                         if (onJoined) onJoined(club);
                         if (onEnded) onEnded(true);
                     },
                 .onFailure =
                     [=](const ComposedErrorCode& failure) {
                         if (settings) settings->joinRefused(failure);   // shows the reason
                         if (onEnded) onEnded(false);
                         // If an earlier response was lost, the player may already be in the club. So request their club again.
                         if (settings) settings->RefreshNow();
                     }});
}

}  // namespace

// Each configuration that the backend sends contains the player's club. So this class listens to new configurations.
ClubSettings::ClubSettings(UserSettings& userSettings) : userSettings(userSettings) {
    SetName("club");
    AddSettings(lastMessageSeenTimestamp, wasInClub, readClubId);
    AddSyncedSettings(chatEnabled, helpRequestCooldownEndTimestamp);

    if (const auto* configuration = FindConfiguration()) club = configuration->clubProfile;
    if (const auto config = DataFramework::Find<GameConfigBehaviour>()) {
        config->documentsReplaced.Add(this, &ClubSettings::TakeFromConfiguration);
    }
    if (const auto loader = DataFramework::Find<GameConfigLoader>()) {
        loader->getConfigurationEnded.Add(*this, [this] { isConfigurationOutdated = false; });   // even after a failure
    }
}

// --- Access

bool ClubSettings::HasClubsAccess() const {
    const GameConfigurationWrapper* configuration = FindConfiguration();
    return configuration && configuration->ui.club.enabled && (!configuration->clubMinLevelIndex || IsOverMinClubLevel());
}

bool ClubSettings::IsOverMinClubLevel() const {
    const GameConfigurationWrapper* configuration = FindConfiguration();
    return configuration && userSettings.GetProgress().GetMaxEngagedLevel() >=
                                configuration->clubMinLevelIndex.value_or(std::numeric_limits<int>::max());
}

std::int64_t ClubSettings::GetMinClubLevelNumber() const {
    const GameConfigurationWrapper* configuration = FindConfiguration();
    const std::int64_t none = std::numeric_limits<int>::max();
    return configuration && configuration->clubMinLevelIndex ? *configuration->clubMinLevelIndex + std::int64_t(1) : none;
}

// --- Club data

// Each configuration also contains the player's club. One is requested after each level, when players often go to their club. If they
// ask for lives there before the configuration arrives, it doesn't contain that yet, and its club is ignored.
void ClubSettings::TakeFromConfiguration() {
    const GameConfigurationWrapper* configuration = FindConfiguration();
    if (configuration && !isConfigurationOutdated) SetClub(configuration->clubProfile);
}

// Called when the player has changed, joined or left a club. Responses to earlier requests don't contain this, so they are ignored.
void ClubSettings::InvalidatePendingRequests() {
    ++generation;
    const auto loader = DataFramework::Find<GameConfigLoader>();
    isConfigurationOutdated = loader && loader->IsGettingConfiguration();
}

std::string ClubSettings::GetClubId() const { return club ? club->clubId : ""; }
std::string ClubSettings::GetClubName() const { return club ? club->clubData.clubName : ""; }

const Clubs::ClubMemberProfile* ClubSettings::FindMember(const std::string& userId) const {
    if (!club || userId.empty()) return nullptr;
    const auto member = std::ranges::find(club->clubMembers, userId, &Clubs::ClubMemberProfile::userId);
    return member == club->clubMembers.end() ? nullptr : &*member;
}

ClubMemberState ClubSettings::GetMyUserRole() const {
    const GameConfigurationWrapper* configuration = FindConfiguration();
    const auto* me = configuration ? FindMember(configuration->myLinkedCognitoId) : nullptr;
    return me ? me->state : ClubMemberState::unknown;
}

bool ClubSettings::IsLeader() const {
    const ClubMemberState role = GetMyUserRole();
    return role == ClubMemberState::leader || role == ClubMemberState::coleader;
}

std::string ClubSettings::GetUserName(const std::string& cognitoId, const std::string& fallbackName) const {
    if (!cognitoId.empty() && IsMe(cognitoId)) return userSettings.GetProfile().GetDisplayName();
    const auto* member = FindMember(cognitoId);
    return member ? member->GetProfileNameOrDefault() : BaseProfile::ParseProfileName(fallbackName);
}

std::string ClubSettings::GetUserName(const UserProfile& user) const { return GetUserName(user.userId, user.profileName); }
std::string ClubSettings::GetUserName(const Clubs::UserClubProfile& user) const { return GetUserName(user.id, user.name); }

bool ClubSettings::IsNewMessage(const Clubs::ClubChatMessage& chatMessage) const {
    return chatMessage.timestamp > GetLastMessageSeenTimestamp() && !IsMe(chatMessage.ownerId);
}

// --- Updates

// Called by screens that show the player's club. Requests its latest data from the backend, unless that was done a few seconds ago.
// The screens listen to `clubInfoUpdated`, and show the data when it arrives.
void ClubSettings::RequestUpdate(const LambdaFailureHandler& onFailure) {
    if (isWaitingForResponse) return;
    const std::int64_t age = Clock::GetUnixMilliseconds() - lastRequestAt;   // negative if the device's clock was set back
    const bool isClubRecent = age >= 0 && age <= cooldownSecondsUntilNextRequest * 1000;
    if (isClubRecent) {
        SetClub(club);   // changes nothing, but raises `clubInfoUpdated`
    } else {
        RequestClub(onFailure);
    }
}

void ClubSettings::RefreshNow() {
    InvalidatePendingRequests();
    if (!isWaitingForResponse) RequestClub({});
}

// Requests the data of the player's club from the backend. While the response is on its way, the player may change the club, or
// join another one. Then the response is outdated. So it is ignored, and the request is sent again.
void ClubSettings::RequestClub(const LambdaFailureHandler& onFailure) {
    lastRequestAt = Clock::GetUnixMilliseconds();
    isWaitingForResponse = true;
    const auto self = Engine::Handle(this);
    const int generationWhenSent = generation;   // `generation` increases whenever earlier requests become outdated
    // Called first for each response, even if the request has failed. Returns false if the response must be ignored.
    const auto acceptResponse = [=, this] {
        if (!self) return false;   // the game is quitting
        isWaitingForResponse = false;
        const bool isOutdated = generation != generationWhenSent;
        if (isOutdated) RequestClub(onFailure);
        return !isOutdated;
    };
    DataFramework::Get<AWSCognitoLambda>()->GetPrivateClubProfile(
        Clubs::ClubInformation::all,
        {.onResult =
             [=, this](const std::optional<Clubs::PrivateClubProfile>& newClub) {
                 if (!acceptResponse()) return;
                 SetClub(newClub ? std::make_shared<Clubs::PrivateClubProfile>(*newClub) : nullptr);
             },
         .onFailure =
             [=, this](const ComposedErrorCode& failure) {
                 if (!acceptResponse()) return;
                 if (failure.Is(ErrorCodes::permissionDenied)) SetClub(nullptr);   // the player isn't a member any more
                 if (onFailure) onFailure(failure);
             }});
}

void ClubSettings::HandleNewUsersClub(Club usersClub) {
    InvalidatePendingRequests();
    if (!usersClub) readClubId.Reset();
    SetClub(std::move(usersClub));
}

// Changes the copy of the club on this device, for example after the backend has accepted the same change. Responses to earlier
// requests are ignored, because they don't contain the change.
void ClubSettings::ChangeClub(const std::function<void(Clubs::PrivateClubProfile& club)>& change) {
    if (!club) return;
    const auto changedClub = std::make_shared<Clubs::PrivateClubProfile>(*club);   // screens may still use the old object
    change(*changedClub);
    InvalidatePendingRequests();
    SetClub(changedClub);
}

// Replaces what is known about the player's club, and notifies the listeners. `newClub` is null if the player isn't in a club.
void ClubSettings::SetClub(Club newClub) {
    wasInClub.SetValue(IsInClub());   // tells the club's page whether the player has just joined or left a club
    if (newClub) AssertMembersHaveIds(*newClub);
    club = std::move(newClub);
    const GameConfigurationWrapper* configuration = FindConfiguration();
    if (configuration && IsInClub() && !FindMember(configuration->myLinkedCognitoId)) {
        Logger::Log(Logger::LogCode::None, "Got club profile without you as a member",
                    "ClubId " + GetClubId() + " CognitoId " + configuration->myLinkedCognitoId);
    }
    if (IsInClub() && GetClubId() != readClubId.GetValue()) {   // all messages in a new club are unread
        readClubId.SetValue(GetClubId());
        SetLastMessageSeenTimestamp(0);
    }
    clubInfoUpdated();
}

// --- Joining

// Called when the player wants to join a club. If the club is closed, they can only ask its members to let them in. If they can't
// join any club now, or not this one, a dialog shows the reason. In that case, none of the callbacks is called.
CommandEnumerator ClubSettings::TryToJoinClub(std::shared_ptr<const Clubs::BasicClubProfile> clubProfile,
                                              std::function<void(Club)> onJoinSuccess,
                                              std::function<void(bool succeeded)> onJoinProcessEnded) {
    Assertions::Assert::IsNotNull(clubProfile, "clubProfile");
    if (!clubProfile) co_return;
    const std::optional<std::string> refusal = FindReasonAgainstJoining(*clubProfile);
    const bool isOpenForAll = clubProfile->clubData.clubIsPublic;
    if (refusal) {
        co_yield Show({.refusal = *refusal});
    } else if (!isOpenForAll) {
        co_yield Show({.closedClub = clubProfile, .onJoinProcessEnded = onJoinProcessEnded});
    } else {
        // `request` is null if it has failed at once, for example without a network connection.
        const auto request = SendJoinRequest(*this, clubProfile->clubId, onJoinSuccess, onJoinProcessEnded);
        co_yield Commands::WaitWhile([request] { return request && !request->IsCompleted(); });
    }
}

// Returns the reason if the player can't join this club, translated into their language.
std::optional<std::string> ClubSettings::FindReasonAgainstJoining(const Clubs::BasicClubProfile& clubProfile) const {
    if (!HasClubsAccess()) return Translate("clubs_minLevelUnlock", GetMinClubLevelNumber());
    // Each club can require a higher level than the game does.
    const bool isLevelTooLow = userSettings.GetProgress().GetMaxEngagedLevel() < clubProfile.clubData.clubMinLevelIndex;
    if (isLevelTooLow) return Translate("clubs_minLvlNotReached");
    if (IsInClub()) return Translate("club_join_alreadyOnClub");
    return {};
}

CommandDelegate ClubSettings::Show(JoinDialog dialog) {
    joinDialogNeeded(dialog);
    return dialog.show ? std::move(dialog.show) : Commands::None();
}

}  // namespace Corvex
