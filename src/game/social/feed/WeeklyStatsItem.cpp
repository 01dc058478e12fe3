#include "game/social/feed/WeeklyStatsItem.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/ComposedErrorCode.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/scene/TransformExtension.h"
#include "game/social/ClubPage.h"
#include "game/social/feed/WeeklyStatsTrace.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::Zuzivaz {

using namespace AnalyticsDataDispatching;
using Clubs::ClubWeeklyStats;
using Clubs::ClubWeeklyStatsUserType;
using Extension::TransformExtension;

REGISTER_COMPONENT(TopWeeklyUserItem)
REGISTER_COMPONENT(WeeklyStatsItem)

namespace {

bool HasRewarded(const ClubWeeklyStats::TopUser& user) {
    return std::ranges::any_of(user.contributors, IsMe);
}

}  // namespace

void TopWeeklyUserItem::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, userType, container, topUserText, rewardTopUserButton, playerImage);
}

ClubWeeklyStats::TopUser& TopWeeklyUserItem::GetUser(ClubWeeklyStats& weeklyStats) const {
    return userType == ClubWeeklyStatsUserType::topDonator ? weeklyStats.topDonator : weeklyStats.topPlayer;
}

// Each week, the chat of a club shows the member who has won the most levels, and the member who has helped the most others. This
// fills the row of one of them. It has a button with which the player can congratulate the member once, and gets a little gold.
void TopWeeklyUserItem::Init(ClubWeeklyStats& weeklyStats) {
    const auto& bestMember = GetUser(weeklyStats);
    const ClubSettings& clubs = GetPlayer().GetSettings().GetClubSettings();
    const bool isStillInClub = clubs.FindMember(bestMember.id) != nullptr;
    container->SetActive(isStillInClub);
    if (!isStillInClub) return;

    const char* key =
        userType == ClubWeeklyStatsUserType::topDonator ? "chat_weeklyStats_topDonator" : "chat_weeklyStats_topPlayer";
    topUserText->SetText(Translate(key) + "\n<size=125%>" + Engine::Text::Escape(clubs.GetUserName(bestMember)) + "</size>");
    rewardTopUserButton->GetObject().SetActive(!IsMe(bestMember.id));
    const bool canCongratulate = !HasRewarded(bestMember) && !weeklyStats.expired;
    rewardTopUserButton->SetLock(!canCongratulate);
    WeeklyStatsTrace::LogRewardButton(weeklyStats, userType, *rewardTopUserButton);
    playerImage->SetProfile(bestMember.id, clubs.GetClubProfile().get());
}

void WeeklyStatsItem::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, topPlayer, topDonator); }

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

// Each week, the chat shows the two best members of the club. This is called when the player taps the button that congratulates one
// of them, for which the player gets a little gold. While this function runs, the button is locked and shows a spinner. It
// stays locked afterwards, unless onFailure() unlocks it.
Engine::Routine WeeklyStatsItem::OnRewardPlayerButton(Engine::Handle<TopWeeklyUserItem> rewardedUser) {
    const auto stats = record;
    const ClubWeeklyStatsUserType type = rewardedUser->GetUserType();
    const auto payPlayer = [stats, type, gold = GetConfiguration().ui.club.contributeToWeeklyStat] {
        const bool isTopPlayer = type == ClubWeeklyStatsUserType::topPlayer;
        const auto reasonForAnalytics =
            isTopPlayer ? ItemReceivedReason::WeeklyStatContributeTopPlayer : ItemReceivedReason::WeeklyStatContributeTopDonator;
        GetPlayer().GetConsumables().UpdateVirtualGoods({ItemAction::Bonus, reasonForAnalytics, ItemReceivedReasonGroup::Clubs},
                                                        {{GoodType::Gold, gold}});
        // `contributors` are all who have congratulated this member. The button stays locked for them. The club's data may have been
        // updated since the tap, so `stats` can be outdated.
        GetPlayer().GetSettings().GetClubSettings().ChangeClub([&](Clubs::PrivateClubProfile& club) {
            const auto latest = std::ranges::find(club.weeklyStats, stats->messageId, &ClubWeeklyStats::messageId);
            if (latest == club.weeklyStats.end()) return;
            ClubWeeklyStats::TopUser& bestMember = isTopPlayer ? latest->topPlayer : latest->topDonator;
            bestMember.contributors.push_back(GetConfiguration().myLinkedCognitoId);
        });
    };
    const auto onFailure = [payPlayer, rewardedUser](const ComposedErrorCode& failure) {
        const bool hasMemberLeft = failure.Is(ErrorCodes::weeklyStatRequesterLeft);
        if (hasMemberLeft) return payPlayer();   // the player couldn't know this, so they get the gold
        if (rewardedUser) rewardedUser->GetRewardTopUserButton().SetLock(false);   // lets the player try again
        ClubPage::HandleClubsApiError(failure);
    };
    const auto call = DataFramework::Get<AWSCognitoLambda>()->HandleWeeklyContribution(
        stats->messageId, type, {.onResult = payPlayer, .onFailure = onFailure});
    co_await CloudFrountRequestExtension::Wait(call);
}

}  // namespace Corvex::Zuzivaz
