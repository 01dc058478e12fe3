#include "game/logins/FBTag.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/logins/FBHandler.h"

namespace Corvex {

using Engine::SpriteRef;

REGISTER_COMPONENT(FBTag)

namespace {

// Shows a friend's picture, or its frame. On a page or in a popup, an image shows it, and in the world of the map, a renderer. The
// other one is null. If `sprite` is null, nothing is visible.
void Show(const SpriteRef& sprite, const Engine::Handle<Engine::Image>& image,
          const Engine::Handle<Engine::SpriteRenderer>& renderer) {
    if (image) {
        image->SetSprite(sprite);
        image->SetEnabled(sprite != nullptr);   // without a sprite, an image would be a plain rectangle
    }
    if (renderer) renderer->SetSprite(sprite);
}

}  // namespace

void FBTag::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, baseSprite, frameSprite, baseImage, profilePictureImage, baseRenderer, profilePictureRenderer);
}

FBTag& FBTag::CreateTag(Engine::SceneObject& tagTemplate, const SpriteRef& picture) {
    FBTag& tag = *Engine::SceneObject::Instantiate(tagTemplate).GetComponent<FBTag>();
    tag.ShowPicture(picture);
    return tag;
}

void FBTag::ShowPicture(const SpriteRef& picture) {
    Show(picture ? frameSprite : baseSprite, baseImage, baseRenderer);
    Show(picture, profilePictureImage, profilePictureRenderer);
}

void FBTag::SetPictureWithoutFrame(const SpriteRef& picture) {
    Show(picture, baseImage, baseRenderer);
    Show(nullptr, profilePictureImage, profilePictureRenderer);
}

// From now on, the tag belongs to another user. The pictures of friends can arrive or change later, so the tag follows these
// changes. It doesn't do this for the player, because their picture in the game can be another one than on Facebook.
void FBTag::SetConnectedUser(std::shared_ptr<FBUser> user) {
    if (connectedUser) connectedUser->pictureChanged.Remove(this, &FBTag::ShowPicture);
    connectedUser = std::move(user);
    const bool isFriend =
        connectedUser && connectedUser->facebookId != DataFramework::Get<FBHandler>()->GetMe().facebookId;
    if (isFriend) connectedUser->pictureChanged.Add(this, &FBTag::ShowPicture);
}

}  // namespace Corvex
