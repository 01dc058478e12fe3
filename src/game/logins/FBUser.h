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
    bool removedUser = false;   // he is no friend any more
};

// What the game knows of somebody at Facebook: the player himself, or a friend who plays. Only FBHandler fills it; screens
// follow its events, which also come when a value is set anew to what it was.
class FBUser {
public:
    static constexpr WorldLevelIndex unknownProgress = {-1, -1};

    explicit FBUser(bool isOwn = false) : isOwn(isOwn) {}

    Engine::Event<const std::string&> firstNameChanged;
    Engine::Event<const Engine::SpriteRef&> pictureChanged;
    Engine::Event<int> blueStarsChanged, goldenStarsChanged;
    Engine::Event<const FBFriendEventArgs&> progressIndicesChanged;   // only when it did
    Engine::Event<FBUser&> userDataChanged;                           // after any of these

    std::string facebookId;
    std::map<std::string, int> levelScores;                           // the best of each level: "0_17"

    const std::string& GetFirstName() const { return firstName; }
    void SetFirstName(std::string name);
    const Engine::SpriteRef& GetPicture() const { return picture; }
    void SetPicture(Engine::SpriteRef newPicture);
    int GetBlueStars() const { return blueStars; }
    void SetBlueStars(int stars);
    int GetGoldenStars() const { return goldenStars; }
    void SetGoldenStars(int stars);
    const std::string& GetUserId() const { return userId; }           // at the game's backend
    void SetUserId(std::string id);
    WorldLevelIndex GetProgressIndices() const { return progressIndices; }
    void SetProgressIndices(WorldLevelIndex indices);

    // How rankings show him.
    FacebookUserProfile GetFbUserProfile() const;
    std::string GetId() const { return GetFbUserProfile().userId; }
    bool IsMine() const { return GetFbUserProfile().IsMine(); }

private:
    void TellChange();

    bool isOwn;
    std::string firstName, userId;
    Engine::SpriteRef picture;
    int blueStars = 0, goldenStars = 0;
    WorldLevelIndex progressIndices = unknownProgress;
};

}  // namespace Corvex
