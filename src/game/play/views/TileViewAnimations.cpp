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

constexpr double checkInterval = 0.5;   // seconds between two checks whether an effect should end
constexpr double flashlightDuration = 2.3666667, dimDelay = 0.8333333;

// Tiles fly in from above the screen, and get smaller on their way.
constexpr float fallHeight = 26.4f, riseHeight = 22, airScale = 1.7f;
constexpr double fallDuration = 0.42, firstFall = 0.5416666;
// A single sound contains the clicks of 90 landing tiles.
constexpr int tilesInFallSound = 90;
constexpr double fallSoundLength = 1.7, fallInterval = 0.018888889;   // in seconds

// Returns the seconds between the first and the last of the tiles that fall onto the board. If there are more than 90, they fall in
// shorter intervals, because the sound can't take longer.
double GetDurationForAllTiles(int tileCount) {
    return tileCount < tilesInFallSound ? fallInterval * tileCount : fallSoundLength;
}

// At the start of a level, the tiles fall onto the board one after another. Plays the sound of all of them, with a click for each
// tile that lands. The sound has 90 clicks. If there are fewer tiles, this skips the first clicks, so that the sound ends with the
// last tile.
void PlayFallSound(int tileCount) {
    const double neededSeconds = GetDurationForAllTiles(tileCount);
    const double skippedSeconds = fallSoundLength - neededSeconds;
    const double delay = firstFall + fallDuration - 0.1;   // until just before the first tile lands
    AudioController::GetInstance().PlayAudioDelayed(
        SoundEffectType::TileFalling, static_cast<float>(delay), /*pitch=*/1, /*index=*/0, /*volume=*/0.9f,
        /*startOffset=*/static_cast<float>(skippedSeconds));
}

// Moves the tile sideways, by each of the offsets in turn.
CommandList MakeShake(TileView& tile, std::initializer_list<float> offsets, double duration) {
    CommandList moves;
    for (const float offset : offsets) {
        moves.push_back(Commands::MoveBy(tile, {offset, 0, 0}, duration, Ease::InOutSin(), /*isLocalSpace=*/true));
    }
    return moves;
}

}  // namespace

void TileView::SetTrigger(std::string_view trigger) {
    if (tileAnimator) tileAnimator->SetTrigger(trigger);
}

// Stops all animations and hides their pictures, because the view may be reused on another board.
void TileView::ResetAnimations() {
    DropCommands();
    isInteractable = true;
    isSelected = isHinted = isDartTarget = false;
    const TileViewComponents& parts = *tileViewComponents;
    parts.highlightEffectAnimator->GetObject().SetActive(false);
    if (parts.dartEffectAnimator) parts.dartEffectAnimator->GetObject().SetActive(false);
    for (const auto& effect : {parts.flashlightEffect, parts.dartRipple}) {
        if (effect) effect->SetActive(false);
    }
    if (tileAnimator) tileAnimator->Rewind();
}

// Marks the tile as selected when its earlier animations have ended.
void TileView::ShowSelect() {
    queue.Enqueue(Commands::Do([this] {
        isSelected = true;
        tileViewComponents->highlightEffectAnimator->GetObject().SetActive(true);
    }));
}

// Removes the mark of a selected tile when its earlier animations have ended.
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

// The tile ignores taps while `command` runs.
CommandDelegate TileView::MakeBusy(CommandDelegate command) {
    return Commands::Sequence(Commands::Do([this] { isInteractable = false; }), std::move(command),
                              Commands::Do([this] { isInteractable = true; }));
}

// Shows that the player can't take this tile. Kinds of tiles that never shake override this function and return false.
bool TileView::ShowShake() {
    queue.Enqueue(MakeBusy(Commands::Sequence(Commands::PlayAudio(SoundEffectType::TileBlocked),
                                              Commands::Sequence(MakeShake(*this, {-0.1f, 0.2f, -0.2f, 0.1f}, 0.1)))));
    return true;
}

