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
    AUTHORED(fields, cityNameText, padlock, cityButton, lockableImages, floodingImages, celebration);
}

void GenericSign::OnCreate() {
    for (const auto& image : lockableImages) unlockedSprites.push_back(image->GetSprite());
}

void GenericSign::OnEnable() {
    GetPlayer().ProgressChanged().Add(this, &GenericSign::OnProgressChanged);
}

void GenericSign::OnDisable() {
    celebration->SetActive(false);   // otherwise it would start again whenever the sign is enabled
    if (DataFramework::IsNotNull()) {
        GetPlayer().ProgressChanged().Remove(this, &GenericSign::OnProgressChanged);
    }
}

void GenericSign::Init(int newId, int newIndex) {
    id = newId;
    index = newIndex;
    UpdateCitySign();
}

WorldSetting& GenericSign::GetWorldSetting() const { return GetPlayer().GetProgress().GetWorld(id); }
bool GenericSign::IsUnlocked() const { return GetWorldSetting().GetUnlocked(); }

void GenericSign::OnProgressChanged(const SettingTexts&) {
    if (!isInAnimationMode) UpdateCitySign();
}

void GenericSign::UpdateCitySign() {
    const bool isUnlocked = LooksUnlocked();
    cityButton->SetInteractable(activated && isUnlocked);
    padlock->GetObject().SetActive(!isUnlocked);
    cityNameText->SetText(GetCityName());
    for (std::size_t i = 0; i < lockableImages.size(); ++i) {
        const auto& own = unlockedSprites[i];
        if (own) lockableImages[i]->SetSprite(isUnlocked ? own : Engine::Sprite::Find(own->name + "_locked"));
    }
}

void GenericSign::SetActivated(bool isActivated) {
    activated = isActivated;
    if (activated) RaiseFurthestWorld();
    if (!isInAnimationMode) UpdateCitySign();
}

// Moves the player's progress on to this city if the city is unlocked, but the progress hasn't reached it. This happens if the city
// was released after the player had finished the previous one, or if it replaces another city. Doesn't apply to new players.
void GenericSign::RaiseFurthestWorld() const {
    UserProgress& progress = GetPlayer().GetProgress();
    if (!IsUnlocked() || progress.GetMaxWorld() >= id || progress.GetMax().IsFirstLevel()) return;
    progress.ContinueInCity(id);
    GetPlayer().GetCloudSync().SyncLevelScoreWithServer(id, 0);
}

void GenericSign::PrepareUnlockAnimation() {
    isStillGrey = true;
    UpdateCitySign();
    isInAnimationMode = true;
}

CommandEnumerator GenericSign::GetUnlockCommands() {
    co_yield OpenPadlock();
    celebration->SetActive(true);
    co_yield Commands::PlayAudio(SoundEffectType::CityUnlocked);
    co_yield FloodWithColour();
    EndUnlockAnimation();
    co_yield FadeTextsIn();
}

CommandEnumerator GenericSign::OpenPadlock() {
    Engine::Transform& place = padlock->GetTransform();
    const Engine::Vector3 size = place.GetLocalScale();
    co_yield Commands::Parallel(Commands::ScaleTo(place, size * 1.25f, 0.5, Ease::OutSin()),
                                Commands::RotationWobble(place, 9, 3, 0.5));
    co_yield Commands::Parallel(Commands::ScaleTo(place, size * 1.8f, 0.3, Ease::OutSin()), Commands::AlphaTo(padlock, 0, 0.3));
    place.SetLocalScale(size);
}

CommandDelegate GenericSign::FloodWithColour() {
    for (std::size_t i = 0; i < floodingImages.size(); ++i) {
        floodingImages[i]->SetSprite(unlockedSprites[i]);
        floodingImages[i]->GetObject().SetActive(true);
    }
    const auto rise = [self = Engine::Handle(this)](double share) {
        const Engine::Rect card = self->GetTransform().GetRect();
        const float height = self->GetTransform().TransformPoint({0, card.min.y + static_cast<float>(share) * card.size.y, 0}).y;
        for (const auto& image : self->floodingImages) {
            const Engine::Rect place = image->GetWorldBounds();
            const float covered = glm::clamp((height - place.min.y) / place.size.y, 0.0f, 1.0f);
            image->GetOwnMaterial().SetFloat("_Progress", covered);
        }
    };
    rise(0);
    return Commands::Duration(rise, 1.6, Ease::InOutSin());
}

void GenericSign::EndUnlockAnimation() {
    for (const auto& image : floodingImages) image->GetObject().SetActive(false);
    isInAnimationMode = isStillGrey = false;
    padlock->SetAlpha(1);
    UpdateCitySign();
}

std::string EndOfContentSign::GetCityName() const { return Translate("worldName_EOC"); }
bool EndOfContentSign::IsUnlocked() const { return EndOfContentMap::IsOpen(); }

}  // namespace Corvex
