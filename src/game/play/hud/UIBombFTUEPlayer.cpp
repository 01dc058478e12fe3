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

void UIBombFTUEPlayer::OnCreate() {
    image = GetComponent<Engine::Image>();
    ASSERT_PRESENT(image);
    Assert::IsFalse(animationSprites.empty(), "animationSprites != null");
    Assert::IsTrue(animationSprites.size() == animationWaits.size(),
                   "animationSprites.Length == animationWaits.Length");
    if (!animationSprites.empty()) image->SetSprite(animationSprites[0]);
}

// Shows pictures in an endless loop, which explain how a bomb works. The first picture isn't part of the loop, because OnCreate()
// has already shown it. So animationWaits[0] belongs to the second picture. The last picture stays for the last two waits.
Engine::Routine UIBombFTUEPlayer::Play() {
    const std::size_t count = std::min(animationSprites.size(), animationWaits.size());
    while (count > 0) {
        for (std::size_t i = 0; i < count; ++i) {
            const std::size_t picture = std::min(i + 1, count - 1);
            image->SetSprite(animationSprites[picture]);
            co_await Engine::RealSeconds{animationWaits[i]};
        }
    }
}

}  // namespace Corvex::Zuzivaz
