#include "game/logins/FBTag.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/logins/FBHandler.h"

namespace Corvex {

using Engine::SpriteRef;

REGISTER_COMPONENT(FBTag)

void FBTag::Describe(Engine::Fields& fields) {
    AUTHORED(fields, baseSprite, frameSprite, baseImage, profilePictureImage, baseRenderer, profilePictureRenderer);
}

FBTag& FBTag::CreateTag(Engine::SceneObject& tagTemplate, const SpriteRef& picture) {
    FBTag& tag = *Engine::SceneObject::Instantiate(tagTemplate).GetComponent<FBTag>();
    tag.SwapPicture(picture);
    return tag;
}

void FBTag::Show(bool isBase, const SpriteRef& picture) {
    if (const auto& image = isBase ? baseImage : profilePictureImage) {
        image->SetSprite(picture);
        image->SetEnabled(picture != nullptr);
    }
    if (const auto& renderer = isBase ? baseRenderer : profilePictureRenderer) renderer->SetSprite(picture);
}

void FBTag::SwapPicture(const SpriteRef& picture) {
    Show(true, picture ? frameSprite : baseSprite);
    Show(false, picture);
}

void FBTag::SetPictureWithoutFrame(const SpriteRef& picture) {
    Show(true, picture);
    Show(false, nullptr);
}

void FBTag::SetConnectedUser(std::shared_ptr<FBUser> user) {
    if (connectedUser) connectedUser->pictureChanged.Remove(this, &FBTag::SwapPicture);
    connectedUser = std::move(user);
    if (connectedUser && connectedUser->facebookId != DataFramework::Get<FBHandler>()->GetMe().facebookId) {
        connectedUser->pictureChanged.Add(this, &FBTag::SwapPicture);
    }
}

}  // namespace Corvex
