#include "game/menu/ranking/RankingUserItem.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(RankingUserItem)
REGISTER_COMPONENT(FacebookFriendItem)

void RankingUserItem::Describe(Engine::Fields& fields) {
    RankedUserItem::Describe(fields);
    AUTHORED(fields, clubBadge, clubName, eocLevelText, eocLevelGO, textColorOverriders);
}

void RankingUserItem::OnCreate() {
    RankedUserItem::OnCreate();
    Assertions::Assert::IsFalse(textColorOverriders.empty(), "textColorOverriders");
    heightAboveClub = nameText->GetTransform().GetAnchoredPosition().y;
}

void RankingUserItem::SetFacebookUserProfile(const FacebookUserProfile& profile, int newRankIndex) {
    SetUserProfile(profile, newRankIndex);
    const auto& club = userProfile.clubProfile;
    clubBadge->GetObject().SetActive(club.has_value());
    clubName->GetObject().SetActive(club.has_value());
    Engine::RectTransform& name = nameText->GetTransform();
    name.SetAnchoredPosition({name.GetAnchoredPosition().x, club ? heightAboveClub : 0});
    if (!club) return;
    clubBadge->SetClubProfile(&*club, true);
    clubName->SetPlainText(club->clubData.clubName);
}

bool RankingUserItem::RefreshUserProfile() {
    if (!RankedUserItem::RefreshUserProfile()) return false;
    for (const auto& text : textColorOverriders) text->SetMaterial(IsMine() ? 1 : 0);
    levelText->SetText(std::to_string(userProfile.maxEngagedLevel));
    eocLevelGO->SetActive(userProfile.eocLevelIndex > 0);
    eocLevelText->SetText(std::to_string(userProfile.eocLevelIndex));
    return true;
}

// --- FacebookFriendItem

void FacebookFriendItem::Describe(Engine::Fields& fields) {
    RankingUserItem::Describe(fields);
    AUTHORED(fields, starsText);
}

bool FacebookFriendItem::RefreshUserProfile() {
    if (!RankingUserItem::RefreshUserProfile()) return false;
    nameText->SetPlainText(userProfile.GetFacebookName());
    starsText->SetText(std::to_string(userProfile.goldenStarCount));
    return true;
}

}  // namespace Corvex::Zuzivaz
