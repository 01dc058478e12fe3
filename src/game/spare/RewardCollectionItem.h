#pragma once

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"

namespace Corvex {

// Shows how many rewards of one kind the player has collected. It is hidden if there are none.
class RewardCollectionItem : public Engine::Component {
public:
    int GetAmount() const { return amount; }
    void SetAmount(int newAmount);

    Engine::SpriteRef GetIcon() const { return icon->GetSprite(); }
    void SetIcon(Engine::SpriteRef sprite);   // shows the icon in its original size

    Engine::SceneObject& GetContainer() const { return *container; }
    Engine::Vector3 GetTargetPos() const { return icon->GetTransform().GetPosition(); }   // in world space

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Handle<Engine::Text> amountText;
    Engine::Handle<Engine::Image> icon;
    Engine::Handle<Engine::SceneObject> container;
    int amount = 0;
};

}  // namespace Corvex
