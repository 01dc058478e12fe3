#include "game/menu/ClubCountBubble.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/backend/records/ClubRecords.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"
#include "game/store/lives/IUnclaimedLives.h"

namespace Corvex {

REGISTER_COMPONENT(ClubCountBubble)

namespace {

ClubSettings& GetClubs() { return GetPlayer().GetSettings().GetClubSettings(); }

// Returns true if the player can ask their club for lives, which are called hearts in code.
bool CanAskForHearts() {
    const auto inbox = DataFramework::Find<Zuzivaz::IUnclaimedLives>();
    return GetClubs().GetHelpRequestSecondsLeft() <= 0 && inbox && inbox->CanMakeHeartDonationRequests();
}

// The members of a club can ask each other for lives. Returns true if the player can still send one for this request.
bool CanHelp(const Clubs::ClubDonationRequest& request) {
    const bool isOpen = !request.expired && std::ssize(request.contributions) < request.maxContributions;
    const bool hasHelped = std::ranges::any_of(request.contributions, IsMe);
    const bool isFromOtherMember = GetClubs().FindMember(request.cognitoId) && !IsMe(request.cognitoId);
    return isOpen && !hasHelped && isFromOtherMember;
}

}  // namespace

void ClubCountBubble::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, amountText, bubbleRenderer, greenBubbleSprite, redBubbleSprite);
}

void ClubCountBubble::OnCreate() {
    GetClubs().clubInfoUpdated.Add(this, &ClubCountBubble::Refresh);
}

// Refreshes the bubble every second, because nothing tells the game when the player can ask for hearts again.
Engine::Routine ClubCountBubble::RefreshRegularly() {
    for (;; co_await Engine::Seconds{1}) Refresh();
}

// Shows on the button of the club page that the player can ask for lives, or else how many members they can help. A count of 0
// hides the bubble.
void ClubCountBubble::Refresh() {
    const ClubSettings::Club club = GetClubs().GetClubProfile();
    if (!club) return Show(redBubbleSprite, 0);
    if (CanAskForHearts()) return Show(greenBubbleSprite, 1);
    Show(redBubbleSprite, static_cast<int>(std::ranges::count_if(club->donationRequests, CanHelp)));
}

void ClubCountBubble::Show(const Engine::SpriteRef& look, int count) {
    bubbleRenderer->SetSprite(look);
    bubbleRenderer->GetObject().SetActive(count > 0);
    amountText->SetText(std::to_string(count));
}

}  // namespace Corvex
