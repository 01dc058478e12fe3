#include "game/accounts/inbox/InboxHelper.h"

#include <algorithm>
#include <utility>

#include "engine/scene/ComponentTypes.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/ErrorCodes.h"
#include "game/backend/records/ClubRecords.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/device/NetworkReachabilityChecker.h"
#include "game/foundation/extensions/JsonDataExtension.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Logger.h"
#include "game/state/events/ClubSettings.h"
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

// Gives the player the goods of a claimed gift, and returns them. They can differ from `gift.bundle`: a prize from a tournament has
// less of the goods that the player has plenty of.
Bundle GrantGoods(const UnclaimedRequest& gift) {
    const auto userData = DataFramework::Get<UserDataBehaviour>();
    Bundle goods = *gift.bundle;
    const bool isPrize = gift.type == UnclaimedRequest::Type::Tournament;
    if (isPrize) BundleContents::Rebalance(goods, *userData);
    AnalyticsItemReceivedData record(ItemAction::Bonus, ItemReceivedReason::InboxRequest, ItemReceivedReasonGroup::Inbox);
    gift.FillRecord(record);
    // The counters on the screen only include the goods later, when the player sees them in an animation.
    userData->GetConsumables().GrantUnseen(std::move(record), goods);
    return goods;
}

}  // namespace

// The inbox contains gifts and messages, which come from the server. There is no event when a new one arrives. So the game asks for
// them whenever there may be some.
void InboxHelper::OnStart() {
    const auto userData = DataFramework::Get<UserDataBehaviour>();
    DataFramework::Get<NetworkReachabilityChecker>()->networkReachabilityChanged.Add(
        this, &InboxHelper::OnReachabilityChanged);
    // Both events tell that the player's progress was synced. With the second one, a copy from the server has replaced it.
    userData->GetCloudSync().syncSuccess.Add(this, &InboxHelper::FetchNewRequests);
    userData->GetCloudSync().serverProgressApplied.Add(this, &InboxHelper::FetchNewRequests);
    Zuzivaz::PopupTournamentEnd::seen.Add(this, &InboxHelper::FetchNewRequests);   // the prize comes through the inbox
    userData->GetAccountLinks().accountMayHaveChanged.Add(this, &InboxHelper::OnAccountChanged);
    userData->GetSettings().GetClubSettings().clubInfoUpdated.Add(this, &InboxHelper::OnClubInfoUpdated);
}

void InboxHelper::OnReachabilityChanged(const NetworkReachabilityChangedEventArgs& e) {
    if (e.networkReachability != Engine::NetworkReachability::NotReachable) FetchNewRequests();
}

// Empties the inbox, because the next account has its own gifts and messages.
void InboxHelper::OnAccountChanged() {
    unclaimedRequests.clear();
    FetchNewRequests();
}

// Called when there is new data about the player's club. It contains how many lives other members have sent to the player. If there
// are more than before, the new ones are waiting at the server, and the inbox must show them.
void InboxHelper::OnClubInfoUpdated() {
    const int livesBefore = std::exchange(livesFromClub, 0);
    const auto club = GetPlayer().GetSettings().GetClubSettings().GetClubProfile();
    if (!club) return;
    for (const Clubs::ClubDonationRequest& request : club->donationRequests) {
        if (IsMe(request.cognitoId)) livesFromClub += static_cast<int>(request.contributions.size());
    }
    if (livesFromClub > livesBefore) FetchNewRequests();
}

// --- Fetching

// Asks the server for new gifts, messages and friends' requests. Each of them has a code. The game sends the codes that it already
// knows, and the server leaves them out.
void InboxHelper::FetchNewRequests() {
    std::set<std::string> knownCodes = GetCodesInInbox();
    const auto& claimedCodes = GetUnconfirmedCodes().GetList();   // the server may not know yet that these were claimed
    knownCodes.insert(claimedCodes.begin(), claimedCodes.end());
    const auto onResult = [this, self = Engine::Hold(this)](const Json& result) {
        isFetching = hasFetchFailed = false;
        OnAllRequestsReceived(result);
    };
    const auto onFailure = [this, self = Engine::Hold(this)](const ComposedErrorCode& failure) {
        // The game never sends two of these requests at the same time. If an earlier one is still running, this one fails, but the
        // game goes on waiting for the earlier one.
        isFetching = failure.Is(ErrorCodes::lambdaIsAlreadyRunning);
        hasFetchFailed = !isFetching;
    };
    isFetching = true;
    const std::vector<std::string> excludedCodes(knownCodes.begin(), knownCodes.end());
    DataFramework::Get<AWSCognitoLambda>()->GetInboxAsync(excludedCodes, {.onResult = onResult, .onFailure = onFailure});
}

