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

// After a claim: the request, and what was granted (none if it held no goods).
using OnClaimEventHandler = std::function<void(const UnclaimedRequest& request, const Bundle* bundle)>;

// Something that waits in the inbox: a gift, a message, or a friend who asks. Each kind knows how its row looks, and what
// taking it does.
class UnclaimedRequest : public std::enable_shared_from_this<UnclaimedRequest> {
public:
    enum class Type {
        None, FacebookConnect, Support, Tournament, Donation, WeeklyStat, ClubMessage, AppleSignIn, FacebookHeartRequest
    };

    // None for kinds that nobody knows; what can't be read throws.
    static std::shared_ptr<UnclaimedRequest> Read(const Engine::Json& element);
    virtual ~UnclaimedRequest() = default;

    Type type = Type::None;
    std::string redeemCode;   // it bears one, and nobody else does
    std::optional<Bundle> bundle;
    std::string buttonLocTag, descriptionLocTag;
    std::string giftId;       // of a GiftType; may be none
    std::string triggeredBy;  // who sent it, at the backend

    virtual void UpdateView(Zuzivaz::PopupInbox& inboxPopup, InterfaceMessageItem& item, OnClaimEventHandler afterAction);
    virtual bool IsValid() const { return true; }
    virtual bool IsListed() const { return true; }   // in the popup
    virtual void ClaimRequest(Zuzivaz::PopupInbox& inboxPopup, OnClaimEventHandler afterAction);

    virtual GiftType GetGift() const;                // none where nobody knows it
    virtual void FillRecord(AnalyticsDataDispatching::AnalyticsItemReceivedData& record) const {}   // of what is granted

    FIELDS(type, redeemCode, bundle, buttonLocTag, descriptionLocTag, giftId, triggeredBy)

protected:
    void ClaimInternally(Zuzivaz::PopupInbox& inboxPopup, const OnClaimEventHandler& afterAction);
    static bool RefuseHeart();                       // and say so, if the player has all of his

    std::string GetDescription() const;
    std::string GetButtonText() const;
    std::function<void()> MakeClaim(Zuzivaz::PopupInbox& inboxPopup, OnClaimEventHandler afterAction);

    Engine::Handle<InterfaceMessageItem> interfaceItem;   // the row that shows it
};

struct FacebookConnectRequest : UnclaimedRequest {};

struct SupportRequest : UnclaimedRequest {
    void FillRecord(AnalyticsDataDispatching::AnalyticsItemReceivedData& record) const override;
};

struct TournamentRequest : UnclaimedRequest {
    TournamentTypes tournamentType = TournamentTypes::UserBlueStar;
    int tournamentId = 0;
    int tournamentRank = -1;       // from 0; -1: none
    int tournamentGiftRank = -1;   // 0 to 3 for the best gifts
    std::string leaderboardId;
    int tournamentScore = 0;
    HallOfFameEntry hallOfFameEntry;

    void UpdateView(Zuzivaz::PopupInbox& inboxPopup, InterfaceMessageItem& item, OnClaimEventHandler afterAction) override;
    bool IsListed() const override { return tournamentType != TournamentTypes::UserEOC; }   // those have a popup of their own
    void FillRecord(AnalyticsDataDispatching::AnalyticsItemReceivedData& record) const override;

    // The result of a tournament at the end of content is taken and shown by itself, once the menu is free.
    void HandleEOCTournamentRequest() const;
    static CommandLibrary::CommandEnumerator ShowEOCEnd(std::shared_ptr<const TournamentRequest> request);

    FIELDS_AFTER(UnclaimedRequest, tournamentType, tournamentId, tournamentRank, tournamentGiftRank, leaderboardId,
                 tournamentScore, hallOfFameEntry)
};

// From a member of the player's club.
struct ContributedRequest : UnclaimedRequest {
    std::string contributorId, donationRequestId;
    Extension::OthersName contributorName;

    FIELDS_AFTER(UnclaimedRequest, contributorId, contributorName, donationRequestId)
};

struct DonationRequest : ContributedRequest {   // lives that he had asked for
    void ClaimRequest(Zuzivaz::PopupInbox& inboxPopup, OnClaimEventHandler afterAction) override;
    GiftType GetGift() const override { return GiftType::Heart; }
    void FillRecord(AnalyticsDataDispatching::AnalyticsItemReceivedData& record) const override;
};

struct WeeklyStatRequest : ContributedRequest {
    void FillRecord(AnalyticsDataDispatching::AnalyticsItemReceivedData& record) const override;
};

struct ClubInboxMessage : UnclaimedRequest {
    std::string messageLocTag;
    Extension::OthersText<30> clubName;

    void UpdateView(Zuzivaz::PopupInbox& inboxPopup, InterfaceMessageItem& item, OnClaimEventHandler afterAction) override;
    void ClaimRequest(Zuzivaz::PopupInbox& inboxPopup, OnClaimEventHandler afterAction) override;

    FIELDS_AFTER(UnclaimedRequest, messageLocTag, clubName)
};

struct FacebookHeartRequest : UnclaimedRequest {
    enum class RequestType { Ask, Receive };

    std::string requesterFacebookId;
    RequestType requestType = RequestType::Ask;

    void UpdateView(Zuzivaz::PopupInbox& inboxPopup, InterfaceMessageItem& item, OnClaimEventHandler afterAction) override;
    bool IsValid() const override;
    bool IsListed() const override;   // without a login he can take lives, but send none
    void ClaimRequest(Zuzivaz::PopupInbox& inboxPopup, OnClaimEventHandler afterAction) override;
    void FillRecord(AnalyticsDataDispatching::AnalyticsItemReceivedData& record) const override;

    FIELDS_AFTER(UnclaimedRequest, requesterFacebookId, requestType)

private:
    bool isBeingSent = false;   // the life that the friend has asked for
};

}  // namespace Corvex
