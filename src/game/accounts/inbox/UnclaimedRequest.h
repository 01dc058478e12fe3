#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "engine/core/Json.h"
#include "engine/core/Object.h"
#include "engine/core/Record.h"
#include "game/backend/records/HallOfFameEntry.h"
#include "game/config/records/Bundle.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/words/GiftType.h"
#include "game/words/TournamentTypes.h"

namespace Corvex {

class InterfaceMessageItem;
class UnclaimedRequest;

namespace AnalyticsDataDispatching {
struct AnalyticsItemReceivedData;
}
namespace Zuzivaz {
class PopupInbox;
}

// Called after a request was claimed. `bundle` contains the granted goods, or is null if there are none.
using OnClaimEventHandler = std::function<void(const UnclaimedRequest& request, const Bundle* bundle)>;

// An entry of the inbox, such as a gift, a message or a friend's request. Each subclass defines how its row looks, and
// what happens when the player claims it.
class UnclaimedRequest : public std::enable_shared_from_this<UnclaimedRequest> {
public:
    enum class Type {
        None, FacebookConnect, Support, Tournament, Donation, WeeklyStat, ClubMessage, AppleSignIn, FacebookHeartRequest
    };

    // Returns null if the type is unknown. Throws if `element` can't be read.
    static std::shared_ptr<UnclaimedRequest> Read(const Engine::Json& element);
    virtual ~UnclaimedRequest() = default;

    Type type = Type::None;
    std::string redeemCode;   // unique and never empty
    std::optional<Bundle> bundle;
    std::string buttonLocTag, descriptionLocTag;
    std::string giftId;       // name of a GiftType; may be empty
    std::string triggeredBy;  // the sender's ID on the server

    virtual void UpdateView(Zuzivaz::PopupInbox& inboxPopup, InterfaceMessageItem& item, OnClaimEventHandler onClaimed);
    virtual bool IsValid() const { return true; }
    virtual bool IsListed() const { return true; }   // false if PopupInbox doesn't show this request
    virtual void ClaimRequest(Zuzivaz::PopupInbox& inboxPopup, OnClaimEventHandler onClaimed);

    virtual GiftType GetGift() const;                // None if giftId is unknown
    // Adds details, such as the sender, to the analytics event for the granted goods.
    virtual void FillRecord(AnalyticsDataDispatching::AnalyticsItemReceivedData& record) const {}

    FIELDS(type, redeemCode, bundle, buttonLocTag, descriptionLocTag, giftId, triggeredBy)

protected:
    void RemoveAndGrant(Zuzivaz::PopupInbox& inboxPopup, const OnClaimEventHandler& onClaimed);
    // Returns true and shows a message if the player already has all lives.
    static bool RefuseIfHeartsFull();

    std::string GetDescription() const;
    std::string GetButtonText() const;
    std::function<void()> MakeClaimAction(Zuzivaz::PopupInbox& inboxPopup, OnClaimEventHandler onClaimed);

    Engine::Handle<InterfaceMessageItem> interfaceItem;   // the row of this request
};

struct FacebookConnectRequest : UnclaimedRequest {};

struct SupportRequest : UnclaimedRequest {
    void FillRecord(AnalyticsDataDispatching::AnalyticsItemReceivedData& record) const override;
};

struct TournamentRequest : UnclaimedRequest {
    TournamentTypes tournamentType = TournamentTypes::UserBlueStar;
    int tournamentId = 0;
    int tournamentRank = -1;       // 0 is the best rank; -1 if the player has none
    int tournamentGiftRank = -1;   // 0 is the best gift; -1 if there is none
    std::string leaderboardId;
    int tournamentScore = 0;
    HallOfFameEntry hallOfFameEntry;

    void UpdateView(Zuzivaz::PopupInbox& inboxPopup, InterfaceMessageItem& item, OnClaimEventHandler onClaimed) override;
    // The inbox doesn't list results of the end-of-content tournament, because they have their own popup.
    bool IsListed() const override { return tournamentType != TournamentTypes::UserEOC; }
    void FillRecord(AnalyticsDataDispatching::AnalyticsItemReceivedData& record) const override;

    // Claims and shows the result of an end-of-content tournament as soon as the player isn't
    // busy. Does nothing for other tournaments.
    void HandleEOCTournamentRequest() const;
    static CommandLibrary::CommandEnumerator ShowEOCEnd(std::shared_ptr<const TournamentRequest> request);

    FIELDS_AFTER(UnclaimedRequest, tournamentType, tournamentId, tournamentRank, tournamentGiftRank, leaderboardId,
                 tournamentScore, hallOfFameEntry)
};

// A gift from a member of the player's club.
struct ContributedRequest : UnclaimedRequest {
    std::string contributorId, donationRequestId;
    Extension::UntrustedName contributorName;

    FIELDS_AFTER(UnclaimedRequest, contributorId, contributorName, donationRequestId)
};

struct DonationRequest : ContributedRequest {   // a life that the player has requested
    void ClaimRequest(Zuzivaz::PopupInbox& inboxPopup, OnClaimEventHandler onClaimed) override;
    GiftType GetGift() const override { return GiftType::Heart; }
    void FillRecord(AnalyticsDataDispatching::AnalyticsItemReceivedData& record) const override;
};

struct WeeklyStatRequest : ContributedRequest {
    void FillRecord(AnalyticsDataDispatching::AnalyticsItemReceivedData& record) const override;
};

struct ClubInboxMessage : UnclaimedRequest {
    std::string messageLocTag;
    Extension::UntrustedText<30> clubName;

    void UpdateView(Zuzivaz::PopupInbox& inboxPopup, InterfaceMessageItem& item, OnClaimEventHandler onClaimed) override;
    void ClaimRequest(Zuzivaz::PopupInbox& inboxPopup, OnClaimEventHandler onClaimed) override;

    FIELDS_AFTER(UnclaimedRequest, messageLocTag, clubName)
};

struct FacebookHeartRequest : UnclaimedRequest {
    enum class RequestType { Ask, Receive };

    std::string requesterFacebookId;
    RequestType requestType = RequestType::Ask;

    void UpdateView(Zuzivaz::PopupInbox& inboxPopup, InterfaceMessageItem& item, OnClaimEventHandler onClaimed) override;
    bool IsValid() const override;
    bool IsListed() const override;   // false without a Facebook login, because the player needs the login to send lives
    void ClaimRequest(Zuzivaz::PopupInbox& inboxPopup, OnClaimEventHandler onClaimed) override;
    void FillRecord(AnalyticsDataDispatching::AnalyticsItemReceivedData& record) const override;

    FIELDS_AFTER(UnclaimedRequest, requesterFacebookId, requestType)

private:
    void SendLife(Zuzivaz::PopupInbox& inboxPopup, const OnClaimEventHandler& onClaimed);
};

}  // namespace Corvex