// Shakes a tile that blocks another one, and tints it red for a moment. This shows players why they can't
// take the other tile.
void TileView::ShowSmallShake() {
    constexpr Color blush = {1, 0.68f, 0.54f, 1};
    queue.Enqueue(MakeBusy(Commands::Parallel(Commands::Sequence(MakeShake(*this, {-0.035f, 0.07f, -0.07f, 0.035f}, 0.15)),
                                              Commands::TintFrom(GetColorRef(), blush, 0.6, Ease::InSin()))));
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

// Lets this tile fall onto the board. At the start of a level, and after a shuffle, all tiles do that, one after another. `tilePos`
// is 0 for the first of `tileCount` tiles. `callback` is called when this tile has landed.
void TileView::ShowMoveIn(int tilePos, int tileCount, std::function<void()> callback) {
    // If this tile is a booster, players see an ordinary tile in its place at first (`replacedTile`). That tile falls onto the
    // board, and calls `callback`. The booster stays invisible until it replaces that tile.
    const bool appearsLater = replacedTile != nullptr;
    if (appearsLater) {
        GetObject().SetActive(false);
        return;
    }
    // The tile begins above the screen, and larger than usual, as if it were closer to the player.
    Engine::Transform& transform = GetTransform();
    const Vector3 place = transform.GetLocalPosition(), scale = transform.GetLocalScale();
    transform.SetLocalScale(scale * airScale);
    transform.SetLocalPosition(place + Vector3(0, fallHeight, 0));

    if (tilePos == 0) PlayFallSound(tileCount);   // a single sound for all tiles
    const double delay = firstFall + tilePos * GetDurationForAllTiles(tileCount) / tileCount;
    const auto drawOverOthers = Commands::Do([this] { RaiseSortingOrder(GameView::MatchingSortingOrderOffset); });
    const auto drawAsUsual = Commands::Do([this] { RaiseSortingOrder(-GameView::MatchingSortingOrderOffset); });
    const auto fall = Commands::Parallel(Commands::ScaleTo(*this, scale, fallDuration, Ease::InQuad()),
                                         Commands::MoveTo(*this, place, fallDuration, Ease::InQuad(), /*isLocalSpace=*/true));
    const Vector3 abovePlace = place + Vector3(0, 0.15f, 0);
    const auto bounceUp = Commands::MoveTo(*this, abovePlace, 0.07, Ease::OutSin(), /*isLocalSpace=*/true);
    const auto bounceDown = Commands::MoveTo(*this, place, 0.05, Ease::InSin(), /*isLocalSpace=*/true);
    queue.Enqueue(Commands::WaitForSeconds(delay), drawOverOthers, fall, drawAsUsual, bounceUp, bounceDown);
    if (callback) queue.Enqueue(Commands::Do(std::move(callback)));
}

// Before a shuffle, the tiles fly off the screen, one after another. `orderOfLeaving` is 0 for the first tile, 1 for the next one,
// and so on.
void TileView::ShowMoveOut(int orderOfLeaving) {
    // The logarithm lets the tiles follow each other faster and faster: the 10th begins after 0.6 seconds, and the 100th after 1.2.
    const double delay = orderOfLeaving > 0 ? 0.6 * std::log10(orderOfLeaving) : 0;
    const auto drawOverOthers = Commands::Do([this] { RaiseSortingOrder(GameView::MatchingSortingOrderOffset); });
    constexpr double duration = 0.35;
    // The tile gets larger, as if it came closer to the player.
    const auto flyAway =
        Commands::Parallel(Commands::ScaleBy(*this, airScale, duration, Ease::InQuad()),
                           Commands::MoveBy(*this, {0, riseHeight, 0}, duration, Ease::InQuad(), /*isLocalSpace=*/true));
    queue.Enqueue(Commands::WaitForSecondsIfAny(delay), drawOverOthers, flyAway);
}

// When a bomb explodes, a wave runs through the board, from the middle outwards. Each tile jumps when the wave reaches it.
void TileView::ShowBombWave(float distanceToCenter) {
    constexpr float speed = 40;               // in half tiles per second, because `distanceToCenter` counts half tiles
    constexpr double timeOfExplosion = 0.1;   // when the wave begins in the middle
    const double delay = distanceToCenter / speed + timeOfExplosion;
    const auto jump = Commands::Do([this] {
        if (!IsCracked()) SetTrigger("PlayWave");   // cracked tiles, which a dart has damaged, stay where they are
    });
    queue.Enqueue(Commands::WaitForSeconds(delay), jump);
}

// Starts the animation in this frame. In the next frame, the tile already begins to shrink, which would make the sparks
// smaller.
void TileView::PlayNow(std::string_view state) {
    if (!tileAnimator) return;
    tileAnimator->Play(state);
    tileAnimator->Update(0);
}

void TileView::ShowCollision() { PlayNow("PlayMatchBomb"); }
void TileView::ShowCollisionWithoutRays() { PlayNow("PlayMatchBombUndo"); }

// Highlights the tile as a hint until EndHighlighting() is called. There are no other effects than HintTileEffect.
void TileView::ShowTileEffect(std::string_view tileEffect) {
    if (tileEffect != HintTileEffect) return;
    if (IsCracked()) return;   // a dart has already destroyed the matching tile, and this one breaks by itself
    isHinted = true;
    highlightQueue = {};
    highlightQueue.Enqueue(Commands::Do([this] {
                               if (tileAnimator) tileAnimator->ResetTrigger("HintDisappear");   // of a hint that has just ended
                               SetTrigger("PlayHint");
                           }),
                           Commands::While([this] { return isHinted; }, Commands::WaitForSeconds(checkInterval)),
                           Commands::Do([this] { SetTrigger("HintDisappear"); }));
}

// Marks the tile as a target for a dart until EndHighlighting() is called. The marker disappears up to half a second later.
void TileView::ShowDartTarget() {
    if (IsCracked()) return;   // a dart has already destroyed the matching tile, and this one breaks by itself
    isDartTarget = true;
    const auto marker = tileViewComponents->dartEffectAnimator;
    if (!marker) return;
    dartQueue = {};
    dartQueue.Enqueue(Commands::Do([marker] {
                          marker->speed = 0.5f;
                          marker->GetObject().SetActive(true);
                      }),
                      Commands::While([this] { return isDartTarget; }, Commands::WaitForSeconds(checkInterval)),
                      Commands::SetActive(marker->GetObject(), false));
}

// Ends what ShowTileEffect() and ShowDartTarget() have started. They check these flags every half second. With `forced`, the
// highlights end at once.
void TileView::EndHighlighting(bool forced) {
    isHinted = isDartTarget = false;
    if (!forced) return;
    highlightQueue.RunToEnd();
    dartQueue.RunToEnd();
}

void TileView::ShowCracks(bool wasHidden) {
    if (wasHidden) tileViewComponents->tileRenderer->GetObject().SetActive(true);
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

// Called when a tile that a dart has cracked has become free. It breaks, and leaves the board.
CommandEnumerator TileView::ShowDartedTileEffect() {
    co_yield Commands::WaitForSeconds(1);
    SetSortingOrder(GameView::MatchingSortingOrderOffset);
    BreakAfterDart();
    co_yield Commands::WaitForSeconds(1);
    GetObject().SetActive(false);
}

// The flashlight is a booster that shows the player which tiles are free. Called for each tile when its light moves over the board.
// A free tile shines for a moment. A blocked tile gets dark, and stays so until it is free. Blocks keep their color.
CommandEnumerator TileView::PlayFlashlightEffect() {
    if (IsBlocked()) {
        co_yield Commands::WaitForSeconds(dimDelay);
        co_yield Commands::TintTo(GetColorRef(), ChooseColor(IsBlocked()), /*duration=*/1.0 / 6);
        UpdateDimming(IsBlocked(), /*animated=*/false);   // if the tile has become free meanwhile, it gets its normal color again
        co_return;
    }
    UpdateDimming(/*blocked=*/false, /*animated=*/false);   // the tile shines in its normal color
    tileViewComponents->flashlightEffect->SetActive(true);
    co_yield Commands::WaitForSeconds(flashlightDuration);
    tileViewComponents->flashlightEffect->SetActive(false);
}

void TileView::StopDimmingForFtue() {
    if (!HasHighlightBooster()) return;
    SetColor(ColorNormal);
    if (replacedTile) replacedTile->UpdateDimming(/*blocked=*/false, /*animated=*/false);
}

void TileView::DimAgainAfterFtue() {
    if (HasHighlightBooster()) UpdateDimming(IsBlocked(), /*animated=*/false);
}

// Players can take boosters into a level, such as bombs. At first, they see an ordinary tile in the place of a booster. Shows how
// this tile, a booster, replaces that tile: the ordinary tile shrinks, and this one grows in the same place.
CommandEnumerator TileView::SwitchTiles() {
    constexpr double duration = 0.4;
    const auto ordinaryTile = replacedTile;
    GetTransform().SetLocalScale({0, 0, 0});
    // This tile grows from the start, but stays invisible for half of the time. Otherwise it would hide how the other one shrinks.
    const auto appear = [this, ordinaryTile] {
        ordinaryTile->RaiseSortingOrder(-1);   // behind this tile
        GetObject().SetActive(true);
    };
    co_yield Commands::Parallel(Commands::ScaleTo(ordinaryTile, 0, duration, Ease::InSin()),
                                Commands::ScaleTo(*this, 1, duration, Ease::OutBounce()),
                                Commands::Delayed(duration / 2, appear));
    DestroyReplacedTile();
}

// Tiles that lie on other tiles have another shadow than those on the ground. Despite the names of the shadows, it doesn't matter
// whether there are tiles on the left or right. The names are fixed, because the files of the tile sets contain them.
void TileView::ShowUsualShadow() {
    const bool isOnTile = bounds.position.z > 0;
    SetShadowType(isOnTile ? ShadowType::OnTileWithLowerTileToRight : ShadowType::OnGroundWithTileOnLeft);
}

// Called when the player has undone a match, and the tile is back on the board. Tiles have no shadow while they fly, so it fades in
// now.
void TileView::ShowShadowSlowly() {
    const auto shadow = tileViewComponents->shadowRenderer;
    ShowUsualShadow();
    shadow->SetColor(ColorTransparent);
    const auto fadeIn = Commands::AlphaTo(shadow, 1, 0.2, Ease::InSin());
    const auto endFade = Commands::Do([shadow] { shadow->SetColor(ColorNormal); });   // fully visible
    queue.Enqueue(fadeIn, endFade);
}

}  // namespace Corvex::Zuzivaz
