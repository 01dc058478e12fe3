#include "game/play/hud/PowerUpLook.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/extensions/Translation.h"
#include "game/widgets/motion/Movers.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PowerUpLook)

// Templates have other names for some fields: those in quotes.
void PowerUpLook::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, powerUpIcon, lockIcon, unusableIcon, unlockLevelText, amountCircleGO, plusImage, amountText,
                roundBackgroundImage, redCircleSprite, greenCircleSprite, buyFrameGO, freeFrameGO, sale, costText,
                highLightAnimator, rotatingComponent, disabledSprite, superPowerUpAnimation);
    fields("powerUpImage", powerUp.image);
    fields("superPowerUpIcon", powerUp.superSprite);
    fields("powerUpBorderImage", border.image);
    fields("superPowerUpBorder", border.superSprite);
    fields("powerUpGlowImage", glow.image);
    fields("superPowerUpGlow", glow.superSprite);
}

std::string PowerUpLook::DescribeUnlockLevel(int level) {
    std::string text = Translate("quick_play_button_level", level);
    std::ranges::replace(text, ' ', '\n');
    return text;
}

void PowerUpLook::SetDimmed(bool isDimmed) { border.image->SetOverrideSprite(isDimmed ? disabledSprite : nullptr); }

// During some events, a power-up has a super version, which looks different.
void PowerUpLook::SetSuper(bool isSuper) {
    for (Changing* part : {&powerUp, &border, &glow}) {
        if (!part->superSprite) continue;
        if (!part->normalSprite) part->normalSprite = part->image->GetSprite();
        part->image->SetSprite(isSuper ? part->superSprite : part->normalSprite);
    }
}

void PowerUpLook::RestartSuperAnimation() {
    Show(superPowerUpAnimation, false);
    Show(superPowerUpAnimation, true);
}

}  // namespace Corvex::Zuzivaz
