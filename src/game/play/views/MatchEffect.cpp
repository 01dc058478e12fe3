#include "game/play/views/MatchEffect.h"

#include "engine/core/Random.h"
#include "engine/graphics/Camera.h"
#include "engine/scene/ComponentTypes.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/logging/Assert.h"
#include "game/play/views/GameView.h"
#include "game/play/views/TileView.h"
#include "game/play/views/WatermarkTileView.h"
#include "game/words/SoundEffectType.h"

namespace Corvex::Zuzivaz {

using Assertions::Assert;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using Engine::Handle;
using Engine::Vector3;

namespace {

constexpr double moveToUndoDuration = 0.3, undoTogetherWaitDuration = 0.25, waitDurationUndoTiles = 0.03;
constexpr float buttonChangeLead = 0.1f;   // the undo button changes this many seconds before the tiles of a match reach it
constexpr float undoScale = 0.68f;
constexpr float growthPerCombo = 0.03f;   // growth of the displayed score per step of the multiplier
constexpr double sparksDuration = 1.5;   // how long the sparks of a storm's fireworks outlast the score
constexpr float bonusScoreSize = 0.7f;   // size of a score when many scores are visible at the same time
constexpr float maxScoreWidth = 0.2f;   // largest width of a score, as a fraction of the screen's width

// How a tile lies on the undo button. The two tiles of a match overlap there.
struct UndoPlace {
    Vector3 offset;
    float rotation;   // in degrees
};
constexpr UndoPlace undoPlaceLeft = {{0.19f, 0.01f, 0}, -9.5f}, undoPlaceRight = {{-0.19f, 0.014f, 0}, 14.5f};

void Run(const MatchEffectData::Actions& actions) {
    for (const auto& action : actions) action();
}

// Shows the tile in front of all others, as if it had never been blocked or selected.
void PrepareTileForEffect(TileView& tile) {
    tile.SetBlocked(/*blocked=*/false, /*animated=*/false);
    tile.SetSortingOrder(GameView::MatchingSortingOrderOffset);
    tile.SetShadowType(ShadowType::None);
    tile.ShowDeselect();
}

}  // namespace

REGISTER_COMPONENT(MatchEffect)

// Templates have other names for some fields: those in quotes.
void MatchEffect::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, moveTogetherDuration, moveApartDuration, waitDuration, moveTogetherDurationMin, moveApartDurationMin,
                waitDurationMin);
    fields("effectDurationOffsetMin", durationAtFactorZero);
    fields("effectDurationMin", minDuration);
    LIST_FIELDS(fields, score, comboColors);
    fields("watermarks", fireflies);
    LIST_FIELDS(fields, stormPartical, stormParticalBig);
}

// Returns how many seconds after the beginning of a match the next one may begin. Usually (`factor` is 1), the tiles of the first
// match have to meet before. But a storm, a booster, makes many matches by itself, faster and faster. Each of them looks as usual,
// but the next one begins earlier. For this, `factor` goes down from 1 to 0.
float MatchEffect::GetDuration(float factor) const {
    // The tiles of a match move apart, wait, fly together, and wait again. The smaller the factor, the shorter the time for each
    // step.
    const float apart = glm::mix(moveApartDurationMin, moveApartDuration, factor);
    const float wait = glm::mix(waitDurationMin, waitDuration, factor);
    const float together = glm::mix(moveTogetherDurationMin, moveTogetherDuration, factor);
    const float allSteps = apart + wait + together + wait;
    // At the end of a storm, even the shortest steps would take too long. So the result also approaches `durationAtFactorZero`.
    return std::max(glm::mix(durationAtFactorZero, allSteps, factor), minDuration);
}

float MatchEffect::GetMatchEffectUndoDuration() const {
    return moveTogetherDuration + moveApartDuration + 2 * waitDuration +
           static_cast<float>(undoTogetherWaitDuration + moveToUndoDuration);
}

void MatchEffect::UpdateTileWatermarkSkin() {
    WatermarkTileView::LoadSkin([marks = fireflies](const Engine::SpriteRef& skin) {
        for (const auto& mark : marks) mark->SetIcon(skin);
    });
}

void MatchEffect::ShowMatch(const MatchEffectData& data, bool canBeUndone) {
    Assert::IsNotNull(data.tileB, "matchEffectData.TileB != null");
    Show(data.isUndoing ? AnimateUndo(data) : AnimateMatch(data, canBeUndone), data.score, data.combo);
}

