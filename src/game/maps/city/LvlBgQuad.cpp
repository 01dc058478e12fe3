#include "game/maps/city/LvlBgQuad.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex {

REGISTER_COMPONENT(LvlBgQuad)

void LvlBgQuad::Describe(Engine::Fields& fields) {
    Component::Describe(fields);
    AUTHORED(fields, left, right);
}

// Fits a strip of a city's background to the width of the map. Its picture can't be stretched, because it must fit the road. So
// wide screens show more pictures at both sides.
void LvlBgQuad::SetWidth(float width) {
    constexpr float tolerance = 2;   // a gap of this width isn't worth more pictures
    const float pictureWidth = GetComponent<Engine::SpriteRenderer>()->GetLocalBounds().size.x * GetTransform().GetLocalScale().x;
    const bool hasGaps = width > pictureWidth + tolerance;
    const float missingPictures = width / pictureWidth - 1;   // on both sides together
    const std::size_t neededPerSide = hasGaps ? static_cast<std::size_t>(std::ceil(missingPictures / 2)) : 0;
    const std::size_t needed = 2 * neededPerSide;
    while (sidePictures.size() < needed) AddPictureAtEachSide();
    for (std::size_t i = 0; i < sidePictures.size(); ++i) sidePictures[i]->SetActive(i < needed);
}

// On wide screens, the pictures of a city's background don't fill the whole width. Adds one more at each side. Every second pair is
// mirrored, so that its edges match those of the same pictures beside it.
void LvlBgQuad::AddPictureAtEachSide() {
    const Engine::SpriteRenderer& strip = *GetComponent<Engine::SpriteRenderer>();
    const std::size_t pairIndex = sidePictures.size() / 2;
    const bool isMirrored = pairIndex % 2 == 1;
    const auto distance = static_cast<float>(pairIndex + 1);   // from the strip, in pictures
    for (const float side : {-1.0f, 1.0f}) {
        Engine::SceneObject& object = Engine::SceneObject::Create("Side", &GetObject());
        object.GetTransform().SetLocalPosition({side * distance * strip.GetLocalBounds().size.x, 0, 0});
        auto& picture = object.AddComponent<Engine::SpriteRenderer>();
        picture.SetSprite(side < 0 ? left : right);
        picture.SetSortingOrder(strip.GetSortingOrder());
        picture.flipX = isMirrored;
        sidePictures.emplace_back(object);
    }
}

}  // namespace Corvex
