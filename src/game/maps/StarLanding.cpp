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

void StarLanding::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, newLevelStar); }

// The button of a level shows how many golden stars the player has won there, and blue stars during a tournament. Called after a
// won level. Hides the new stars, because LandGolden() and LandBlue() later show how they land on the button.
void StarLanding::HideNewStars(LevelButton& button, const ProgressStruct& progress) {
    const auto hide = [&](Stars& newStars, const auto& starImages, int countBefore) {
        // The player has just won `starCountNew` stars of each kind. They already had the first `countBefore` of them.
        const int countNow = std::min<int>(progress.starCountNew, static_cast<int>(starImages.size()));
        newStars.firstIndex = countBefore;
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

// Adds the effect that shows flying stars to the button of a level. Returns null if the button no longer exists.
Engine::Handle<NewLevelStar> StarLanding::AddEffect(const Engine::Handle<LevelButton>& button) const {
    if (!button) return nullptr;
    const Engine::Handle<NewLevelStar> effect = Engine::SceneObject::Instantiate(newLevelStar, &button->GetTransform());
    effect->GetTransform().SetLocalPosition({0, 0, 0});
    effect->GetObject().SetActive(true);
    return effect;
}

// Players can win three stars in each level, and its button on the map shows them. Called when the player returns from a won level.
// Shows how the new stars land on the button, one after another.
CommandEnumerator StarLanding::ShowLanding(Stars& stars) {
    const auto images = stars.images;   // a copy, because Settle() can clear the list during the animation
    const int firstNewStar = stars.firstIndex;
    const auto effect = AddEffect(images.front() ? images.front()->GetComponentInParent<LevelButton>() : nullptr);
    for (int i = 0; i < static_cast<int>(images.size()); ++i) {
        if (!effect) break;   // the player has left the city, so the button and the effect no longer exist
        const int star = firstNewStar + i;   // from 0 to 2
        const auto showOnButton = [image = images[i]] {
            if (image) image->SetActive(true);
        };
        if (stars.areBlue) {
            effect->ShowBlueStar(star, /*onHit=*/showOnButton);
        } else {
            effect->ShowStar(star, /*onHit=*/showOnButton);
        }
        co_yield Commands::WaitForSeconds(0.45);
        showOnButton();   // in case the effect hasn't done it
        co_yield Commands::PlayAudio(SoundEffectType::GetStar, /*pitch=*/1, /*index=*/star);   // each star has its own sound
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