void MatchEffect::ShowDartHit(const MatchEffectData& data) { Show(AnimateDartHit(data), data.score, data.combo); }

void MatchEffect::ShowBonusScore(const MatchEffectData& data) {
    Engine::Text& text = *score->GetComponentInChildren<Engine::Text>(/*withInactive=*/true);
    text.SetFontSize(text.GetFontSize() * bonusScoreSize);
    Show(AnimateBonusScore(data), data.score);
}

void MatchEffect::ShowScoreAndWatermark(const ScoreAndWatermarkEffectData& data) {
    Show(AnimateScoreAndWatermark(data), data.score);
}

// Starts the effect of a match, which also shows how many points the player gets for it. `combo` is the factor by which their score
// is multiplied at the moment. It decides the color of the number, and makes it larger.
void MatchEffect::Show(CommandEnumerator effect, int points, int combo) {
    Assert::IsTrue(points >= 0, "points >= 0");
    score->SetActive(false);   // the effect shows it later
    Engine::Text& text = *score->GetComponentInChildren<Engine::Text>(/*withInactive=*/true);
    text.SetText(std::to_string(points));
    if (!comboColors.empty()) {
        const int comboStep = std::clamp(combo, 1, static_cast<int>(comboColors.size())) - 1;   // 0 without a combo
        text.SetColor(comboColors[comboStep]);
        text.SetFontSize(text.GetFontSize() * (1 + growthPerCombo * static_cast<float>(comboStep)));
    }
    if (const auto camera = Engine::Camera::GetMain()) {
        // When the camera is close, the number would hide tiles. So it gets smaller if it is too wide for the screen.
        const float width = text.GetPreferredSize().x * text.GetTransform().GetLocalScale().x;
        const float maxWidth = maxScoreWidth * camera->GetWorldRect().size.x;
        text.SetFontSize(text.GetFontSize() * std::min(1.0f, maxWidth / width));
    }
    GameView::cleared.Add(this, &MatchEffect::Vanish);   // when all tiles are removed, the effect ends, too
    Commands::RunOn(Commands::Sequence(std::move(effect), Commands::Do([this] { Vanish(); })), *this);
}

void MatchEffect::Vanish() { GetObject().Destroy(); }

// --- Effects for two matching tiles

// Shows a match: two tiles with the same face meet, and leave the board. If the player can undo the match, the tiles then fly to
// the undo button. If not, they vanish where they have met.
CommandEnumerator MatchEffect::AnimateMatch(MatchEffectData data, bool canBeUndone) {
    const auto [a, b] = PrepareFlights(data);
    const Vector3 meetingPoint = (a.besideOtherTile + b.besideOtherTile) * 0.5f;
    const bool hasUndoButton = data.undoButtonPosition.has_value();   // some levels have none
    const bool isInStorm = data.specialType == SpecialType::Storm;    // a booster that makes many matches

    const auto animateTile = [&](const Flight& flight) {
        if (hasUndoButton && canBeUndone) return MeetAndFlyToUndoButton(flight);
        return isInStorm ? MeetAndVanishInStorm(flight, meetingPoint) : MeetAndVanish(flight);
    };
    const auto moveTiles = Commands::Sequence(Commands::Parallel(animateTile(a), animateTile(b)),
                                              Commands::Do([data] { Run(data.onTilesStopped); }));

    // The undo button shows which match the player can undo next. It changes just before the tiles arrive there. Matches that can't
    // be undone change it, too. Levels without this button have no callbacks here.
    const float arrivalTime = GetMatchEffectUndoDuration();
    const double updateTime = arrivalTime - buttonChangeLead;
    const auto updateUndoButton = Commands::Delayed(updateTime, [data] { Run(data.onUndoButtonChange); });

    // The player can make the next match while the tiles of this one are still flying. At that moment, the points appear.
    const auto allowNextMatch = Commands::Do([data] { Run(data.onNextMatchAllowed); });
    const auto showPoints = Commands::Parallel(ShowScoreOfMatch(meetingPoint), CollectFireflies(data.tileA, data.tileB));
    const auto continueGame = Commands::Delayed(GetMatchEffectDuration(), Commands::Sequence(allowNextMatch, showPoints));

    co_yield Commands::Parallel(moveTiles, updateUndoButton, continueGame);   // all of them begin now
    if (isInStorm) co_yield Commands::WaitForSeconds(sparksDuration);         // a storm also has fireworks, which take longer
}

