#pragma once

#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "game/accounts/inbox/UnclaimedRequest.h"
#include "game/social/IHeartRequests.h"

namespace Corvex {

struct NetworkReachabilityChangedEventArgs;

// What the backend keeps for the player to take. Goods are granted on the device at once, and saved together with the code
// that marks them as taken; the backend is told afterwards, as often as it takes.
class InboxHelper : public Engine::Component, public Zuzivaz::IHeartRequests {
public:
    using Requests = std::vector<std::shared_ptr<UnclaimedRequest>>;   // in the order in which they came

    static inline Engine::Event<const Requests&> onRequestsReceived;

    void FetchAllRequest();
    bool IsFetching() const { return isFetching; }
    const Requests& GetRequests() const { return unclaimedRequests; }

    // False: it isn't there any more. What was granted may differ from what it said.
    bool TryClaimRequest(const UnclaimedRequest& request, std::optional<Bundle>& granted);
    void RemoveRequest(const std::string& redeemCode);

    int GetPendingHeartRequests() const;           // that bring lives from others
    bool CanMakeHeartDonationRequests() const override;   // or there are enough of those

protected:
    void OnStart() override;

private:
    void OnReachabilityChanged(const NetworkReachabilityChangedEventArgs& e);
    void OnAccountChanged();
    void OnAllRequestsReceived(const Engine::Json& result);
    struct Trouble {   // with what can't be read
        int count = 0;
        std::string first, element;
    };
    void TryAddUnclaimedRequest(const Engine::Json& element, std::set<std::string>& known, Trouble& trouble);
    std::shared_ptr<UnclaimedRequest> Find(const std::string& redeemCode) const;
    void RedeemUnverifiedGiftCodes();

    Requests unclaimedRequests;
    bool isFetching = false;
    int account = 0;   // counts them: an answer for the one before is of no use
};

}  // namespace Corvex
