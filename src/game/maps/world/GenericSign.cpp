#include "game/maps/world/GenericSign.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/maps/EndOfContentMap.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/words/SoundEffectType.h"

namespace Corvex {

using CommandLibrary::CommandDelegate;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using CommandLibrary::Ease;

REGISTER_COMPONENT(EndOfContentSign)

void GenericSign::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, cityNameText, padlock, cityButton, lockableImages, colourImages, celebration);
}

void GenericSign::OnCreate() {
    for (const auto& image : lockableImages) unlockedSprites.push_back(image->GetSprite());
}

void GenericSign::OnEnable() {
    GetPlayer().ProgressChanged().Add(this, &GenericSign::OnProgressChanged);
}

void GenericSign::OnDisable() {
    celebration->SetActive(false);   // otherwise it would start again whenever the sign is enabled
    const bool isGameQuitting = DataFramework::IsNull();
    if (isGameQuitting) return;   // the player's progress doesn't exist any more
    GetPlayer().ProgressChanged().Remove(this, &GenericSign::OnProgressChanged);
}

void GenericSign::Init(int newId, int newPlace) {
    id = newId;
    place = newPlace;
    UpdateCitySign();
}

WorldSetting& GenericSign::GetWorldSetting() const { return GetPlayer().GetProgress().GetWorld(id); }
bool GenericSign::IsUnlocked() const { return GetWorldSetting().GetUnlocked(); }

void GenericSign::OnProgressChanged(const SettingTexts&) {
    if (!isInAnimationMode) UpdateCitySign();
}

// While a city is locked, its sign on the world map is grey, and has a padlock. For that, each of its
// pictures has a second version.
void GenericSign::UpdateCitySign() {
    const bool isUnlocked = LooksUnlocked();
    cityButton->SetInteractable(activated && isUnlocked);
    padlock->GetObject().SetActive(!isUnlocked);
    cityNameText->SetText(GetCityName());
    for (std::size_t i = 0; i < lockableImages.size(); ++i) {
        const auto& sprite = unlockedSprites[i];
        if (sprite) lockableImages[i]->SetSprite(isUnlocked ? sprite : Engine::Sprite::Find(sprite->name + "_locked"));
    }
}

void GenericSign::SetActivated(bool isActivated) {
    activated = isActivated;
    if (activated) RaiseFurthestWorld();   // the saved progress may still be in an earlier city
    if (!isInAnimationMode) UpdateCitySign();
}

// Only lets the padlock of a locked city wobble, like a locked level. The world map opens the others.
void GenericSign::OnPointerClick(const Engine::PointerEvent&) {
    if (!activated || isInAnimationMode || LooksUnlocked() || wobble.IsRunning()) return;
    wobble = Commands::RunOn(Commands::RotationWobble(padlock->GetTransform(), /*zDegrees=*/9, /*wobbleCount=*/3, 0.5), *this);
}

// Players go on in their furthest city, which the game saves. A city that is released after they have finished all others is
// unlocked at once, but isn't saved as their furthest city yet. If this is the sign of such a city, saves it now.
void GenericSign::RaiseFurthestWorld() const {
    UserProgress& progress = GetPlayer().GetProgress();
    const bool isAlreadyReached = progress.GetMaxWorld() >= id;
    if (!IsUnlocked() || isAlreadyReached) return;
    progress.SetMaxWorld(id);
    progress.SetMaxLevel(0);
    GetPlayer().GetCloudSync().SyncLevelScoreWithServer(id, /*level=*/0);   // also sends the player's new progress
}

// The city is already unlocked. Lets its sign look locked, so that PlayUnlockAnimation() can show the change.
void GenericSign::PrepareUnlockAnimation() {
    isStillGrey = true;
    UpdateCitySign();
    isInAnimationMode = true;
}

// Shows how a city is unlocked: the padlock on its sign opens, and colour covers the grey sign.
CommandEnumerator GenericSign::PlayUnlockAnimation() {
    co_yield OpenPadlock();
    celebration->SetActive(true);
    co_yield Commands::PlayAudio(SoundEffectType::CityUnlocked);
    co_yield FloodWithColour();
    EndUnlockAnimation();
    co_yield FadeTextsIn();
}

// Shows how the padlock disappears from the sign of a city that is being unlocked.
CommandEnumerator GenericSign::OpenPadlock() {
    Engine::Transform& transform = padlock->GetTransform();
    const Engine::Vector3 scale = transform.GetLocalScale();
    co_yield Commands::Parallel(Commands::ScaleTo(transform, scale * 1.25f, 0.5, Ease::OutSin()),
                                Commands::RotationWobble(transform, /*zDegrees=*/9, /*wobbleCount=*/3, 0.5));
    co_yield Commands::Parallel(Commands::ScaleTo(transform, scale * 1.8f, 0.3, Ease::OutSin()),
                                Commands::AlphaTo(padlock, 0, 0.3));
    transform.SetLocalScale(scale);   // the padlock is invisible now, but appears again if the city is ever locked
}

// Shows how colour rises from the bottom of a grey sign to its top when the city is unlocked. `colourImages` cover the grey images
// for that. Each of them only shows its lower part at first. `_Progress` says how much, from 0 to 1.
CommandDelegate GenericSign::FloodWithColour() {
    for (std::size_t i = 0; i < colourImages.size(); ++i) {
        colourImages[i]->SetSprite(unlockedSprites[i]);
        colourImages[i]->GetObject().SetActive(true);
    }
    const auto rise = [self = Engine::Handle(this)](double colouredShare) {
        const Engine::Rect sign = self->GetTransform().GetRect();
        const float colouredHeight = static_cast<float>(colouredShare) * sign.size.y;
        const float colourTop = self->GetTransform().TransformPoint({0, sign.min.y + colouredHeight, 0}).y;
        for (const auto& image : self->colourImages) {
            const Engine::Rect bounds = image->GetWorldBounds();
            const float visibleShare = glm::clamp((colourTop - bounds.min.y) / bounds.size.y, 0.0f, 1.0f);
            image->GetOwnMaterial().SetFloat("_Progress", visibleShare);
        }
    };
    rise(0);
    return Commands::Duration(rise, 1.6, Ease::InOutSin());
}

// Each city has a sign on the world map. The sign of a locked city is grey, and has a padlock. When the player unlocks the city, an
// animation lets the padlock fade, and covers the grey sign with coloured images. Called at the end of this animation, or if it has
// failed. Shows the sign as it stays from now on.
void GenericSign::EndUnlockAnimation() {
    for (const auto& image : colourImages) image->GetObject().SetActive(false);   // the sign below gets its own colours now
    isStillGrey = false;
    isInAnimationMode = false;
    padlock->SetAlpha(1);   // only matters if the city is ever locked again, because UpdateCitySign() hides the padlock
    UpdateCitySign();
}

std::string EndOfContentSign::GetCityName() const { return Translate("worldName_EOC"); }
bool EndOfContentSign::IsUnlocked() const { return EndOfContentMap::IsOpen(); }

}  // namespace Corvex
