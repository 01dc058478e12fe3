#include "game/logins/FBUser.h"

#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/StringExtensions.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/ports/ITournaments.h"

namespace Corvex {

void FBUser::NotifyChanged() { userDataChanged(*this); }

void FBUser::SetFirstName(std::string name) {
    firstName = std::move(name);
    firstNameChanged(firstName);
    NotifyChanged();
}

void FBUser::SetPicture(Engine::SpriteRef newPicture) {
    picture = std::move(newPicture);
    pictureChanged(picture);
    NotifyChanged();
}

void FBUser::SetBlueStars(int stars) {
    blueStars = stars;
    blueStarsChanged(stars);
    NotifyChanged();
}

void FBUser::SetGoldenStars(int stars) {
    goldenStars = stars;
    goldenStarsChanged(stars);
    NotifyChanged();
}

void FBUser::SetUserId(std::string id) {
    userId = std::move(id);
    NotifyChanged();
}

void FBUser::SetProgressIndices(WorldLevelIndex indices) {
    if (progressIndices == indices) return;
    progressIndices = indices;
    progressIndicesChanged({*this});
    NotifyChanged();
}

// Returns what the game shows about this user. Friends have the name and picture from Facebook. The player has the ones that they
// have chosen in the game.
FacebookUserProfile FBUser::GetFbUserProfile() const {
    FacebookUserProfile profile;
    if (isOwn) {
        profile = DataFramework::Get<ITournaments>()->GetMyRankingEntry();
    } else {
        profile.userId = userId;
        profile.profileName = firstName;
        profile.profilePictureSpriteId = FacebookUserProfile::FacebookProfilePictureId;
        profile.goldenStarCount = goldenStars;
        profile.blueStarCount = blueStars;
        if (progressIndices != unknownProgress) {
            profile.maxEngagedLevel = GetConfiguration().GetAbsoluteLevelIndex(progressIndices) + 1;
        }
    }
    profile.facebook = {facebookId, firstName};
    return profile;
}

}  // namespace Corvex