// Lets the tiles of a match return from the undo button, because the player has undone the match.
CommandEnumerator MatchEffect::AnimateUndo(MatchEffectData data) {
    const auto [a, b] = PrepareFlights(data);
    co_yield Commands::Parallel(ReturnFromUndoButton(a), ReturnFromUndoButton(b));
    Run(data.onTilesAreBack);
}

// Shows both tiles above all others, and returns their paths.
std::pair<MatchEffect::Flight, MatchEffect::Flight> MatchEffect::PrepareFlights(const MatchEffectData& data) const {
    PrepareTileForEffect(*data.tileA);
    PrepareTileForEffect(*data.tileB);
    const auto flights = PlanFlights(data);
    const auto& [a, b] = flights;
    const Flight& rightTile = a.besideOtherTile.x > b.besideOtherTile.x ? a : b;
    rightTile.tile->SetSortingOrder(GameView::MatchingSortingOrderOffset + 1);   // drawn over the left tile
    return flights;
}

// Two matching tiles fly to each other. First, each of them moves a little outwards, and up or down until both have the same
// height. Then they meet in the middle, side by side. From there, they may fly on to the undo button. If the player undoes the
// match, they return from the button to the middle, and then to their places. Returns the points on the way of each tile.
std::pair<MatchEffect::Flight, MatchEffect::Flight> MatchEffect::PlanFlights(const MatchEffectData& data) const {
    const Vector3 placeA = data.tileA->GetTransform().GetPosition(), placeB = data.tileB->GetTransform().GetPosition();
    const Vector3 middle = (placeA + placeB) * 0.5f;

    const float boardScale = data.tileA->GetTransform().GetParent()->GetWorldScale().x;
    // On the undo button, tiles are invisible because their size is 0. So when they return, their own size can't be used.
    const float tileWidth = data.isUndoing ? TileView::OrdinarySize.x : data.tileA->GetSize2D().x;
    const float halfWidth = tileWidth * 0.5f * boardScale;

    const auto plan = [&](const Handle<TileView>& tile, Vector3 place, bool isRight) {
        const float direction = isRight ? 1 : -1;   // outwards
        const UndoPlace& undo = isRight ? undoPlaceRight : undoPlaceLeft;
        return Flight{
            .tile = tile,
            .placeOnBoard = tile->GetTransform().GetLocalPosition(),
            .outside = {place.x + direction, middle.y, place.z},
            .besideOtherTile = middle + Vector3(direction * halfWidth, 0, 0),
            .onUndoButton = data.undoButtonPosition ? Vector3(*data.undoButtonPosition + undo.offset) : Vector3(0),
            .rotationOnUndoButton = undo.rotation,
        };
    };
    const bool isARight = placeA.x > middle.x;   // if one tile is above the other, tile B takes the right side
    return {plan(data.tileA, placeA, isARight), plan(data.tileB, placeB, !isARight)};
}

CommandEnumerator MatchEffect::MeetAnimation(Flight flight) {
    co_yield Commands::MoveTo(flight.tile, flight.outside, moveApartDuration, Ease::InOutSin());
    co_yield Commands::WaitForSecondsIfAny(waitDuration);
    co_yield Commands::MoveTo(flight.tile, flight.besideOtherTile, moveTogetherDuration, Ease::InSin());
}

// Animates one of two matching tiles: it flies to the other one, collides with it, and vanishes. Meanwhile, the other tile does the
// same.
CommandEnumerator MatchEffect::MeetAndVanish(Flight flight) {
    co_yield MeetAnimation(flight);
    co_yield Commands::PlayAudio(SoundEffectType::TileMatchHit);   // the other tile plays it, too
    flight.tile->ShowCollision();
    const double shrinkDuration = moveTogetherDuration;
    co_yield Commands::ScaleTo(flight.tile, 0, shrinkDuration, Ease::OutSin());
}

