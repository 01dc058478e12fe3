#include "game/events/themes/ThemeDecorationBase.h"

#include "engine/graphics/Canvas.h"
#include "engine/graphics/Image.h"
#include "engine/graphics/SpriteRenderer.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/content/AddressableManager.h"
#include "game/events/themes/ThemeManager.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/events/ThemeSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

using CommandLibrary::Commands;

// If the player can see the picture while it changes, the old picture fades out on top of the new one.
class ThemeDecorationImage : public ThemeDecorationOn<Engine::Image> {
protected:
    void SetTargetSprite(const Engine::SpriteRef& sprite) override {
        if (WasSeen() && sprite && target && target->IsActiveAndEnabled() && target->GetSprite() != sprite) FadeOutCopy();
        ThemeDecorationOn::SetTargetSprite(sprite);
    }

private:
    // Called before this object shows another picture. Puts a copy of the old picture on top, and lets it fade out, so that the new
    // one appears slowly.
    void FadeOutCopy() {
        auto& copy = Engine::SceneObject::Create("Before", &target->GetObject()).AddComponent<Engine::Image>();
        Engine::Transform& copyTransform = copy.GetTransform();
        copyTransform.SetAsFirstSibling();   // below everything else that is on the picture, for example a text
        copyTransform.SetAnchors({0, 0}, {1, 1});   // exactly as large as the picture
        copyTransform.SetOffsets({0, 0}, {0, 0});
        copy.GetObject().SetLayer(target->GetObject().GetLayer());
        copy.SetSprite(target->GetSprite());
        auto& group = copy.GetObject().AddComponent<Engine::CanvasGroup>();   // can fade
        group.blocksRaycasts = false;                                         // the player can tap through the copy
        const auto destroy = Commands::Do([&copy] { copy.GetObject().Destroy(); });
        Commands::RunOn(Commands::Sequence(Commands::AlphaTo(group, 0, 0.4), destroy), copy);
    }
};
class ThemeDecorationSpriteRenderer : public ThemeDecorationOn<Engine::SpriteRenderer> {};
REGISTER_COMPONENT(ThemeDecorationImage)
REGISTER_COMPONENT(ThemeDecorationSpriteRenderer)

template <class Target>
void ThemeDecorationOn<Target>::Describe(Engine::Fields& fields) {
    ThemeDecorationBase::Describe(fields);
    LIST_FIELDS(fields, target);
}

void ThemeDecorationBase::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, type, releaseOnDisable); }

void ThemeDecorationBase::OnCreate() {
    defaultSprite = GetTargetSprite();
    ClearSprite();
}

void ThemeDecorationBase::OnEnable() {
    if (!isLoaded) ReloadSprite();
}

void ThemeDecorationBase::OnDisable() {
    if (releaseOnDisable) ClearSprite();
}

void ThemeDecorationBase::SetDecorationType(ThemeDecorationType newType) {
    if (type == newType) return;
    type = newType;
    ReloadSprite();
}

// Shows this decoration's picture from the seasonal theme. Themes that weren't installed with the game have to be downloaded first.
// The current picture stays until then.
void ThemeDecorationBase::ReloadSprite() {
    isLoaded = false;
    const std::string theme = ThemeSetting::GetStoredName();
    if (theme.empty()) return;   // no season at the moment
    if (const auto installed = ThemeManager::LoadDecoration(theme, type)) return Show(installed);
    const auto manager = DataFramework::IsNotNull() ? DataFramework::Find<ThemeManager>() : nullptr;
    if (!manager) return;
    const auto showIfStillNeeded = [self = Engine::Handle(this), theme, requestedType = type](const Engine::SpriteRef& sprite) {
        if (!self) return;
        const bool isRightPicture = self->type == requestedType && ThemeSetting::GetStoredName() == theme;
        // Large pictures are released while their object is hidden. So don't show them now if it was hidden during the download.
        const bool mayKeepPicture = self->IsActiveAndEnabled() || !self->releaseOnDisable;
        if (isRightPicture && mayKeepPicture) self->Show(sprite);
    };
    manager->LoadDecorationAsync(theme, type, showIfStillNeeded);
}

void ThemeDecorationBase::Show(const Engine::SpriteRef& themed) {
    isLoaded = true;
    SetTargetSprite(themed);
}

void ThemeDecorationBase::ClearSprite() {
    isLoaded = false;
    SetTargetSprite(defaultSprite);
}

// Some pictures of the game are different in each season. Runs when such a picture appears for the first time, and makes sure that
// it always fits the current season.
Engine::Routine ThemeDecorationBase::ListenToTheme() {
    wasSeen = true;   // when the picture changes from now on, the old one fades out
    // The title screen appears before the player's data is loaded. That data contains the current season ("theme").
    co_await Engine::Until{[] { return DataFramework::IsNotNull() && DataFramework::Find<UserDataBehaviour>(); }};
    UpdateWhenThemeChanges();
    // Some pictures have to be downloaded. That isn't possible before the list of downloadable content (the catalog) is there.
    const auto loadMissing = [this] {
        if (!isLoaded) ReloadSprite();
    };
    const auto content = DataFramework::Get<AddressableManager>();
    content->catalogUpdated.Add(*this, loadMissing);
    co_await Engine::Until{[content] { return content->IsInitialized(); }};
    loadMissing();
}

// Some pictures of the game are different in each season. From now on, changes this picture when a season starts or ends.
void ThemeDecorationBase::UpdateWhenThemeChanges() {
    GetPlayer().GetProgress().GetEvent<ThemeSetting>().themeChanged.Add(*this, [this](bool isThemed) {
        if (isThemed) ReloadSprite();
        else ClearSprite();
    });
    // When the player leaves a screen, its pictures are unloaded. They are loaded again when the player returns to the screen.
    DataFramework::Get<ThemeManager>()->releasePictures.Add(*this, [this](ThemeDecorationType unloadedType) {
        if (unloadedType == type) ClearSprite();
    });
    DataFramework::Get<ScreenObserver>()->activeSceneChanged.Add(*this, [this](const auto&, const std::string& scene) {
        if (scene == GetDecorationScene(type)) ReloadSprite();
    });
}

}  // namespace Corvex
