#include "game/tournaments/eoc/EOCRows.h"

#include <algorithm>
#include <iterator>

#include <fmt/format.h>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(ClubLine)
REGISTER_COMPONENT(EOCReward)
REGISTER_COMPONENT(PodiumRankingUser)
REGISTER_COMPONENT(EOCRankingUserItem)
REGISTER_COMPONENT(EOCRankInfo)

void ClubLine::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, clubBadge, clubName); }

// Shows the player's club. Players without a club have no such line.
void ClubLine::Set(const FacebookUserProfile& profile) {
    GetObject().SetActive(profile.clubProfile.has_value());
    if (!profile.clubProfile) return;
    clubBadge->SetClubProfile(&*profile.clubProfile, /*canShowLaurelWreath=*/true);
    clubName->SetPlainText(profile.clubProfile->clubData.clubName);
}

// --- Rewards

void EOCReward::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, chestImage, goodIcon, chestSprites); }

// Shows the reward for a range of ranks: the goods if there is only one kind, and a chest if there are more. Shows nothing if the
// reward is kept secret.
void EOCReward::SetReward(const EOCTournament::RankData* band) {
    std::vector<std::pair<GoodType, int>> goods;
    if (const auto bundle = EOCTournament::GetReward(band)) {
        std::ranges::copy_if(bundle->goods, std::back_inserter(goods), [](const auto& good) { return good.second > 0; });
    }
    chestImage->SetEnabled(goods.size() > 1);
    goodIcon->GetObject().SetActive(goods.size() == 1);
    if (goods.empty()) return;
    if (goods.size() == 1) {
        const auto [type, amount] = goods.front();
        return goodIcon->Init(amount, type);
    }
    const int last = static_cast<int>(chestSprites.size()) - 1;
    const int id = band->chestImageId;   // negative if the configuration has none
    chestImage->SetSprite(chestSprites.at(id < 0 ? last : std::min(id, last)));
}

// --- Players

void PodiumRankingUser::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, seeProfileButton, image, userName, club, rankBadge);
}

void PodiumRankingUser::OnCreate() {
    seeProfileButton->clicked.Add(*this, [this] { UserItemBase::ShowFacebookProfile(player); });
}

void PodiumRankingUser::Set(const RankingUserProfile& rankedMember) {
    player = rankedMember;
    GetObject().SetActive(true);
    image->SetProfile(rankedMember, /*club=*/nullptr, /*canShowLaurelWreath=*/true);
    userName->SetPlainText(GetPlayer().GetSettings().GetClubSettings().GetUserName(rankedMember));
    rankBadge->SetRank(rankedMember.rank, /*showNegativeRank=*/false);
    club->Set(rankedMember);
}

void EOCRankingUserItem::Describe(Engine::Fields& fields) {
    RankedUserItem::Describe(fields);
    LIST_FIELDS(fields, club, reward);
}

void EOCRankingUserItem::SetRankingEntry(const RankingUserProfile& profile) {
    SetUserProfile(profile, profile.rank);
    club->Set(profile);
    reward->SetReward(EOCTournament::FindBand(profile.rank));
}

bool EOCRankingUserItem::RefreshUserProfile() {
    if (!RankedUserItem::RefreshUserProfile()) return false;
    levelText->SetText(EOCTournament::DescribeScore(userProfile.score));
    return true;
}

// --- Ranks

void EOCRankInfo::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, rankBadge, rankRangeText, reward); }

// Shows the reward for a range of ranks. The first three ranks get a medal if they have a reward of their own.
void EOCRankInfo::SetRankData(const EOCTournament::RankData& rankData) {
    constexpr int medals = 3;
    const Range range = rankData.rank && !rankData.rank->empty() ? rankData.rank->front() : Range();
    const int first = range.min.value_or(0);   // starts at 0
    const bool isEndless = !range.max || *range.max < 0;
    const bool isSingle = !isEndless && first == *range.max;
    const bool hasMedal = isSingle && first < medals;
    rankBadge->GetObject().SetActive(hasMedal);
    rankRangeText->GetObject().SetActive(!hasMedal);
    if (hasMedal) rankBadge->SetRank(first, /*showNegativeRank=*/false);
    rankRangeText->SetText(isSingle    ? fmt::format("{}.", first + 1)
                           : isEndless ? fmt::format("{}.+", first + 1)
                                       : fmt::format("{}.-{}.", first + 1, *range.max + 1));
    reward->SetReward(&rankData);
}

}  // namespace Corvex::Zuzivaz
