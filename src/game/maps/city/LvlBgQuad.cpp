#include "game/maps/city/LvlBgQuad.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex {

REGISTER_COMPONENT(LvlBgQuad)

void LvlBgQuad::Describe(Engine::Fields& fields) {
    Component::Describe(fields);
    LIST_FIELDS(fields, left, right);
}

// This is one of the pictures behind the road on the map of a city. It can't be stretched, because it must fit the road. So on wide
// screens, there is room to its left and right. Fills the given width with more pictures at both sides.
void LvlBgQuad::SetWidth(float width) {
    constexpr float tolerance = 2;   // a gap of this width isn't worth more pictures
    const float pictureWidth = GetComponent<Engine::SpriteRenderer>()->GetLocalBounds().size.x * GetTransform().GetLocalScale().x;
    const bool hasGaps = width > pictureWidth + tolerance;
    const float missingPictures = width / pictureWidth - 1;   // on both sides together
    const std::size_t neededPerSide = hasGaps ? static_cast<std::size_t>(std::ceil(missingPictures / 2)) : 0;
    const std::size_t needed = 2 * neededPerSide;
    while (sidePictures.size() < needed) AddPictureAtEachSide();
    for (std::size_t i = 0; i < sidePictures.size(); ++i) sidePictures[i]->SetActive(i < needed);   // hides those of a wider map
}

// This is one of the pictures behind the road on the map of a city. Wide screens show more pictures to its left and right. Adds one
// at each side, next to those that are there already.
void LvlBgQuad::AddPictureAtEachSide() {
    const Engine::SpriteRenderer& middlePicture = *GetComponent<Engine::SpriteRenderer>();
    const float pictureWidth = middlePicture.GetLocalBounds().size.x;
    const std::size_t picturesPerSide = sidePictures.size() / 2;
    // All pictures at one side are equal. Every second one is mirrored, so that equal edges meet, and the player sees no seam.
    const bool isMirrored = picturesPerSide % 2 == 1;
    const auto distance = static_cast<float>(picturesPerSide + 1);   // from the middle picture, as a number of pictures
    for (const float side : {-1.0f, 1.0f}) {
        Engine::SceneObject& object = Engine::SceneObject::Create("Side", &GetObject());
        object.GetTransform().SetLocalPosition({side * distance * pictureWidth, 0, 0});
        auto& picture = object.AddComponent<Engine::SpriteRenderer>();
        picture.SetSprite(side < 0 ? left : right);
        picture.SetSortingOrder(middlePicture.GetSortingOrder());
        picture.flipX = isMirrored;
        sidePictures.emplace_back(object);
    }
}

}  // namespace Corvex
