#pragma once

#include <string>

#include "engine/animation/Animator.h"
#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/words/IconType.h"

namespace Corvex {

// One reward: its picture, and how much of it there is. Gift boxes let small ones fly out, which are pictures alone, and
// count them on others, which stay out of sight until there is something to count.
class InterfaceReward : public Engine::Component {
public:
    IconType GetIconType() const { return iconType; }
    void SetIconType(IconType type);   // with its picture, unless it has none of its own
    int GetAmount() const { return amount; }
    void SetAmount(int newAmount);
    void SetDuration(Extension::TimeSpan duration);

    // What has a picture of its own. It may come later than the rest.
    void SetSprite(Engine::SpriteRef sprite) { picture->SetSprite(std::move(sprite)); }
    void SetBPAvatarSprite(int avatarId);
    void SetBPFrameSprite(int frameId);
    bool IsSouvenir() const { return iconType == IconType::Souvenier; }
    int souvenirIndex = 0;

    Engine::Vector2 GetTargetPos() const { return GetTransform().GetAnchoredPosition(); }
    void SetActive(bool active) { container->SetActive(active); }
    void Bounce();          // when something has arrived
    void ShowAnimation();
    void StopAnimation();

    // "90m", "3h"
    static std::string WriteDuration(Extension::TimeSpan duration);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Handle<Engine::SceneObject> container;       // everything that is seen
    Engine::Handle<Engine::Image> picture;
    Engine::Handle<Engine::SceneObject> amountObject;    // only counters have one, with its text
    Engine::Handle<Engine::Text> amountText, durationText;
    Engine::Handle<Engine::Animator> animator;           // stands still until it is asked to move

    IconType iconType = IconType::None;
    int amount = 0;
    Engine::RunningRoutine bounce;
};

}  // namespace Corvex
