#include "game/play/hud/UIBombFTUEPlayer.h"

#include <span>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {

using Assertions::Assert;

REGISTER_COMPONENT(UIBombFTUEPlayer)

void UIBombFTUEPlayer::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, animationSprites, animationWaits);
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

// Explains how a bomb works, like a short film: shows one picture after another, again and again.
Engine::Routine UIBombFTUEPlayer::Play() {
    const std::size_t count = std::min(animationSprites.size(), animationWaits.size());
    if (count == 0) co_return;
    const std::span film(animationSprites.begin() + 1, count - 1);   // the first picture is only visible until the film starts
    const float pauseAfterFilm = animationWaits[count - 1];          // the last picture stays visible meanwhile
    while (true) {
        for (std::size_t i = 0; i < film.size(); ++i) {
            image->SetSprite(film[i]);
            co_await Engine::RealSeconds{animationWaits[i]};
        }
        co_await Engine::RealSeconds{pauseAfterFilm};
    }
}

}  // namespace Corvex::Zuzivaz
