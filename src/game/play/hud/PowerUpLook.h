#pragma once

#include "engine/animation/Animator.h"
#include "engine/graphics/Image.h"
#include "engine/text/Text.h"

namespace Corvex {
class RotatingComponent;
}

namespace Corvex::Zuzivaz {

// The visible parts of a power-up's button. Some buttons don't have all of them.
class PowerUpLook : public Engine::Component {
    template <class T> using Handle = Engine::Handle<T>;

public:
    Handle<Engine::SceneObject> powerUpIcon, lockIcon, unusableIcon;
    Handle<Engine::Text> unlockLevelText;

    Handle<Engine::SceneObject> amountCircleGO, plusImage;
    Handle<Engine::Text> amountText;
    Handle<Engine::Image> roundBackgroundImage;
    Engine::SpriteRef redCircleSprite, greenCircleSprite;   // backgrounds of the amount, and of the plus sign

    Handle<Engine::SceneObject> buyFrameGO, freeFrameGO, sale;
    Handle<Engine::Text> costText;

    Handle<Engine::Animator> highLightAnimator;
    Handle<RotatingComponent> rotatingComponent;

    // Puts the number below the word "Level", because the text would be too small in a single line.
    static std::string DescribeUnlockLevel(int level);

    void SetDimmed(bool isDimmed);   // for power-ups that can't be used now
    void SetSuper(bool isSuper);     // for power-ups whose super version is active
    void RestartSuperAnimation();

    static void Show(const Handle<Engine::SceneObject>& part, bool isShown) {
        if (part) part->SetActive(isShown);
    }

    void Describe(Engine::Fields& fields) override;

private:
    struct Changing {
        Handle<Engine::Image> image;
        Engine::SpriteRef superSprite, normalSprite;
    };

    Changing powerUp, border, glow;
    Engine::SpriteRef disabledSprite;
    Handle<Engine::SceneObject> superPowerUpAnimation;
};

}  // namespace Corvex::Zuzivaz
