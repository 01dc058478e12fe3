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
    // Call this before the picture changes. Puts a copy of the old picture on top of it, and lets the copy fade out.
    void FadeOutCopy() {
        auto& copy = Engine::SceneObject::Create("Before", &target->GetObject()).AddComponent<Engine::Image>();
        Engine::Transform& copyTransform = copy.GetTransform();
        copyTransform.SetAsFirstSibling();   // the copy covers the picture, but nothing else that belongs to it
        copyTransform.SetAnchors({0, 0}, {1, 1});   // as large as this picture
        copyTransform.SetOffsets({0, 0}, {0, 0});
        copy.GetObject().SetLayer(target->GetObject().GetLayer());
        copy.SetSprite(target->GetSprite());
        auto& group = copy.GetObject().AddComponent<Engine::CanvasGroup>();
        group.blocksRaycasts = false;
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
    AUTHORED(fields, target);
}

void ThemeDecorationBase::Describe(Engine::Fields& fields) { AUTHORED(fields, type, releaseOnDisable); }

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

// Updates the picture when a seasonal theme starts or ends, and when another screen opens. Waits until DataFramework exists,
// because the title screen is created earlier. The theme's picture may have to be downloaded, so this function tries again when the
// catalog of downloadable content is ready.
Engine::Routine ThemeDecorationBase::ListenToTheme() {
    wasSeen = true;   // when the picture changes from now on, the old one fades out
    co_await Engine::Until{[] { return DataFramework::IsNotNull() && DataFramework::Find<UserDataBehaviour>(); }};
    GetPlayer().GetProgress().GetEvent<ThemeSetting>().themeChanged.Add(*this, [this](bool isThemed) {
        if (isThemed) ReloadSprite();
        else ClearSprite();
    });
    DataFramework::Get<ThemeManager>()->releasePictures.Add(*this, [this](ThemeDecorationType cleared) {
        if (cleared == type) ClearSprite();
    });
    DataFramework::Get<ScreenObserver>()->activeSceneChanged.Add(*this, [this](const auto&, const std::string& scene) {
        if (scene == GetDecorationScene(type)) ReloadSprite();
    });
    const auto loadMissing = [this] {
        if (!isLoaded) ReloadSprite();
    };
    const auto content = DataFramework::Get<AddressableManager>();
    content->catalogUpdated.Add(*this, loadMissing);
    co_await Engine::Until{[content] { return content->IsInitialized(); }};
    loadMissing();
}

}  // namespace Corvex
