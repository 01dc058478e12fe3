#include "game/menu/ranking/RankingUserItem.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(RankingUserItem)
REGISTER_COMPONENT(FacebookFriendItem)

void RankingUserItem::Describe(Engine::Fields& fields) {
    RankedUserItem::Describe(fields);
    LIST_FIELDS(fields, clubBadge, clubName, eocLevelText, eocLevelGO, textColorOverriders);
}

void RankingUserItem::OnCreate() {
    RankedUserItem::OnCreate();
    Assertions::Assert::IsFalse(textColorOverriders.empty(), "textColorOverriders");
    heightAboveClub = nameText->GetTransform().GetAnchoredPosition().y;
}

// Shows a player in this row of the ranking. If they are in a club, its badge and name are below their own name.
void RankingUserItem::SetFacebookUserProfile(const FacebookUserProfile& profile, int newRankIndex) {
    SetUserProfile(profile, newRankIndex);
    const auto& club = userProfile.clubProfile;
    clubBadge->GetObject().SetActive(club.has_value());
    clubName->GetObject().SetActive(club.has_value());
    Engine::RectTransform& name = nameText->GetTransform();
    name.SetAnchoredPosition({name.GetAnchoredPosition().x, club ? heightAboveClub : 0});
    if (!club) return;
    clubBadge->SetClubProfile(&*club, /*canShowLaurelWreath=*/true);
    clubName->SetPlainText(club->clubData.clubName);
}

// Updates the row. Players who have reached the Lantern Festival after the last city (EOC) also have a level there. Returns false
// if the row has been destroyed, because callbacks can still reach it then.
bool RankingUserItem::RefreshUserProfile() {
    if (!RankedUserItem::RefreshUserProfile()) return false;
    constexpr int normalStyle = 0, ownStyle = 1;   // positions in the template's list of text styles
    for (const auto& text : textColorOverriders) text->SetStyle(IsMine() ? ownStyle : normalStyle);
    levelText->SetText(std::to_string(userProfile.maxEngagedLevel));
    eocLevelGO->SetActive(userProfile.eocLevelIndex > 0);
    eocLevelText->SetText(std::to_string(userProfile.eocLevelIndex));
    return true;
}

// --- FacebookFriendItem

void FacebookFriendItem::Describe(Engine::Fields& fields) {
    RankingUserItem::Describe(fields);
    LIST_FIELDS(fields, starsText);
}

void FacebookFriendItem::UpdateName(const FacebookUserProfile& profile) {
    userProfile = profile;
    nameText->SetPlainText(profile.GetFacebookName());
}

// This row shows a friend from Facebook in a ranking by golden stars. Updates the row. Returns false if it doesn't exist any more,
// because events can still call this function then.
bool FacebookFriendItem::RefreshUserProfile() {
    const bool exists = RankingUserItem::RefreshUserProfile();   // updates what the rows of all players have
    if (!exists) return false;
    nameText->SetPlainText(userProfile.GetFacebookName());
    starsText->SetText(std::to_string(userProfile.goldenStarCount));
    return true;
}

}  // namespace Corvex::Zuzivaz
