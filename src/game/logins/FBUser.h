#pragma once

#include <map>
#include <optional>
#include <string>

#include "engine/core/Event.h"
#include "engine/graphics/Sprite.h"
#include "game/backend/records/Profiles.h"
#include "game/words/WorldLevelIndex.h"

namespace Corvex {

class FBUser;

struct FBFriendEventArgs {
    FBUser& user;
    bool removedUser = false;   // true if the user isn't a friend any more
};

// The data of a Facebook user: the player themselves, or a friend who plays the game. Only FBHandler changes this data.
// Most events are called whenever a value is set, even if it stays the same.
class FBUser {
public:
    static constexpr WorldLevelIndex unknownProgress = {-1, -1};

    explicit FBUser(bool isOwn = false) : isOwn(isOwn) {}

    Engine::Event<const std::string&> firstNameChanged;
    Engine::Event<const Engine::SpriteRef&> pictureChanged;
    Engine::Event<int> blueStarsChanged, goldenStarsChanged;
    Engine::Event<const FBFriendEventArgs&> progressIndicesChanged;   // only called if the progress has changed
    Engine::Event<FBUser&> userDataChanged;                           // called after each of the events above

    std::string facebookId;
    std::map<std::string, int> levelScores;                           // the best score of each level, with keys such as "0_17"

    const std::string& GetFirstName() const { return firstName; }
    void SetFirstName(std::string name);
    const Engine::SpriteRef& GetPicture() const { return picture; }
    void SetPicture(Engine::SpriteRef newPicture);
    int GetBlueStars() const { return blueStars; }
    void SetBlueStars(int stars);
    int GetGoldenStars() const { return goldenStars; }
    void SetGoldenStars(int stars);
    const std::string& GetUserId() const { return userId; }           // ID on the game's server
    void SetUserId(std::string id);
    WorldLevelIndex GetCurrentLevel() const { return progressIndices; }
    void SetProgressIndices(WorldLevelIndex indices);

    // Returns the profile that rankings display.
    FacebookUserProfile GetFbUserProfile() const;
    std::string GetId() const { return GetFbUserProfile().userId; }
    bool IsMine() const { return GetFbUserProfile().IsMine(); }

private:
    void NotifyChanged();

    bool isOwn;
    std::string firstName, userId;
    Engine::SpriteRef picture;
    int blueStars = 0, goldenStars = 0;
    WorldLevelIndex progressIndices = unknownProgress;
};

}  // namespace Corvex
