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

SettingsGenericList<std::string>& GetUnverifiedCodes() {
    return GetPlayer().GetSettings().GetUnverifiedGiftCodes();
}

bool Contains(const std::vector<std::string>& codes, const std::string& code) {
    return std::ranges::find(codes, code) != codes.end();
}

}  // namespace

void InboxHelper::OnStart() {
    const auto userData = DataFramework::Get<UserDataBehaviour>();
    DataFramework::Get<NetworkReachabilityChecker>()->networkReachabilityChanged.Add(
        this, &InboxHelper::OnReachabilityChanged);
    userData->GetCloudSync().syncSuccess.Add(this, &InboxHelper::FetchAllRequest);
    userData->GetCloudSync().serverProgressApplied.Add(this, &InboxHelper::FetchAllRequest);
    Zuzivaz::PopupTournamentEnd::seen.Add(this, &InboxHelper::FetchAllRequest);
    userData->GetAccountLinks().accountMayHaveChanged.Add(this, &InboxHelper::OnAccountChanged);
}

void InboxHelper::OnReachabilityChanged(const NetworkReachabilityChangedEventArgs& e) {
    if (e.networkReachability != Engine::NetworkReachability::NotReachable) FetchAllRequest();
}

void InboxHelper::OnAccountChanged() {
    ++accountChanges;
    unclaimedRequests.clear();
    FetchAllRequest();
}

// --- Fetching

void InboxHelper::FetchAllRequest() {
    const auto& unverified = GetUnverifiedCodes().GetList();
    std::set<std::string> codes(unverified.begin(), unverified.end());
    for (const auto& request : unclaimedRequests) codes.insert(request->redeemCode);
    const std::vector<std::string> excluded(codes.begin(), codes.end());
    const auto onResult = [this, self = Engine::Hold(this), asked = accountChanges](const Json& result) {
        isFetching = false;
        if (asked == accountChanges) {
            OnAllRequestsReceived(result);
        } else {
            FetchAllRequest();   // asks again, because this response belongs to an earlier account
        }
    };
    const auto onFailure = [this, self = Engine::Hold(this)](const ComposedErrorCode& failure) {
        isFetching = failure.Is(ErrorCodes::lambdaIsAlreadyRunning);   // true if an earlier request is still running
    };
    isFetching = true;
    DataFramework::Get<AWSCognitoLambda>()->GetInboxAsync(excluded, {.onResult = onResult, .onFailure = onFailure});
}

void InboxHelper::OnAllRequestsReceived(const Json& result) {
    if (result.is_object()) {
        const auto requests = result.find("unclaimedRequests");
        if (requests != result.end()) {
            std::set<std::string> known;
            for (const auto& request : unclaimedRequests) known.insert(request->redeemCode);
            Trouble trouble;
            for (const Json& element : *requests) TryAddUnclaimedRequest(element, known, trouble);
            if (trouble.count > 0) {   // one log entry for all errors, because logging is slow
                Logger::Log(Logger::LogCode::RequestParseError, trouble.first,
                            fmt::format("{} requests, {}", trouble.count, trouble.element));
            }
        }
        onRequestsReceived(unclaimedRequests);
    }
    RedeemUnverifiedGiftCodes();
}

void InboxHelper::TryAddUnclaimedRequest(const Json& element, std::set<std::string>& known, Trouble& trouble) {
    try {
        const auto request = UnclaimedRequest::Read(element);
        if (!request) return;
        if (request->redeemCode.empty()) throw Engine::JsonError("an inbox request has no code");
        if (!known.insert(request->redeemCode).second) throw Engine::JsonError("two inbox requests have the same code");
        // Keep invalid requests in the list. FetchAllRequest() tells the server which requests the game already has, so that the
        // server doesn't send them again.
        unclaimedRequests.push_back(request);
        if (!request->IsValid()) throw Engine::JsonError("an inbox request has no valid sender");
    } catch (const std::exception& error) {
        if (trouble.count++ == 0) trouble = {1, error.what(), element.dump()};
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

bool InboxHelper::TryClaimRequest(const UnclaimedRequest& request, std::optional<Bundle>& granted) {
    granted.reset();
    std::vector<std::string> codes = GetUnverifiedCodes().GetList();
    if (Find(request.redeemCode).get() != &request || Contains(codes, request.redeemCode)) return false;

    const auto userData = DataFramework::Get<UserDataBehaviour>();
    if (request.bundle) {
        granted = request.bundle;
        if (request.type == UnclaimedRequest::Type::Tournament) BundleContents::Rebalance(*granted, *userData);
        AnalyticsItemReceivedData record(ItemAction::Bonus, ItemReceivedReason::InboxRequest, ItemReceivedReasonGroup::Inbox);
        request.FillRecord(record);
        userData->GetConsumables().GrantUnseen(std::move(record), *granted);
    }
    codes.push_back(request.redeemCode);
    GetUnverifiedCodes().SetFromList(codes);
    RemoveRequest(std::string(request.redeemCode));
    RedeemUnverifiedGiftCodes();
    // Save the goods in the cloud, because the player can't claim this request on other devices any more.
    if (granted) userData->SyncWithServer();
    return true;
}

// Tells the server which gifts were claimed. Saves the player's data first, because the server never sends a claimed gift again.
void InboxHelper::RedeemUnverifiedGiftCodes() {
    const std::vector<std::string> sent = GetUnverifiedCodes().GetList();
    if (sent.empty() || !GetPlayer().SaveNow()) return;
    const auto forget = [self = Engine::Hold(this), sent] {
        std::vector<std::string> left = GetUnverifiedCodes().GetList();
        std::erase_if(left, [&](const std::string& code) { return Contains(sent, code); });
        GetUnverifiedCodes().SetFromList(left);
        self->RedeemUnverifiedGiftCodes();   // for gifts that were claimed meanwhile
    };
    // If the codes belong to an earlier account, the server will never accept them, so stop sending them.
    const auto onFailure = [forget](const ComposedErrorCode& failure) {
        if (failure.Is(ErrorCodes::invalidGiftCodes)) forget();
    };
    DataFramework::Get<AWSCognitoLambda>()->RedeemGiftCodesAsync(sent, {.onResult = forget, .onFailure = onFailure});
}

// --- Hearts

int InboxHelper::GetPendingHeartRequests() const {
    return static_cast<int>(std::ranges::count_if(unclaimedRequests, [](const auto& request) {
        const auto* heart = dynamic_cast<const FacebookHeartRequest*>(request.get());
        return request->type == UnclaimedRequest::Type::Donation ||
               (heart && heart->IsValid() && heart->requestType == FacebookHeartRequest::RequestType::Receive);
    }));
}

bool InboxHelper::CanMakeHeartDonationRequests() const {
    return GetPendingHeartRequests() <= DataFramework::Get<GameConfigBehaviour>()->GetUI().club.requestHeartMaximum;
}

}  // namespace Corvex
