#pragma once

#include "engine/graphics/Image.h"
#include "engine/graphics/SpriteRenderer.h"
#include "game/logins/FBUser.h"

namespace Corvex {

// A user's picture in a frame, either in the user interface or in the world.
class FBTag : public Engine::Component {
public:
    static FBTag& CreateTag(Engine::SceneObject& tagTemplate, const Engine::SpriteRef& picture);

    void ShowPicture(const Engine::SpriteRef& picture);             // if `picture` is null, only shows baseSprite
    void SetPictureWithoutFrame(const Engine::SpriteRef& picture);

    // The user whose picture the tag shows. If the user is a friend and changes their picture, the tag shows the new one.
    const std::shared_ptr<FBUser>& GetConnectedUser() const { return connectedUser; }
    void SetConnectedUser(std::shared_ptr<FBUser> user);

    void Describe(Engine::Fields& fields) override;

private:
    // The base is behind the profile picture. It shows frameSprite, or baseSprite for users without a picture.
    Engine::SpriteRef baseSprite, frameSprite;
    Engine::Handle<Engine::Image> baseImage, profilePictureImage;
    Engine::Handle<Engine::SpriteRenderer> baseRenderer, profilePictureRenderer;   // used instead of the images in the world
    std::shared_ptr<FBUser> connectedUser;
};

}  // namespace Corvex
