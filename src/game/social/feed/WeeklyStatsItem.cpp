#include "game/social/feed/WeeklyStatsItem.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/ComposedErrorCode.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/scene/TransformExtension.h"
#include "game/social/ClubPage.h"
#include "game/social/feed/OwedGoods.h"
#include "game/social/feed/WeeklyStatsTrace.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::Zuzivaz {

using AnalyticsDataDispatching::ItemReceivedReason;
using Clubs::ClubWeeklyStats;
using Clubs::ClubWeeklyStatsUserType;
using Extension::TransformExtension;

REGISTER_COMPONENT(TopWeeklyUserItem)
REGISTER_COMPONENT(WeeklyStatsItem)

namespace {

std::string GetActionId(const ClubWeeklyStats& stats, ClubWeeklyStatsUserType type) {
    return "reward:" + stats.messageId + ":" + std::string(Engine::ToName(type));
}

bool HasRewarded(const ClubWeeklyStats::TopUser& user) {
    return std::ranges::any_of(user.contributors, IsMe);
}

}  // namespace

void TopWeeklyUserItem::Describe(Engine::Fields& fields) {
    AUTHORED(fields, userType, container, topUserText, rewardTopUserButton, playerImage);
}

ClubWeeklyStats::TopUser& TopWeeklyUserItem::GetUser(ClubWeeklyStats& weeklyStats) const {
    return userType == ClubWeeklyStatsUserType::topDonator ? weeklyStats.topDonator : weeklyStats.topPlayer;
}

// Shows the best member of the last week, with a button that congratulates them. The player gets a little gold for pressing it, but
// only once. If the server's response with that gold was lost, the player can press the button again.
void TopWeeklyUserItem::Init(ClubWeeklyStats& weeklyStats) {
    const auto& top = GetUser(weeklyStats);
    const ClubSettings& clubs = GetPlayer().GetSettings().GetClubSettings();
    const bool isMember = clubs.FindMember(top.id) != nullptr;
    container->SetActive(isMember);
    if (!isMember) return;

    const char* key =
        userType == ClubWeeklyStatsUserType::topDonator ? "chat_weeklyStats_topDonator" : "chat_weeklyStats_topPlayer";
    topUserText->SetText(Translate(key) + "\n<size=125%>" + Engine::Text::Escape(clubs.GetUserName(top)) + "</size>");
    rewardTopUserButton->GetObject().SetActive(!IsMe(top.id));
    const bool canCongratulate = !HasRewarded(top) && !weeklyStats.expired;
    const bool isGoldOwed = OwedGoods::IsOwed(GetActionId(weeklyStats, userType));
    rewardTopUserButton->SetLock(!canCongratulate && !isGoldOwed);
    WeeklyStatsTrace::LogRewardButton(weeklyStats, userType, *rewardTopUserButton);
    playerImage->SetProfile(top.id, clubs.GetClubProfile().get());
}

void WeeklyStatsItem::Describe(Engine::Fields& fields) { AUTHORED(fields, topPlayer, topDonator); }

// Connects the buttons of the two best members, and remembers the positions of their rows, because Show() moves them.
void WeeklyStatsItem::OnCreate() {
    height = GetTransform().GetSizeDelta().y;
    firstRowY = topPlayer->GetTransform().GetAnchoredPosition().y;
    rowHeight = firstRowY - topDonator->GetTransform().GetAnchoredPosition().y;
    for (const auto& user : {topPlayer, topDonator}) {
        // The player can use each button only once, so it stays locked after a success.
        user->GetRewardTopUserButton().SetYieldListener([this, user] { return OnRewardPlayerButton(user); },
                                                        /*unlockAfterAction=*/false);
    }
}

// Shows the best members who are still in the club, in rows below each other. The item's height fits the number of rows.
void WeeklyStatsItem::Show(ClubWeeklyStats& weeklyStats) {
    topPlayer->Init(weeklyStats);
    topDonator->Init(weeklyStats);
    const int rows = topPlayer->IsThere() + topDonator->IsThere();
    TransformExtension::SetAnchorY(topDonator->GetTransform(), firstRowY - (topPlayer->IsThere() ? rowHeight : 0));
    TransformExtension::SetSizeDeltaY(GetTransform(), height - (2 - rows) * rowHeight);
}

// Congratulates one of the best members. The player gets a little gold for this, even if that member has just left the club. The
// button is locked when this function starts, and is only unlocked after a failure.
Engine::Routine WeeklyStatsItem::OnRewardPlayerButton(Engine::Handle<TopWeeklyUserItem> rewardedUser) {
    const auto stats = record;
    const ClubWeeklyStatsUserType type = rewardedUser->GetUserType();
    const OwedGoods goods(GetActionId(*stats, type));   // lets the player get the gold exactly once, even if a response is lost
    const auto payPlayer = [stats, type, goods, gold = GetConfiguration().ui.club.contributeToWeeklyStat] {
        const bool isTopPlayer = type == ClubWeeklyStatsUserType::topPlayer;
        goods.GrantGold(
            isTopPlayer ? ItemReceivedReason::WeeklyStatContributeTopPlayer : ItemReceivedReason::WeeklyStatContributeTopDonator,
            gold);
        auto& user = isTopPlayer ? stats->topPlayer : stats->topDonator;
        if (!HasRewarded(user)) user.contributors.push_back(GetConfiguration().myLinkedCognitoId);
    };
    const auto call = DataFramework::Get<AWSCognitoLambda>()->HandleWeeklyContribution(
        stats->messageId, type,
        {.onResult = payPlayer,
         .onFailure =
             [payPlayer, rewardedUser, goods](const ComposedErrorCode& failure) {
                 const bool hasMemberLeft = failure.Is(ErrorCodes::weeklyStatRequesterLeft);
                 if (hasMemberLeft) return payPlayer();
                 goods.CancelIfRefused(failure);
                 if (rewardedUser) rewardedUser->GetRewardTopUserButton().SetLock(false);
                 ClubPage::HandleClubsApiError(failure);
             }});
    co_await CloudFrountRequestExtension::Wait(call);   // the button shows a spinner until this function ends
}

}  // namespace Corvex::Zuzivaz
