#pragma once

#include "engine/graphics/Image.h"
#include "engine/graphics/SpriteRenderer.h"
#include "game/logins/FBUser.h"

namespace Corvex {

// Somebody's picture in a frame, on an interface or in the world.
class FBTag : public Engine::Component {
public:
    static FBTag& CreateTag(Engine::SceneObject& tagTemplate, const Engine::SpriteRef& picture);

    void SwapPicture(const Engine::SpriteRef& picture);             // without one, its base alone
    void SetPictureWithoutFrame(const Engine::SpriteRef& picture);

    // A friend's tag follows his picture.
    const std::shared_ptr<FBUser>& GetConnectedUser() const { return connectedUser; }
    void SetConnectedUser(std::shared_ptr<FBUser> user);

    void Describe(Engine::Fields& fields) override;

private:
    void Show(bool isBase, const Engine::SpriteRef& picture);

    Engine::SpriteRef baseSprite, frameSprite;                      // without a picture, and around one
    Engine::Handle<Engine::Image> baseImage, profilePictureImage;
    Engine::Handle<Engine::SpriteRenderer> baseRenderer, profilePictureRenderer;   // in the world
    std::shared_ptr<FBUser> connectedUser;
};

}  // namespace Corvex
