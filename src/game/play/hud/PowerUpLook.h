#pragma once

#include "engine/animation/Animator.h"
#include "engine/graphics/Image.h"
#include "engine/text/Text.h"

namespace Corvex {
class RotatingComponent;
}

namespace Corvex::Zuzivaz {

// The parts of a power-up's button, which all kinds share. Not every button has all of them.
class PowerUpLook : public Engine::Component {
    template <class T> using Handle = Engine::Handle<T>;

public:
    Handle<Engine::SceneObject> powerUpIcon, lockIcon, unusableIcon;
    Handle<Engine::Text> unlockLevelText;

    Handle<Engine::SceneObject> amountCircleGO, plusImage;
    Handle<Engine::Text> amountText;
    Handle<Engine::Image> roundBackgroundImage;
    Engine::SpriteRef redCircleSprite, greenCircleSprite;   // behind a count, and behind the plus

    Handle<Engine::SceneObject> buyFrameGO, freeFrameGO, sale;
    Handle<Engine::Text> costText;

    Handle<Engine::Animator> highLightAnimator;
    Handle<RotatingComponent> rotatingComponent;

    static std::string DescribeUnlockLevel(int level);   // the number below its word: one line would be too small to read

    void SetDimmed(bool isDimmed);   // it can't be used now
    void SetSuper(bool isSuper);     // the player has its super version for a while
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