// Animates one of the two matching tiles during a storm, a booster that makes many matches. Runs for both tiles at the same time.
// They vanish in fireworks. The last match has larger fireworks.
CommandEnumerator MatchEffect::MeetAndVanishInStorm(Flight flight, Vector3 middle) {
    co_yield MeetAnimation(flight);
    co_yield Commands::PlayAudio(SoundEffectType::FireWorksSingle, /*pitch=*/1, /*index=*/Engine::Random::Range(0, 2),
                                 /*volume=*/Engine::Random::Range(0.6f, 0.8f));
    flight.tile->ShowCollision();
    if (const auto firework = isLastEffect ? stormParticalBig : stormPartical) {
        firework->GetTransform().SetPosition(middle);
        firework->SetActive(true);
    }
    const double shrinkDuration = moveTogetherDuration;
    co_yield Commands::ScaleTo(flight.tile, 0, shrinkDuration, Ease::OutSin());
}

// Lets one of the two matching tiles fly to the other one, and then to the undo button, where the player can get them back.
CommandEnumerator MatchEffect::MeetAndFlyToUndoButton(Flight flight) {
    co_yield MeetAnimation(flight);
    flight.tile->ShowCollisionWithoutRays();
    co_yield Commands::PlayAudio(SoundEffectType::UndoTilesFlyToBoosterEffect);
    flight.tile->SetSortingLayer("Top");
    co_yield Commands::WaitForSeconds(undoTogetherWaitDuration);
    co_yield Commands::Parallel(
        Commands::MoveTo(flight.tile, flight.onUndoButton, moveToUndoDuration, Ease::InOutSin()),
        Commands::RotateToZ(flight.tile, flight.rotationOnUndoButton, moveToUndoDuration, Ease::InOutSin(),
                            /*isLocalSpace=*/true),
        Commands::ScaleTo(flight.tile, undoScale, moveToUndoDuration, Ease::OutSin()));
    co_yield Commands::WaitForSeconds(waitDurationUndoTiles);
    co_yield Commands::PlayAudio(SoundEffectType::UndoTilesLandOnBoosterEffect);
    flight.tile->GetTransform().SetLocalScale({0, 0, 0});   // the button shows its own pictures of the two tiles
}

// Moves a tile from the undo button back to its place on the board.
CommandEnumerator MatchEffect::ReturnFromUndoButton(Flight flight) {
    Engine::Transform& transform = flight.tile->GetTransform();
    transform.SetLocalEuler({0, 0, flight.rotationOnUndoButton});
    transform.SetPosition(flight.onUndoButton);
    transform.SetLocalScale(Vector3(undoScale));
    co_yield Commands::Parallel(
        Commands::MoveTo(flight.tile, flight.besideOtherTile, moveToUndoDuration, Ease::OutSin()),
        Commands::ScaleTo(flight.tile, 1, moveToUndoDuration, Ease::OutSin()),
        Commands::RotateToZ(flight.tile, 0, moveToUndoDuration, Ease::OutSin(), /*isLocalSpace=*/true));
    co_yield Commands::WaitForSeconds(undoTogetherWaitDuration);
    co_yield Commands::PlayAudio(SoundEffectType::UndoTilesSplitToOldPositionEffect);
    // The board may have changed its size meanwhile, because of an ad or another screen.
    co_yield Commands::MoveTo(flight.tile, flight.placeOnBoard, moveApartDuration, Ease::InOutSin(), /*isLocalSpace=*/true);
}

// --- Effects for single tiles

// Called when a dart hits a tile. That tile shrinks until it is invisible. The game also removes a matching tile, which breaks into
// pieces. `matchingTile` is null if that tile stays on the board for now, because it is still blocked.
CommandEnumerator MatchEffect::AnimateDartHit(MatchEffectData data) {
    const auto hitTile = data.tileA, matchingTile = data.tileB;
    PrepareTileForEffect(*hitTile);
    if (matchingTile) PrepareTileForEffect(*matchingTile);
    co_yield Commands::Parallel(Commands::ScaleTo(hitTile, 0, moveTogetherDuration, Ease::OutSin()),
                                CollectFireflies(hitTile, matchingTile),
                                ShowScoreAbove(hitTile->GetTransform().GetPosition()));
    co_yield Commands::WaitForSeconds(0.3);
    if (matchingTile) matchingTile->BreakAfterDart();
    Run(data.onNextMatchAllowed);
}

