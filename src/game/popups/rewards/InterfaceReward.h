#pragma once

#include <string>

#include "engine/animation/Animator.h"
#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/words/IconType.h"

namespace Corvex {

// Shows one reward with its picture and amount. Gift boxes use it in two ways: for items that fly out of the box, and
// for the counters above the box. Counters are hidden until their first item arrives.
class InterfaceReward : public Engine::Component {
public:
    IconType GetIconType() const { return iconType; }
    void SetIconType(IconType type);   // also sets the picture, unless the type needs SetSprite()
    int GetAmount() const { return amount; }
    void SetAmount(int newAmount);
    void SetDuration(Extension::TimeSpan duration);

    // Souvenirs, tile sets, avatars and frames have individual pictures, which may have to be loaded first.
    void SetSprite(Engine::SpriteRef sprite) { picture->SetSprite(std::move(sprite)); }
    void SetAvatarSprite(int avatarId);
    void SetFrameSprite(int frameId);
    bool IsSouvenir() const { return iconType == IconType::Souvenier; }
    int itemIndex = 0;   // for tile sets, this is the ID of the tile set

    Engine::Vector2 GetTargetPos() const { return GetTransform().GetAnchoredPosition(); }
    void SetActive(bool active) { container->SetActive(active); }
    void Bounce();          // call this when an item arrives at this counter
    void ShowAnimation();
    void StopAnimation();

    // Returns, for example, "90m" or "3h".
    static std::string FormatDuration(Extension::TimeSpan duration);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Handle<Engine::SceneObject> container;       // contains everything visible
    Engine::Handle<Engine::Image> picture;
    Engine::Handle<Engine::SceneObject> amountObject;    // null for items that fly; only counters show an amount
    Engine::Handle<Engine::Text> amountText, durationText;
    Engine::Handle<Engine::Animator> animator;           // disabled until ShowAnimation() is called

    IconType iconType = IconType::None;
    int amount = 0;
    Engine::RunningRoutine bounce;
};

}  // namespace Corvex
