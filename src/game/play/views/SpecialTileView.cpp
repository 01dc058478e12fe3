#include "game/play/views/SpecialTileView.h"

#include "engine/scene/ComponentTypes.h"
#include "game/board/model/TileModels.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/logging/Assert.h"
#include "game/play/GameController.h"
#include "game/play/hud/GameUIManager.h"
#include "game/play/views/ComboDroplet.h"
#include "game/play/views/GameView.h"
#include "game/words/SoundEffectType.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandDelegate;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using Engine::Handle;

namespace {

constexpr int dropletCount = 5;

}  // namespace

REGISTER_COMPONENT(SpecialTileView)

Engine::Event<> SpecialTileView::newComboEffectTriggered;

void SpecialTileView::Describe(Engine::Fields& fields) {
    TileView::Describe(fields);
    LIST_FIELDS(fields, specialRenderer, glowRenderer, symbolGlowRenderer, comboGlow, hintGlow, bombGlow, timeGlow, dropletTemplate,
                centerPos);
}

void SpecialTileView::OnCreate() {
    TileView::OnCreate();
    ASSERT_PRESENT(specialRenderer);
    coloredRenderers.push_back(specialRenderer);
}

void SpecialTileView::Init(const TileSetRef& tileSet, const TileRef& model, Handle<TileView> replaced) {
    TileView::Init(tileSet, model, replaced);
    SetSpecialType(model->GetTileData().specialType);
    ShowBody(setData->GetSpriteForSpecialTileType(specialType));
}

void SpecialTileView::SetSpecialType(SpecialType special) {
    specialType = special;
    specialRenderer->SetSprite(setData->GetSpriteForSpecialType(specialType));
}

// Returns the picture that lets the symbol on the tile glow, for example a bomb.
Engine::SpriteRef SpecialTileView::GetGlow() const {
    switch (specialType) {
        case SpecialType::Bomb: return bombGlow;
        case SpecialType::Hint: return hintGlow;
        case SpecialType::Time: return timeGlow;
        case SpecialType::Combo: return comboGlow;
        default: return symbolGlowRenderer->GetSprite();   // the picture in the template
    }
}

// Called when the player has tapped the tile. It lights up, grows and vanishes. From combo tiles, droplets fly to the counter.
CommandEnumerator SpecialTileView::ShowSpecialEffect(Handle<GameUIManager> gameUI) {
    glowRenderer->SetEnabled(true);
    symbolGlowRenderer->SetEnabled(true);
    symbolGlowRenderer->SetSprite(GetGlow());
    SetSortingOrder(GetSortingOrder() + GameView::MatchingSortingOrderOffset);

    const bool isCombo = specialType == SpecialType::Combo;
    CommandDelegate light = Commands::AlphaTo(glowRenderer, 0.85f, 0.25, Ease::InSin());
    CommandDelegate pulse = Commands::Sequence(Commands::ScaleBy(*this, 1.15f, isCombo ? 0.25 : 0.15, Ease::OutSin()),
                                               Commands::ScaleBy(*this, 0, isCombo ? 0.45 : 0.25, Ease::InOutSin()));
    if (isCombo) {
        co_yield Commands::Parallel(light, pulse, SpawnDroplets(gameUI),
                                    Commands::PlayAudio(SoundEffectType::ScoreBoostActivate));
    } else {
        co_yield Commands::Parallel(light, pulse);
    }
    GetObject().Destroy();
}

// Called when the player taps a combo tile, which multiplies their score. Droplets fly from the tile to the combo counter, which
// shows the multiplier.
CommandEnumerator SpecialTileView::SpawnDroplets(Handle<GameUIManager> gameUI) {
    newComboEffectTriggered();   // an event: the droplets of the last combo tile disappear
    // The main camera draws the tile, and another camera draws the droplets. So the same place on the screen has another position.
    const Engine::Vector2 placeOnScreen = gameUI->GetMainCam()->WorldToScreen(centerPos->GetPosition());
    const Engine::Vector3 start = gameUI->GetEffectsCamera()->ScreenToWorld(placeOnScreen);
    for (int i = 0; i < dropletCount; ++i) {
        ComboDroplet& droplet = Engine::SceneObject::Instantiate(dropletTemplate, GetTransform().GetParent());
        droplet.GetTransform().SetRotation({1, 0, 0, 0});   // not rotated
        droplet.GetTransform().SetPosition(start);
        droplet.GetObject().SetActive(true);
        droplet.FlyUpAndOut(*gameController, *gameUI, i, dropletCount);
    }
    co_yield Commands::None();   // makes this function a coroutine
}

}  // namespace Corvex::Zuzivaz
