#include "game/maps/city/Landmark.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/device/IFrontCamera.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/maps/city/LandmarkSelfie.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/words/SoundEffectType.h"

namespace Corvex {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using CommandLibrary::Ease;

REGISTER_COMPONENT(Landmark)

namespace {

constexpr int framesWithPictureAtStart = 2;
constexpr double secondsToAppear = 2.5, secondsToShine = 2;
constexpr float shineStart = 1.5f;   // the shine moves across the picture from `shineStart` to `-shineStart`

CommandLibrary::Ref<float> GetValue(const Engine::Handle<Engine::SpriteRenderer>& effect, const char* name) {
    return {[=] { return effect->GetOwnMaterial().GetFloat(name); },
            [=](float value) { effect->GetOwnMaterial().SetFloat(name, value); }};
}

}  // namespace

void Landmark::Describe(Engine::Fields& fields) {
    fields("unclaimedGO", buildingInMist);
    fields("unclaimedSpriteRenderer", pictureAtStart);
    fields("teleportShader", appearingBuilding);
    fields("reflectShader", shiningBuilding);
    LIST_FIELDS(fields, selfieButton);
}

void Landmark::OnCreate() {
    selfieButton->clicked.Add(*this, [this] { LandmarkSelfie::Begin(GetPicture()); });
}

void Landmark::Init(int newWorldIndex, int newLandmarkIndex) {
    worldIndex = newWorldIndex;
    landmarkIndex = newLandmarkIndex;
    Refresh();
}

// A landmark is a famous building on the map of a city. It is hidden in mist until the player has enough stars and claims it. So
// the landmark changes with the player's progress, as long as the map is visible.
void Landmark::OnEnable() {
    const bool isGameQuitting = DataFramework::IsNull();
    if (isGameQuitting) return;   // the player's progress doesn't exist any more
    GetPlayer().ProgressChanged().Add(this, &Landmark::OnProgressChanged);
    Refresh();   // the progress may have changed while the map was hidden
}

void Landmark::OnDisable() {
    if (DataFramework::IsNotNull()) {
        GetPlayer().ProgressChanged().Remove(this, &Landmark::OnProgressChanged);
    }
}

LandmarkSetting& Landmark::GetSetting() const {
    return GetPlayer().GetProgress().GetWorld(*worldIndex).GetLandmarks()[*landmarkIndex];
}

bool Landmark::IsClaimed() const { return landmarkIndex && GetSetting().GetClaimed(); }

bool Landmark::IsClaimable() const {
    return landmarkIndex && !IsClaimed() && GetPlayer().GetProgress().GetWorld(*worldIndex).GetWorldStarCount() >= GetStarsNeeded();
}

const Landmark::Record* Landmark::FindRecord() const {
    const auto* city = landmarkIndex ? GetConfiguration().GetCity(*worldIndex) : nullptr;
    return city && *landmarkIndex < std::ssize(city->landmarks) ? &city->landmarks[*landmarkIndex] : nullptr;
}

int Landmark::GetStarsNeeded() const {
    const Record* record = FindRecord();
    return record ? record->starsNeeded : std::numeric_limits<int>::max();
}

std::optional<Bundle> Landmark::FindGift() const {
    const Record* record = FindRecord();
    return record ? GetConfiguration().GetBundleById(record->productId) : std::nullopt;
}

void Landmark::Refresh() {
    if (!landmarkIndex.has_value()) return;   // Init() hasn't been called yet
    if (!inTransition) buildingInMist->SetActive(!IsClaimed());
    selfieButton->GetObject().SetActive(!inTransition && IsClaimed() && CanBeSelfie());
}

bool Landmark::CanBeSelfie() const { return landmarkIndex && IFrontCamera::instance; }

void Landmark::SetInTransition(bool isAppearing) {
    inTransition = isAppearing;
    Refresh();
}

// A landmark is a famous building on the map of a city. It is hidden in mist until the player has enough stars and claims it. This
// function then shows how the building appears. The map has several pictures of the building in the same place: one in mist, and
// others with special effects, which are only visible for a short time.
CommandEnumerator Landmark::ShowAppearance() {
    const auto appearance = GetValue(appearingBuilding, "_Progress"), shine = GetValue(shiningBuilding, "_Position");
    inTransition = true;   // the building is already claimed, but Refresh() mustn't remove the mist yet
    appearance.SetValue(0);
    shine.SetValue(shineStart);
    buildingInMist->SetActive(true);
    pictureAtStart->GetObject().SetActive(true);
    appearingBuilding->GetObject().SetActive(true);
    shiningBuilding->GetObject().SetActive(false);
    co_yield Commands::PlayAudio(SoundEffectType::LandmarkUnlocked);
    co_yield Commands::WaitForFrames(framesWithPictureAtStart);
    pictureAtStart->GetObject().SetActive(false);

    // The building appears in front of the mist. After that, light glides over it.
    co_yield Commands::ChangeTo(appearance, 1, secondsToAppear, Ease::OutSin());
    appearingBuilding->GetObject().SetActive(false);
    shiningBuilding->GetObject().SetActive(true);
    co_yield Commands::ChangeTo(shine, -shineStart, secondsToShine);
    shiningBuilding->GetObject().SetActive(false);
    SetInTransition(false);   // removes the picture in mist, so that the finished building behind it is visible
}

}  // namespace Corvex