// Players get extra points for each tile that is left after a win. The tile shrinks, and its points rise from it.
CommandEnumerator MatchEffect::AnimateBonusScore(MatchEffectData data) {
    const auto tile = data.tileA;
    PrepareTileForEffect(*tile);
    co_yield Commands::Parallel(Commands::ScaleTo(tile, 0, moveTogetherDuration, Ease::OutSin()),
                                CollectFireflies(tile),   // there may be a firefly on the tile, which the player gets, too
                                ShowScoreAbove(tile->GetTransform().GetPosition()));
    tile->SetMarkedAsDestroyed(true);   // the board ignores the tile from now on, and destroys it later
    tile->GetObject().SetActive(false);
}

CommandEnumerator MatchEffect::AnimateScoreAndWatermark(ScoreAndWatermarkEffectData data) {
    const auto hasScore = [score = data.score] { return score > 0; };
    co_yield Commands::Parallel(CollectFireflies(data.tile),
                                Commands::Condition(hasScore, ShowScoreAbove(data.position)));
}

// --- Scores and watermarks

// `middle` is where the two tiles of the match have met.
CommandEnumerator MatchEffect::ShowScoreOfMatch(Vector3 middle) {
    Engine::Transform& place = score->GetTransform();
    place.SetPosition(middle + Vector3(0, 0.8f, 0));
    place.SetLocalScale({0, 0, 0});
    score->SetActive(true);
    co_yield Commands::ScaleTo(score, 1, 0.4, Ease::OutElastic());
    co_yield Commands::WaitForSeconds(0.1);
    co_yield RaiseScore(0.6f, Ease::InQuad());
}

// Shows the points for a tile that has left the board without a match, for example because a dart has hit it. `position` is where
// the tile was.
CommandEnumerator MatchEffect::ShowScoreAbove(Vector3 position) {
    Engine::Transform& place = score->GetTransform();
    place.SetPosition(position + Vector3(0, 1, 0));
    place.SetLocalScale({0, 0, 0});
    score->SetActive(true);
    co_yield Commands::ScaleTo(score, 1, moveTogetherDuration, Ease::OutSin());
    co_yield RaiseScore(1, Ease::InSin());
}

// The score rises and disappears.
CommandEnumerator MatchEffect::RaiseScore(float height, CommandLibrary::CommandEase ease) {
    const double riseDuration = 2 * moveApartDuration;
    co_yield Commands::Parallel(Commands::AlphaTo(score->GetComponentInChildren<Engine::Text>(), 0, riseDuration, Ease::OutExpo()),
                                Commands::MoveBy(score, {0, height, 0}, riseDuration, ease));
}

// There can be fireflies on the tiles, which players collect for a small task. Both tiles may be null.
CommandEnumerator MatchEffect::CollectFireflies(Handle<TileView> tileA, Handle<TileView> tileB) {
    co_yield Commands::Parallel(CollectFirefly(tileA, fireflies[0]), CollectFirefly(tileB, fireflies[1]));
}

// If there is a firefly ("watermark") on the tile, it rises from the tile and fades out. `flying` is the picture that rises. It is
// destroyed with this MatchEffect at the end.
CommandEnumerator MatchEffect::CollectFirefly(Handle<TileView> tile, Handle<WatermarkTileView> flying) {
    if (!tile || !tile->HasWatermark()) co_return;
    Engine::Transform& place = flying->GetTransform();
    place.SetPosition(tile->GetComponents().watermark->GetTransform().GetPosition());
    place.SetLocalScale({0, 0, 0});
    tile->SetWatermark(false);
    flying->GetObject().SetActive(true);
    co_yield Commands::ScaleTo(flying, 1.6f, 0.2, Ease::OutSin());
    co_yield Commands::ScaleTo(flying, 1.4f, 0.2, Ease::OutSin());
    const double riseDuration = 2 * moveApartDuration;
    const auto fade = Commands::Parallel(Commands::AlphaTo(flying->GetText(), 0, riseDuration, Ease::OutExpo()),
                                         Commands::AlphaTo(flying->GetIcon(), 0, riseDuration, Ease::OutExpo()));
    co_yield Commands::Parallel(Commands::Delayed(0.3, fade),
                                Commands::MoveBy(flying, {0, 0.4f, 0}, riseDuration, Ease::InSin()));
}

}  // namespace Corvex::Zuzivaz
