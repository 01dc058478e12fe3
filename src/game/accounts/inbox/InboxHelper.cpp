#include "game/accounts/inbox/InboxHelper.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/ErrorCodes.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/device/NetworkReachabilityChecker.h"
#include "game/foundation/extensions/JsonDataExtension.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Logger.h"
#include "game/state/storage/AccountLinks.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/BundleContents.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserSettings.h"
#include "game/tournaments/popups/PopupTournament.h"

namespace Corvex {

using AnalyticsDataDispatching::AnalyticsItemReceivedData;
using AnalyticsDataDispatching::ItemAction;
using AnalyticsDataDispatching::ItemReceivedReason;
using AnalyticsDataDispatching::ItemReceivedReasonGroup;
using Engine::Json;

REGISTER_COMPONENT(InboxHelper)

namespace {

// Returns the codes of the gifts that the player has claimed on this device, until the server has confirmed them.
SettingsGenericList<std::string>& GetUnconfirmedCodes() {
    return GetPlayer().GetSettings().GetUnverifiedGiftCodes();
}

bool Contains(const std::vector<std::string>& codes, const std::string& code) {
    return std::ranges::find(codes, code) != codes.end();
}

}  // namespace

// Asks the server for new gifts and messages whenever there may be some: when the phone is online again, after each sync of the
// player's progress, after a tournament, and when the player may have changed their account.
void InboxHelper::OnStart() {
    const auto userData = DataFramework::Get<UserDataBehaviour>();
    DataFramework::Get<NetworkReachabilityChecker>()->networkReachabilityChanged.Add(
        this, &InboxHelper::OnReachabilityChanged);
    userData->GetCloudSync().syncSuccess.Add(this, &InboxHelper::FetchNewRequests);
    userData->GetCloudSync().serverProgressApplied.Add(this, &InboxHelper::FetchNewRequests);
    Zuzivaz::PopupTournamentEnd::seen.Add(this, &InboxHelper::FetchNewRequests);
    userData->GetAccountLinks().accountMayHaveChanged.Add(this, &InboxHelper::OnAccountChanged);
}

void InboxHelper::OnReachabilityChanged(const NetworkReachabilityChangedEventArgs& e) {
    if (e.networkReachability != Engine::NetworkReachability::NotReachable) FetchNewRequests();
}

// Empties the inbox, because the next account has its own gifts and messages.
void InboxHelper::OnAccountChanged() {
    ++accountChanges;
    unclaimedRequests.clear();
    FetchNewRequests();
}

// --- Fetching

// Asks the server for new gifts, messages and friends' requests. The server leaves out those that are already in the inbox, and
// those that the player has already claimed.
void InboxHelper::FetchNewRequests() {
    const auto& claimedCodes = GetUnconfirmedCodes().GetList();
    std::set<std::string> knownCodes(claimedCodes.begin(), claimedCodes.end());
    for (const auto& request : unclaimedRequests) knownCodes.insert(request->redeemCode);
    const std::vector<std::string> excludedCodes(knownCodes.begin(), knownCodes.end());
    const auto onResult = [this, self = Engine::Hold(this), accountChangesBefore = accountChanges](const Json& result) {
        isFetching = false;
        const bool isForCurrentAccount = accountChanges == accountChangesBefore;
        if (isForCurrentAccount) {
            OnAllRequestsReceived(result);
        } else {
            FetchNewRequests();   // asks again, for the new account
        }
    };
    const auto onFailure = [this, self = Engine::Hold(this)](const ComposedErrorCode& failure) {
        isFetching = failure.Is(ErrorCodes::lambdaIsAlreadyRunning);   // true if an earlier request is still running
    };
    isFetching = true;
    DataFramework::Get<AWSCognitoLambda>()->GetInboxAsync(excludedCodes, {.onResult = onResult, .onFailure = onFailure});
}

// Adds the new gifts, messages and friends' requests from the server to the inbox.
void InboxHelper::OnAllRequestsReceived(const Json& result) {
    if (result.is_object()) {
        const auto newRequests = result.find("unclaimedRequests");
        if (newRequests != result.end()) {
            std::set<std::string> knownCodes;
            for (const auto& request : unclaimedRequests) knownCodes.insert(request->redeemCode);
            ReadErrors errors;
            for (const Json& element : *newRequests) TryAddUnclaimedRequest(element, knownCodes, errors);
            if (errors.count > 0) {   // one log entry for all errors, because logging is slow
                Logger::Log(Logger::LogCode::RequestParseError, errors.firstError,
                            fmt::format("{} requests, {}", errors.count, errors.firstRequest));
            }
        }
        onRequestsReceived(unclaimedRequests);
    }
    ReportClaimedGifts();   // in case the server hasn't received an earlier report
}

// Adds a gift, a message or a friend's request from the server to the inbox. Ignores types that this version of the game doesn't
// know. Counts all others that have a fault in `errors`, which the caller logs.
void InboxHelper::TryAddUnclaimedRequest(const Json& element, std::set<std::string>& knownCodes, ReadErrors& errors) {
    try {
        const auto request = UnclaimedRequest::Read(element);
        if (!request) return;
        if (request->redeemCode.empty()) throw Engine::JsonError("an inbox request has no code");
        const bool isNew = knownCodes.insert(request->redeemCode).second;
        if (!isNew) throw Engine::JsonError("two inbox requests have the same code");
        // Also keep requests without a valid sender. FetchNewRequests() tells the server which requests the game already has, so
        // that the server doesn't send them again.
        unclaimedRequests.push_back(request);
        if (!request->IsValid()) throw Engine::JsonError("an inbox request has no valid sender");
    } catch (const std::exception& error) {
        ++errors.count;
        if (errors.count == 1) {
            errors.firstError = error.what();
            errors.firstRequest = element.dump();
        }
    }
}

std::shared_ptr<UnclaimedRequest> InboxHelper::Find(const std::string& redeemCode) const {
    const auto found = std::ranges::find(unclaimedRequests, redeemCode, &UnclaimedRequest::redeemCode);
    return found != unclaimedRequests.end() ? *found : nullptr;
}

void InboxHelper::RemoveRequest(const std::string& redeemCode) {
    std::erase_if(unclaimedRequests, [&](const auto& request) { return request->redeemCode == redeemCode; });
}

// --- Claiming

// Grants the goods of a gift and removes it from the inbox. Doesn't wait for the server, which is only told about it. Messages are
// removed in the same way, but have no goods. Returns false if the inbox doesn't contain the request any more.
bool InboxHelper::TryClaimRequest(const UnclaimedRequest& request, std::optional<Bundle>& granted) {
    granted.reset();
    std::vector<std::string> claimedCodes = GetUnconfirmedCodes().GetList();
    const bool isInInbox = Find(request.redeemCode).get() == &request;
    if (!isInInbox || Contains(claimedCodes, request.redeemCode)) return false;

    const auto userData = DataFramework::Get<UserDataBehaviour>();
    if (request.bundle) {
        granted = request.bundle;
        const bool isPrize = request.type == UnclaimedRequest::Type::Tournament;
        if (isPrize) BundleContents::Rebalance(*granted, *userData);   // reduces goods that the player has plenty of
        AnalyticsItemReceivedData record(ItemAction::Bonus, ItemReceivedReason::InboxRequest, ItemReceivedReasonGroup::Inbox);
        request.FillRecord(record);
        // The counters only show the goods later, when the player sees them in an animation.
        userData->GetConsumables().GrantUnseen(std::move(record), *granted);
    }
    claimedCodes.push_back(request.redeemCode);
    GetUnconfirmedCodes().SetFromList(claimedCodes);
    RemoveRequest(std::string(request.redeemCode));   // a copy, because this may destroy `request`
    ReportClaimedGifts();
    // Save the goods in the cloud, because the player can't claim this request on other devices any more.
    if (granted) userData->SyncWithServer();
    return true;
}

// Tells the server which gifts were claimed. Saves the player's data first, because the server never sends a claimed gift again.
void InboxHelper::ReportClaimedGifts() {
    const std::vector<std::string> sentCodes = GetUnconfirmedCodes().GetList();
    if (sentCodes.empty()) return;
    const bool isSaved = GetPlayer().SaveNow();
    if (!isSaved) return;
    const auto forgetSentCodes = [self = Engine::Hold(this), sentCodes] {
        std::vector<std::string> unsentCodes = GetUnconfirmedCodes().GetList();
        std::erase_if(unsentCodes, [&](const std::string& code) { return Contains(sentCodes, code); });
        GetUnconfirmedCodes().SetFromList(unsentCodes);
        self->ReportClaimedGifts();   // for gifts that were claimed meanwhile
    };
    // If the codes belong to an earlier account, the server will never accept them, so stop sending them.
    const auto onFailure = [forgetSentCodes](const ComposedErrorCode& failure) {
        if (failure.Is(ErrorCodes::invalidGiftCodes)) forgetSentCodes();
    };
    DataFramework::Get<AWSCognitoLambda>()->RedeemGiftCodesAsync(sentCodes, {.onResult = forgetSentCodes, .onFailure = onFailure});
}

// --- Hearts

// Counts the lives that other players have given to the player, and that are still in the inbox.
int InboxHelper::CountUnclaimedLives() const {
    return static_cast<int>(std::ranges::count_if(unclaimedRequests, [](const auto& request) {
        const bool isFromClubMember = request->type == UnclaimedRequest::Type::Donation;
        const auto* facebookRequest = dynamic_cast<const FacebookHeartRequest*>(request.get());
        const bool isFromFriend = facebookRequest && facebookRequest->IsValid() &&
                                  facebookRequest->requestType == FacebookHeartRequest::RequestType::Receive;
        return isFromClubMember || isFromFriend;
    }));
}

bool InboxHelper::CanMakeHeartDonationRequests() const {
    return CountUnclaimedLives() <= DataFramework::Get<GameConfigBehaviour>()->GetUI().club.requestHeartMaximum;
}

}  // namespace Corvex
