#pragma once

#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "game/accounts/inbox/UnclaimedRequest.h"
#include "game/store/lives/IUnclaimedLives.h"

namespace Corvex {

struct NetworkReachabilityChangedEventArgs;

// The inbox with gifts and messages from the server. When the player claims a gift, the game grants its goods
// immediately, and saves them together with the gift's code. Then it sends the code until the server confirms it.
class InboxHelper : public Engine::Component, public Zuzivaz::IUnclaimedLives {
public:
    using Requests = std::vector<std::shared_ptr<UnclaimedRequest>>;   // in the order of arrival

    static inline Engine::Event<const Requests&> onRequestsReceived;

    void FetchNewRequests();
    bool IsFetching() const { return isFetching; }
    bool HasFetchFailed() const { return hasFetchFailed; }   // true if the server didn't answer the latest request
    const Requests& GetRequests() const { return unclaimedRequests; }

    // Returns false if the request isn't in the inbox any more. `granted` receives the player's goods. For tournaments,
    // they can differ from request.bundle.
    bool TryClaimRequest(const UnclaimedRequest& request, std::optional<Bundle>& granted);
    void RemoveRequest(const std::string& redeemCode);

    int CountUnclaimedLives() const override;
    bool CanMakeHeartDonationRequests() const override;

protected:
    void OnStart() override;

private:
    void OnReachabilityChanged(const NetworkReachabilityChangedEventArgs& e);
    void OnAccountChanged();
    void OnClubInfoUpdated();
    void OnAllRequestsReceived(const Engine::Json& result);
    void AddRequests(const Engine::Json& elements);
    void AddUnclaimedRequest(const Engine::Json& element, std::set<std::string>& knownCodes);
    std::set<std::string> GetCodesInInbox() const;
    std::shared_ptr<UnclaimedRequest> Find(const std::string& redeemCode) const;
    void ReportClaimedGifts();

    Requests unclaimedRequests;
    bool isFetching = false, hasFetchFailed = false;
    int livesFromClub = 0;   // how many lives the player's club has sent them, as far as the game knows
};

}  // namespace Corvex
