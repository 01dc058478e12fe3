#include "game/maps/StarLanding.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Commands.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/maps/NewLevelStar.h"
#include "game/maps/city/LevelButton.h"
#include "game/words/SoundEffectType.h"

namespace Corvex {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;

REGISTER_COMPONENT(StarLanding)

void StarLanding::Describe(Engine::Fields& fields) { AUTHORED(fields, newLevelStar); }

// The button of a level shows the player's golden stars, and blue stars for a tournament. After a won level, hides the new stars on
// the button. They appear there one by one when LandGolden() and LandBlue() are called.
void StarLanding::HideNewStars(LevelButton& button, const ProgressStruct& progress) {
    const auto hide = [&](Stars& newStars, const auto& starImages, int countBefore) {
        // The level has one new result, which counts for both kinds of stars.
        const int countNow = std::min<int>(progress.starCountNew, static_cast<int>(starImages.size()));
        newStars.first = countBefore;
        for (int i = countBefore; i < countNow; ++i) {
            starImages[i]->SetActive(false);
            newStars.images.push_back(starImages[i]);
        }
    };
    if (progress.HasStarProgress()) hide(golden, button.GetStarImages(), progress.starCountOld);
    if (progress.HasBlueStarProgress()) hide(blue, button.GetBlueStarImages(), progress.blueStarCountOld);
}

Engine::Handle<Engine::Transform> StarLanding::GetPlaceOfFirstStar() const {
    if (golden.images.empty() || !golden.images.front()) return nullptr;
    return golden.images.front()->GetTransform();
}

void StarLanding::Land(Stars& stars) {
    if (!stars.images.empty() && !stars.landing.IsRunning()) stars.landing = Commands::RunOn(ShowLanding(stars), *this);
}

// Shows how the new stars land on the button of the level that was just won, one after another.
CommandEnumerator StarLanding::ShowLanding(Stars& stars) {
    const auto images = stars.images;   // a copy, because Settle() can clear the list during the animation
    const int first = stars.first;
    const auto button = images.front() ? images.front()->GetComponentInParent<LevelButton>() : nullptr;
    Engine::Handle<NewLevelStar> effect;
    if (button) {   // if the player leaves the city, the effect is destroyed together with the button
        effect = Engine::SceneObject::Instantiate(newLevelStar, &button->GetTransform());
        effect->GetTransform().SetLocalPosition({0, 0, 0});
        effect->GetObject().SetActive(true);
    }
    for (int i = 0; effect && i < static_cast<int>(images.size()); ++i) {
        const auto showStar = [image = images[i]] {
            if (image) image->SetActive(true);
        };
        if (stars.areBlue) {
            effect->ShowBlueStar(first + i, /*onHit=*/showStar);
        } else {
            effect->ShowStar(first + i, /*onHit=*/showStar);
        }
        co_yield Commands::WaitForSeconds(0.45);
        showStar();   // in case the effect hasn't done it
        co_yield Commands::PlayAudio(SoundEffectType::GetStar, 1, first + i);
    }
    stars.images.clear();   // from now on, IsOver() returns true
    co_yield Commands::WaitForSeconds(0.2);   // until the last sparks have disappeared
    if (effect) effect->GetObject().Destroy();
}

// Shows all stars on the button of the won level, even if their animation was skipped or interrupted.
void StarLanding::Settle() {
    for (Stars* stars : {&golden, &blue}) {
        for (const auto& image : std::exchange(stars->images, {})) {
            if (image) image->SetActive(true);
        }
    }
}

}  // namespace Corvex