std::set<std::string> InboxHelper::GetCodesInInbox() const {
    std::set<std::string> codes;
    for (const auto& request : unclaimedRequests) codes.insert(request->redeemCode);
    return codes;
}

// Called when the server has sent new gifts, messages and friends' requests for the inbox.
void InboxHelper::OnAllRequestsReceived(const Json& result) {
    if (result.is_object()) {
        const auto newRequests = result.find("unclaimedRequests");
        if (newRequests != result.end()) AddRequests(*newRequests);
        onRequestsReceived(unclaimedRequests);   // the inbox shows them if it is open
    }
    // Tells the server again which gifts the player has claimed, in case it hasn't received an earlier report.
    ReportClaimedGifts();
}

// Adds gifts, messages and friends' requests from the server to the inbox. Skips those that are faulty.
void InboxHelper::AddRequests(const Json& elements) {
    std::set<std::string> knownCodes = GetCodesInInbox();
    for (const Json& element : elements) {
        try {
            AddUnclaimedRequest(element, knownCodes);
        } catch (const std::exception& error) {
            Logger::Log(Logger::LogCode::RequestParseError, error.what(), element.dump());
        }
    }
}

// Adds a gift, a message or a friend's request from the server to the inbox. Throws if it is faulty. `knownCodes` has the codes of
// everything in the inbox.
void InboxHelper::AddUnclaimedRequest(const Json& element, std::set<std::string>& knownCodes) {
    const auto request = UnclaimedRequest::Read(element);
    if (!request) return;   // this version of the game doesn't know this type
    if (request->redeemCode.empty()) throw Engine::JsonError("an inbox request has no code");
    const bool isNew = knownCodes.insert(request->redeemCode).second;
    if (!isNew) throw Engine::JsonError("two inbox requests have the same code");
    unclaimedRequests.push_back(request);
    // The player never sees a request without a valid sender. But it stays in the list, because the server would send it again and
    // again if the game didn't know its code.
    if (!request->IsValid()) throw Engine::JsonError("an inbox request has no valid sender");
}

std::shared_ptr<UnclaimedRequest> InboxHelper::Find(const std::string& redeemCode) const {
    const auto found = std::ranges::find(unclaimedRequests, redeemCode, &UnclaimedRequest::redeemCode);
    return found != unclaimedRequests.end() ? *found : nullptr;
}

void InboxHelper::RemoveRequest(const std::string& redeemCode) {
    std::erase_if(unclaimedRequests, [&](const auto& request) { return request->redeemCode == redeemCode; });
}

// --- Claiming

// Called when the player claims a gift in the inbox, or opens a message. Removes it from the inbox, and returns its goods in
// `granted`, which stays empty for messages. The player needn't wait for the server, which only gets a report. Returns false if the
// gift can't be claimed any more.
bool InboxHelper::TryClaimRequest(const UnclaimedRequest& request, std::optional<Bundle>& granted) {
    granted.reset();
    std::vector<std::string> claimedCodes = GetUnconfirmedCodes().GetList();
    // The inbox is emptied when the player changes their account. A popup may still show a gift of the old account then.
    const bool isInInbox = Find(request.redeemCode).get() == &request;
    const bool wasClaimedBefore = Contains(claimedCodes, request.redeemCode);
    if (!isInInbox || wasClaimedBefore) return false;

    if (request.bundle) granted = GrantGoods(request);
    claimedCodes.push_back(request.redeemCode);
    GetUnconfirmedCodes().SetFromList(claimedCodes);
    RemoveRequest(std::string(request.redeemCode));   // a copy, because this may destroy `request`
    ReportClaimedGifts();
    // Save the goods in the cloud, because the player can't claim this gift on their other devices any more.
    if (granted) GetPlayer().SyncWithServer();
    return true;
}

// Tells the server which gifts the player has claimed. The server then never sends them again. So the player's data, which contains
// the goods, must be saved first. Otherwise a crash could cost the player the gift.
void InboxHelper::ReportClaimedGifts() {
    const std::vector<std::string> sentCodes = GetUnconfirmedCodes().GetList();   // the server may not know these yet
    if (sentCodes.empty()) return;
    const bool isSaved = GetPlayer().SaveNow();
    if (!isSaved) return;
    const auto forgetSentCodes = [self = Engine::Hold(this), sentCodes] {
        std::vector<std::string> newCodes = GetUnconfirmedCodes().GetList();   // includes gifts that were claimed meanwhile
        std::erase_if(newCodes, [&](const std::string& code) { return Contains(sentCodes, code); });
        GetUnconfirmedCodes().SetFromList(newCodes);
        self->ReportClaimedGifts();   // sends the new codes, if there are any
    };
    const auto onFailure = [forgetSentCodes](const ComposedErrorCode& failure) {
        // The codes belong to an earlier account, so the server will never accept them. After other errors, the game keeps the
        // codes, and sends them again later.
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
