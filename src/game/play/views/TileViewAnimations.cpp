// The part of TileView for animations.
#include <cmath>

#include "engine/input/Input.h"
#include "game/audio/AudioController.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/logging/Assert.h"
#include "game/play/views/GameView.h"
#include "game/play/views/TileView.h"

namespace Corvex::Zuzivaz {

using Assertions::Assert;
using CommandLibrary::CommandDelegate;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::CommandList;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using Engine::Vector3;

namespace {

constexpr double hintInterval = 0.5;   // seconds between two checks whether an effect should end
constexpr double flashlightDuration = 2.3666667, dimDelay = 0.8333333;

// Tiles fly in from above the screen, and get smaller on their way.
constexpr float fallHeight = 26.4f, riseHeight = 22, airScale = 1.7f;
constexpr double fallDuration = 0.42, firstFall = 0.5416666;
// In seconds. The sound is long enough for 90 tiles. If there are fewer tiles, the beginning of the sound is skipped.
constexpr double fallSoundLength = 1.7, fallInterval = 0.018888889;

CommandList MakeShake(TileView& tile, std::initializer_list<float> offsets, double duration) {
    CommandList moves;
    for (const float offset : offsets) {
        moves.push_back(Commands::MoveBy(tile, {offset, 0, 0}, duration, Ease::InOutSin(), true));
    }
    return moves;
}

}  // namespace

void TileView::SetTrigger(std::string_view trigger) {
    if (tileAnimator) tileAnimator->SetTrigger(trigger);
}

void TileView::ResetAnimations() {
    DropCommands();
    isInteractable = true;
    isSelected = isHighlighted = isHighlightedDart = false;
    const TileViewComponents& parts = *tileViewComponents;
    parts.highlightEffectAnimator->GetObject().SetActive(false);
    if (parts.dartEffectAnimator) parts.dartEffectAnimator->GetObject().SetActive(false);
    for (const auto& effect : {parts.flashlightEffect, parts.dartRipple}) {
        if (effect) effect->SetActive(false);
    }
    if (tileAnimator) tileAnimator->Rewind();
}

void TileView::ShowSelect() {
    queue.Enqueue(Commands::Do([this] {
        isSelected = true;
        tileViewComponents->highlightEffectAnimator->GetObject().SetActive(true);
    }));
}

void TileView::ShowDeselect() {
    queue.Enqueue(Commands::Do([this] {
        tileViewComponents->highlightEffectAnimator->GetObject().SetActive(false);
        isSelected = false;
    }));
}

void TileView::ShowClickEffect() {
    Commands::RunOn(Commands::Sequence(Commands::ScaleTo(*this, 1.1f, 0.1, Ease::InBounce()),
                                       Commands::ScaleTo(*this, 1, 0.1, Ease::OutBounce())),
                    *this);
}

CommandDelegate TileView::MakeBusy(CommandDelegate command) {
    return Commands::Sequence(Commands::Do([this] { isInteractable = false; }), std::move(command),
                              Commands::Do([this] { isInteractable = true; }));
}

bool TileView::ShowShake() {
    queue.Enqueue(MakeBusy(Commands::Sequence(Commands::PlayAudio(SoundEffectType::TileBlocked),
                                              Commands::Sequence(MakeShake(*this, {-0.1f, 0.2f, -0.2f, 0.1f}, 0.1)))));
    return true;
}

// Shakes a tile that blocks another one, and tints it red for a moment. This shows players why they can't
// take the other tile.
bool TileView::ShowSmallShake() {
    constexpr Color blush = {1, 0.68f, 0.54f, 1};
    queue.Enqueue(MakeBusy(Commands::Parallel(Commands::Sequence(MakeShake(*this, {-0.035f, 0.07f, -0.07f, 0.035f}, 0.15)),
                                              Commands::TintFrom(GetColorRef(), blush, 0.6, Ease::InSin()))));
    return true;
}

void TileView::ShowMoveToPosition(Vector3 position, float duration, bool isLocalSpace) {
    Assert::IsTrue(duration > 0, "duration > 0");
    queue.Enqueue(GetMoveToPositionCommand(position, duration, isLocalSpace));
}

CommandEnumerator TileView::GetMoveToPositionCommand(Vector3 position, float duration, bool isLocalSpace) {
    Assert::IsTrue(duration > 0, "duration > 0");
    co_yield MakeBusy(Commands::MoveTo(*this, position, duration, Ease::InOutSin(), isLocalSpace));
}

void TileView::RaiseSortingOrder(int by) { SetSortingOrder(GetSortingOrder() + by); }

void TileView::ShowMoveIn(int tilePos, int tileCount, std::function<void()> callback) {
    if (oldTileView) {   // the old tile flies in, and is replaced later
        GetObject().SetActive(false);
        return;
    }
    Engine::Transform& transform = GetTransform();
    const Vector3 place = transform.GetLocalPosition(), scale = transform.GetLocalScale();
    transform.SetLocalScale(scale * airScale);
    transform.SetLocalPosition(place + Vector3(0, fallHeight, 0));

    const double soundStart = tileCount < 90 ? fallSoundLength - fallInterval * tileCount : 0;
    const double delay = (fallSoundLength - soundStart) / tileCount * tilePos + firstFall;
    if (tilePos == 0) {
        AudioController::GetInstance().PlayAudioDelayed(SoundEffectType::TileFalling,
                                                        static_cast<float>(fallDuration + firstFall - 0.1), 1, 0, 0.9f,
                                                        static_cast<float>(soundStart));
    }
    queue.Enqueue(Commands::WaitForSecondsSafe(delay),
                  Commands::Do([this] { RaiseSortingOrder(GameView::MatchingSortingOrderOffset); }),
                  Commands::Parallel(Commands::ScaleTo(*this, scale, fallDuration, Ease::InQuad()),
                                     Commands::MoveTo(*this, place, fallDuration, Ease::InQuad(), true)),
                  Commands::Do([this] { RaiseSortingOrder(-GameView::MatchingSortingOrderOffset); }),
                  Commands::MoveTo(*this, place + Vector3(0, 0.15f, 0), 0.07, Ease::OutSin(), true),
                  Commands::MoveTo(*this, place, 0.05, Ease::InSin(), true));
    if (callback) queue.Enqueue(Commands::Do(std::move(callback)));
}

void TileView::ShowMoveOut(int tilePos) {
    const double delay = tilePos > 0 ? 0.6 * std::log10(tilePos) : 0;
    queue.Enqueue(Commands::WaitForSecondsSafe(delay),
                  Commands::Do([this] { RaiseSortingOrder(GameView::MatchingSortingOrderOffset); }),
                  Commands::Parallel(Commands::ScaleBy(*this, airScale, 0.35, Ease::InQuad()),
                                     Commands::MoveBy(*this, {0, riseHeight, 0}, 0.35, Ease::InQuad(), true)));
}

void TileView::ShowBombWave(float waitTime) {
    queue.Enqueue(Commands::WaitForSeconds(waitTime / 40 + 0.1), Commands::Do([this] {
                      if (!IsDarted()) SetTrigger("PlayWave");
                  }));
}

// Starts the animation in this frame. In the next frame, the tile already begins to shrink, which would make the sparks
// smaller.
void TileView::PlayNow(std::string_view state) {
    if (!tileAnimator) return;
    tileAnimator->Play(state);
    tileAnimator->Update(0);
}

void TileView::ShowBombEffect() { PlayNow("PlayMatchBomb"); }
void TileView::ShowBombEffectUndo() { PlayNow("PlayMatchBombUndo"); }

void TileView::ShowTileEffect(std::string_view tileEffect) {
    if (IsDarted() || tileEffect != HintTileEffect) return;
    isHighlighted = true;
    highlightQueue = {};
    highlightQueue.Enqueue(Commands::Do([this] { SetTrigger("PlayHint"); }),
                           Commands::While([this] { return isHighlighted; }, Commands::WaitForSeconds(hintInterval)),
                           Commands::Do([this] { SetTrigger("HintDisappear"); }));
}

void TileView::ShowTileEffectDart() {
    if (IsDarted()) return;
    isHighlightedDart = true;
    const auto marker = tileViewComponents->dartEffectAnimator;
    if (!marker) return;
    dartQueue = {};
    dartQueue.Enqueue(Commands::Do([marker] {
                          marker->speed = 0.5f;
                          marker->GetObject().SetActive(true);
                      }),
                      Commands::While([this] { return isHighlightedDart; }, Commands::WaitForSeconds(hintInterval)),
                      Commands::SetActive(marker->GetObject(), false));
}

void TileView::EndHighlighting(bool forced) {
    isHighlighted = isHighlightedDart = false;
    if (!forced) return;
    highlightQueue.RunToEnd();
    dartQueue.RunToEnd();
}

void TileView::ShowDart(bool showAfterUndo) {
    if (showAfterUndo) tileViewComponents->tileRenderer->GetObject().SetActive(true);
    UpdateTileView();
    SetTrigger("PlayCracked");
}

void TileView::BreakAfterDart() {
    tileViewComponents->tileRenderer->GetObject().SetActive(false);
    SetTrigger("PlayCrackedDisappear");
    AudioController::GetInstance().PlayAudio(SoundEffectType::DartSecondTileBreak);
}

void TileView::ShowRipple() {
    const auto ripple = tileViewComponents->dartRipple;
    if (!ripple) return;
    ripple->SetActive(false);   // restarts the animation
    ripple->SetActive(true);
}

CommandEnumerator TileView::ShowDartedTileEffect() {
    co_yield Commands::WaitForSeconds(1);
    SetSortingOrder(GameView::MatchingSortingOrderOffset);
    BreakAfterDart();
    co_yield Commands::WaitForSeconds(1);
    GetObject().SetActive(false);
}

CommandEnumerator TileView::PlayFlashlightEffect() {
    if (IsBlocked()) {
        co_yield Commands::WaitForSeconds(dimDelay);
        co_yield Commands::TintTo(GetColorRef(), ColorGreyedOut, 1.0 / 6);
        UpdateHighlight(IsBlocked(), false);
    } else {
        UpdateHighlight(IsBlocked(), false);
        tileViewComponents->flashlightEffect->SetActive(true);
        co_yield Commands::WaitForSeconds(flashlightDuration);
        tileViewComponents->flashlightEffect->SetActive(false);
    }
}

void TileView::HighlightBlockedFlashlightTilesForFtue() {
    if (!HasHighlightBooster()) return;
    SetColor(ColorNormal);
    if (oldTileView) oldTileView->UpdateHighlight(false, false);
}

void TileView::ResetHighlightedDarkTilesAfterFtue() {
    if (HasHighlightBooster()) UpdateHighlight(IsBlocked(), false);
}

CommandEnumerator TileView::SwitchTiles() {
    const auto old = oldTileView;
    GetTransform().SetPosition(old->GetTransform().GetPosition());
    GetTransform().SetLocalScale({0, 0, 0});
    co_yield Commands::Parallel(Commands::ScaleTo(old, 0, 0.4, Ease::InSin()),
                                Commands::ScaleTo(*this, 1, 0.4, Ease::OutBounce()),
                                Commands::Delayed(0.2, [this, old] {
                                    old->RaiseSortingOrder(-1);
                                    GetObject().SetActive(true);
                                }));
    DestroyOldTile();
}

void TileView::ShowShadowSlowly() {
    const auto shadow = tileViewComponents->shadowRenderer;
    SetShadowType(bounds.position.z != 0 ? ShadowType::OnTileWithLowerTileToRight : ShadowType::OnGroundWithTileOnLeft);
    shadow->SetColor(ColorTransparent);
    queue.Enqueue(Commands::AlphaTo(shadow, 1, 0.2, Ease::InSin()),
                  Commands::Do([shadow] { shadow->SetColor(ColorNormal); }));
}

}  // namespace Corvex::Zuzivaz
