#include "game/state/events/ClubSettings.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "engine/core/Clock.h"
#include "engine/core/JsonRecord.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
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
#include "game/state/trees/UserConsumables.h"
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

constexpr std::size_t maxOwedActions = 50;

void AssertMembersHaveIds(const Clubs::PrivateClubProfile& club) {
    for (const auto& member : club.clubMembers) {
        Assertions::Assert::IsFalse(member.userId.empty(),
                                    "No valid userId for " + member.profileName + " of club " + club.clubId);
    }
}

}  // namespace

// Each configuration that the backend sends contains the player's club. So this class listens to new configurations.
ClubSettings::ClubSettings(UserSettings& userSettings) : userSettings(userSettings) {
    SetName("club");
    // Founding or changing a club costs gold. Such an order is saved until the player has paid for it.
    AddSettings(lastMessageSeenTimestamp, wasInClub, owedActions, orderedClub, orderPrice, isOrderForNewClub, readClubId);
    AddSyncedSettings(chatEnabled, helpRequestCooldownEndTimestamp);

    if (const auto* configuration = FindConfiguration()) club = configuration->clubProfile;
    if (const auto loader = DataFramework::Find<GameConfigLoader>()) {
        loader->getConfigurationBegan.Add(this, &ClubSettings::OnConfigurationRequested);
        loader->serverConfigurationsLoaded.Add(this, &ClubSettings::CheckUnconfirmedOrder);
    }
    if (const auto config = DataFramework::Find<GameConfigBehaviour>()) {
        config->documentsReplaced.Add(this, &ClubSettings::TakeFromConfiguration);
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

void ClubSettings::OnConfigurationRequested() { generationOfConfiguration = generation; }

// Each configuration also contains the player's club. Ignores that club if the player has joined, left or changed a club since the
// configuration was requested.
void ClubSettings::TakeFromConfiguration() {
    const GameConfigurationWrapper* configuration = FindConfiguration();
    const bool isUpToDate = generation == generationOfConfiguration;   // `generation` increases with each change on this device
    if (configuration) SetClub(isUpToDate ? configuration->clubProfile : club);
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

bool ClubSettings::IsOwed(const std::string& actionId) const {
    return std::ranges::find(owedActions.GetList(), actionId) != owedActions.GetList().end();
}

// Some actions in the club earn goods, such as helping another member. Remembers whether the player still has to receive the goods
// for this action. Forgets the oldest action if there are too many.
void ClubSettings::SetOwed(const std::string& actionId, bool isOwed) {
    if (IsOwed(actionId) == isOwed) return;
    auto actionIds = owedActions.GetList();
    if (isOwed) {
        if (actionIds.size() == maxOwedActions) actionIds.erase(actionIds.begin());
        actionIds.push_back(actionId);
    } else {
        std::erase(actionIds, actionId);
    }
    owedActions.SetFromList(actionIds);
}

// --- Updates

// Requests the player's club from the backend, unless it was requested a few seconds ago.
void ClubSettings::RequestUpdate(const LambdaFailureHandler& onFailure) {
    if (isWaitingForResponse) return;
    const std::int64_t age = Clock::GetUnixMilliseconds() - lastRequestAt;   // negative if the clock was set back
    const bool isClubRecent = age >= 0 && age <= cooldownSecondsUntilNextRequest * 1000;
    if (isClubRecent) return SetClub(club);   // keeps the same club, but notifies the listeners
    RequestClub(onFailure);
}

void ClubSettings::RefreshNow() {
    InvalidatePendingRequests();
    if (!isWaitingForResponse) RequestClub({});
}

// Requests the player's club from the backend. If the club changes on this device before the response arrives, for example because
// the player has joined another one, the response is ignored, and another request is sent.
void ClubSettings::RequestClub(const LambdaFailureHandler& onFailure) {
    lastRequestAt = Clock::GetUnixMilliseconds();
    isWaitingForResponse = true;
    const auto self = Engine::Handle(this);
    const int generationWhenSent = generation;   // increases with each change on this device
    DataFramework::Get<AWSCognitoLambda>()->GetPrivateClubProfile(
        Clubs::ClubInformation::all,
        {.onResult =
             [=, this](const std::optional<Clubs::PrivateClubProfile>& newClub) {
                 if (!self) return;
                 isWaitingForResponse = false;
                 if (generation != generationWhenSent) return RequestClub(onFailure);
                 SetClub(newClub ? std::make_shared<Clubs::PrivateClubProfile>(*newClub) : nullptr);
                 SettleUnconfirmedOrder();   // if the player has founded or changed a club, they may still have to pay for it
             },
         .onFailure =
             [=, this](const ComposedErrorCode& failure) {
                 if (!self) return;
                 isWaitingForResponse = false;
                 if (generation != generationWhenSent) return RequestClub(onFailure);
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
    wasInClub.SetValue(IsInClub());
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

// --- Paying for a new or changed club

// Saves that the player wants to found or change a club, before the request is sent to the backend. The player pays when the
// backend has confirmed it.
void ClubSettings::PlaceOrder(const Clubs::ClubData& newClub, int price, bool isFounding) {
    orderedClub.SetValue(Engine::ToJson(newClub).dump());
    orderPrice.SetValue(price);
    isOrderForNewClub.SetValue(isFounding);
    isOrderUnderWay = true;
    GetPlayer().SaveNow();
}

// Takes the gold for founding or changing a club. Only takes it once, even if both new club data and a late response confirm the
// order. The gold and the order are saved together.
void ClubSettings::PayForOrder() {
    using namespace AnalyticsDataDispatching;
    isOrderUnderWay = false;
    if (!HasOrder()) return;
    orderedClub.Reset();
    const auto reason = isOrderForNewClub.GetValue() ? ItemReceivedReason::ClubCreate : ItemReceivedReason::ClubUpdate;
    GetPlayer().GetConsumables().UpdateVirtualGoods({ItemAction::BuyWithGameCurrency, reason, ItemReceivedReasonGroup::Clubs},
                                                    /*bundle=*/nullptr, /*debits=*/{{GoodType::Gold, orderPrice.GetValue()}});
    GetPlayer().StartSaving();
}

void ClubSettings::SettleOrderLater() {
    isOrderUnderWay = false;
    RefreshNow();
}

// Called when a new configuration has arrived. If the player has tried to found or change a club (an "order"), but the backend's
// response was lost, requests their club from the backend. It shows whether they have to pay.
void ClubSettings::CheckUnconfirmedOrder() {
    if (HasOrder() && !isOrderUnderWay) RefreshNow();
}

// Called when the backend has sent the player's club. If the player has tried to found or change a club (an "order"), but the
// response was lost, they only pay if the club now looks as they had ordered it.
void ClubSettings::SettleUnconfirmedOrder() {
    if (!HasOrder() || isOrderUnderWay) return;
    // `club` is null if the player has no club.
    const bool isCarriedOut = club && Engine::ToJson(club->clubData).dump() == orderedClub.GetValue();
    if (isCarriedOut) {
        PayForOrder();
    } else {
        orderedClub.Reset();
    }
}

// --- Joining

// Joins an open club. If the club is closed, the player can ask for admission instead. Shows the reason if the player can't join.
// No callback is called if the reason is known without asking the backend.
CommandEnumerator ClubSettings::TryToJoinClub(std::shared_ptr<const Clubs::BasicClubProfile> clubProfile,
                                              std::function<void(Club)> onJoinSuccess,
                                              std::function<void(bool succeeded)> onJoinProcessEnded) {
    Assertions::Assert::IsNotNull(clubProfile, "clubProfile");
    if (!clubProfile) co_return;
    if (!HasClubsAccess()) {
        co_yield Show({.refusal = Translate("clubs_minLevelUnlock", GetMinClubLevelNumber())});
    } else if (userSettings.GetProgress().GetMaxEngagedLevel() < clubProfile->clubData.clubMinLevelIndex) {
        co_yield Show({.refusal = Translate("clubs_minLvlNotReached")});
    } else if (IsInClub()) {
        co_yield Show({.refusal = Translate("club_join_alreadyOnClub")});
    } else if (!clubProfile->clubData.clubIsPublic) {
        co_yield Show({.closedClub = clubProfile, .onJoinProcessEnded = onJoinProcessEnded});
    } else {
        const auto reportEnd = [onJoinProcessEnded](bool succeeded) {
            if (onJoinProcessEnded) onJoinProcessEnded(succeeded);
        };
        const auto self = Engine::Handle(this);
        const auto request = DataFramework::Get<AWSCognitoLambda>()->JoinClub(
            clubProfile->clubId,
            {.onResult =
                 [this, self, reportEnd, onJoinSuccess](const Clubs::PrivateClubProfile& joined) {
                     if (!self) return;   // the game is quitting
                     const auto club = std::make_shared<Clubs::PrivateClubProfile>(joined);
                     HandleNewUsersClub(club);
                     DataFramework::Get<AnalyticsDataDispatcher>()->FireClubJoined(AnalyticsClubData().SetClubId(club->clubId));
                     if (onJoinSuccess) onJoinSuccess(club);
                     reportEnd(true);
                 },
             .onFailure =
                 [this, self, reportEnd](const ComposedErrorCode& failure) {
                     if (self) joinRefused(failure);
                     reportEnd(false);
                     // If an earlier response was lost, the player may already be in the club.
                     if (self) RefreshNow();
                 }});
        co_yield Commands::WaitWhile([request] { return request && !request->IsCompleted(); });
    }
}

CommandDelegate ClubSettings::Show(JoinDialog dialog) {
    joinDialogNeeded(dialog);
    return dialog.show ? std::move(dialog.show) : Commands::None();
}

}  // namespace Corvex
