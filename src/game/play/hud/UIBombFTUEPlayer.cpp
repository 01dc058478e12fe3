#include "game/play/hud/UIBombFTUEPlayer.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {

using Assertions::Assert;

REGISTER_COMPONENT(UIBombFTUEPlayer)

void UIBombFTUEPlayer::Describe(Engine::Fields& fields) {
    AUTHORED(fields, animationSprites, animationWaits);
}

// Shows the first picture, and reports mistakes in the template: a missing or empty list of pictures, or a wrong number of waits.
void UIBombFTUEPlayer::OnCreate() {
    image = GetComponent<Engine::Image>();
    ASSERT_PRESENT(image);
    Assert::IsFalse(animationSprites.empty(), "animationSprites != null");
    Assert::IsTrue(animationSprites.size() == animationWaits.size(),
                   "animationSprites.Length == animationWaits.Length");
    if (!animationSprites.empty()) image->SetSprite(animationSprites[0]);
}

// Explains how a bomb works, with pictures in an endless loop. The first picture isn't part of the loop: it is only visible until
// the loop starts. So the first wait belongs to the second picture, and so on. The last wait is a pause between two rounds.
Engine::Routine UIBombFTUEPlayer::Play() {
    const std::size_t count = std::min(animationSprites.size(), animationWaits.size());
    if (count == 0) co_return;
    const float pause = animationWaits[count - 1];
    while (true) {
        for (std::size_t i = 1; i < count; ++i) {
            image->SetSprite(animationSprites[i]);
            co_await Engine::RealSeconds{animationWaits[i - 1]};
        }
        co_await Engine::RealSeconds{pause};
    }
}

}  // namespace Corvex::Zuzivaz
