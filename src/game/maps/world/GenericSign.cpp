#include "game/maps/world/GenericSign.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;

REGISTER_COMPONENT(EndOfContentSign)

namespace {

}  // namespace

void GenericSign::Describe(Engine::Fields& fields) {
    AUTHORED(fields, cityNameText, padlock, cityButton, lockableImages);
}

void GenericSign::OnCreate() {
    for (const auto& image : lockableImages) unlockedSprites.push_back(image->GetSprite());
}

void GenericSign::OnEnable() {
    GetPlayer().ProgressChanged().Add(this, &GenericSign::OnProgressChanged);
}

void GenericSign::OnDisable() {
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
    const bool isUnlocked = IsUnlocked();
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

// A city that was released after the player had come to its gate.
void GenericSign::RaiseFurthestWorld() const {
    UserProgress& progress = GetPlayer().GetProgress();
    if (!IsUnlocked() || progress.GetMaxWorld() >= id) return;
    progress.SetMaxWorld(id);
    progress.SetMaxLevel(0);
    GetPlayer().GetCloudSync().SyncLevelScoreWithServer(id, 0);
}

void GenericSign::PrepareUnlockAnimation() {
    isInAnimationMode = true;
    padlock->GetObject().SetActive(true);
}

CommandEnumerator GenericSign::GetUnlockCommands() {
    co_yield Commands::AlphaTo(padlock, 0, 0.4);
    isInAnimationMode = false;
    padlock->SetAlpha(1);
    UpdateCitySign();
}

std::string EndOfContentSign::GetCityName() const { return Translate("worldName_EOC"); }

}  // namespace Corvex
