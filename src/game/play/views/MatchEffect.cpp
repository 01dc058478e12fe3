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
constexpr float undoTilesAndUITogetherDuration = 0.1f;
constexpr float undoScale = 0.68f;
constexpr float growthPerCombo = 0.03f;   // growth of the displayed score per step of the multiplier
constexpr double popDuration = 0.2, driftDuration = 0.4;
constexpr double sparksDuration = 1.5;   // how long the sparks of a storm's fireworks outlast the score
constexpr float bonusScoreSize = 0.7f;   // size of a score when many scores are visible at the same time
constexpr float maxScoreWidth = 0.2f;   // largest width of a score, as a fraction of the screen's width

// How a tile lies on the undo button. The two tiles of a match overlap there.
struct UndoPlace {
    Vector3 offset;
    float turn;
};
constexpr UndoPlace undoPlaceLeft = {{0.19f, 0.01f, 0}, -9.5f}, undoPlaceRight = {{-0.19f, 0.014f, 0}, 14.5f};

void Run(const MatchEffectData::Actions& actions) {
    for (const auto& action : actions) action();
}

void PrepareTileForEffect(TileView& tile) {
    tile.SetBlocked(false, false);
    tile.SetSortingOrder(GameView::MatchingSortingOrderOffset);
    tile.SetShadowType(ShadowType::None);
    tile.ShowDeselect();
}

}  // namespace

REGISTER_COMPONENT(MatchEffect)

void MatchEffect::Describe(Engine::Fields& fields) {
    AUTHORED(fields, moveTogetherDuration, moveApartDuration, waitDuration, moveTogetherDurationMin,
             moveApartDurationMin, waitDurationMin, effectDurationOffsetMin, effectDurationMin, score, comboColors, watermarks,
             stormPartical, stormParticalBig);
}

float MatchEffect::GetDuration(float factor) const {
    const float together = glm::mix(moveTogetherDurationMin, moveTogetherDuration, factor);
    const float apart = glm::mix(moveApartDurationMin, moveApartDuration, factor);
    const float wait = glm::mix(waitDurationMin, waitDuration, factor);
    return std::max(glm::mix(effectDurationOffsetMin, together + apart + 2 * wait, factor), effectDurationMin);
}

float MatchEffect::GetMatchEffectUndoDuration() const {
    return moveTogetherDuration + moveApartDuration + 2 * waitDuration +
           static_cast<float>(undoTogetherWaitDuration + moveToUndoDuration);
}

void MatchEffect::UpdateTileWatermarkSkin() {
    WatermarkTileView::LoadSkin([marks = watermarks](const Engine::SpriteRef& skin) {
        for (const auto& mark : marks) mark->SetIcon(skin);
    });
}

void MatchEffect::ShowMatchEffectSelf(const MatchEffectData& data, bool producesUndoTiles) {
    Assert::IsNotNull(data.tileB, "matchEffectData.TileB != null");
    Show(ShowMatchEffect(data, producesUndoTiles), data.score, data.combo);
}

void MatchEffect::ShowDartEffectSelf(const MatchEffectData& data) { Show(ShowDartEffect(data), data.score, data.combo); }

void MatchEffect::ShowBonusScoreAndWatermarkEffectSelf(const MatchEffectData& data) {
    Engine::Text& text = *score->GetComponentInChildren<Engine::Text>(true);
    text.SetFontSize(text.GetFontSize() * bonusScoreSize);
    Show(ShowBonusScoreAndWatermarkEffect(data), data.score);
}

void MatchEffect::ShowScoreAndWatermarkEffectSelf(const ScoreAndWatermarkEffectData& data) {
    Show(ShowScoreAndWatermarkEffect(data), data.score);
}

void MatchEffect::Show(CommandEnumerator effect, int points, int combo) {
    Assert::IsTrue(points >= 0, "score >= 0");
    score->SetActive(false);
    Engine::Text& text = *score->GetComponentInChildren<Engine::Text>(true);
    text.SetText(std::to_string(points));
    if (!comboColors.empty()) {
        const int step = std::clamp(combo, 1, static_cast<int>(comboColors.size())) - 1;
        text.SetColor(comboColors[step]);
        text.SetFontSize(text.GetFontSize() * (1 + growthPerCombo * static_cast<float>(step)));
    }
    if (const auto camera = Engine::Camera::GetMain()) {   // keeps the score from hiding tiles when the camera is close
        const float width = text.GetPreferredSize().x * text.GetTransform().GetLocalScale().x;
        text.SetFontSize(text.GetFontSize() * std::min(1.0f, maxScoreWidth * camera->GetWorldRect().size.x / width));
    }
    GameView::cleared.Add(this, &MatchEffect::Vanish);
    Commands::RunOn(Commands::Sequence(std::move(effect), Commands::Do([this] { Vanish(); })), *this);
}

void MatchEffect::Vanish() { GetObject().Destroy(); }

// --- Effects for two matching tiles

CommandEnumerator MatchEffect::ShowMatchEffect(MatchEffectData data, bool producesUndoTiles) {
    PrepareTileForEffect(*data.tileA);
    PrepareTileForEffect(*data.tileB);
    const auto [a, b] = PlanFlights(data);
    if (data.isUndoing) {
        co_yield Commands::Parallel(UndoingAnimation(a), UndoingAnimation(b));
        Run(data.finishedUndoAnimCallbacks);
        co_return;
    }

    const Vector3 middle = (a.together + b.together) * 0.5f;
    const auto leave = [&](const Flight& flight) {
        if (data.targetUndo && producesUndoTiles) return StoreInUndoMatchAnimation(flight);
        if (data.specialType == SpecialType::Storm) return StormMatchAnimation(flight, middle);
        return NormalMatchAnimation(flight);
    };
    const auto finish = Commands::Do([data] { Run(data.finishedCallbacks); });
    const auto land = Commands::Do([data] { Run(data.landedCallbacks); });
    const auto rise = Commands::Parallel(MatchScoreSequence(middle), WatermarkCommandSequence(data.tileA, 0),
                                         WatermarkCommandSequence(data.tileB, 1));
    co_yield Commands::Parallel(Commands::Sequence(Commands::Parallel(leave(a), leave(b)), land),
                                Commands::Delayed(GetMatchEffectUndoDuration() - undoTilesAndUITogetherDuration,
                                                  [data] { Run(data.finishedUndoAnimCallbacks); }),
                                Commands::Delayed(GetMatchEffectDuration(), Commands::Sequence(finish, rise)));
    if (data.specialType == SpecialType::Storm) co_yield Commands::WaitForSeconds(sparksDuration);
}

// Both tiles first move a little outwards. Then they meet in the middle, side by side. If both tiles are in the same
// column, tile B ends up on the right.
std::pair<MatchEffect::Flight, MatchEffect::Flight> MatchEffect::PlanFlights(const MatchEffectData& data) const {
    const Vector3 placeA = data.tileA->GetTransform().GetPosition(), placeB = data.tileB->GetTransform().GetPosition();
    const Vector3 middle = (placeA + placeB) * 0.5f;
    const float boardScale = data.tileA->GetTransform().GetParent()->GetWorldScale().x;
    const float halfWidth = (data.isUndoing ? TileView::Size.x : data.tileA->GetSize2D().x) * 0.5f * boardScale;
    const bool isARight = placeA.x > middle.x;
    (isARight ? data.tileA : data.tileB)->SetSortingOrder(GameView::MatchingSortingOrderOffset + 1);

    const auto plan = [&](const Handle<TileView>& tile, Vector3 place, bool isRight) {
        const float side = isRight ? 1 : -1;
        const UndoPlace& undo = isRight ? undoPlaceRight : undoPlaceLeft;
        return Flight{
            .tile = tile,
            .start = place,
            .aside = {place.x + side, middle.y, place.z},
            .together = middle + Vector3(side * halfWidth, 0, 0),
            .undo = data.targetUndo ? Vector3(*data.targetUndo + undo.offset) : Vector3(0),
            .undoTurn = undo.turn,
        };
    };
    return {plan(data.tileA, placeA, isARight), plan(data.tileB, placeB, !isARight)};
}

CommandEnumerator MatchEffect::MeetAnimation(Flight flight) {
    co_yield Commands::MoveTo(flight.tile, flight.aside, moveApartDuration, Ease::InOutSin());
    co_yield Commands::WaitForSecondsSafe(waitDuration);
    co_yield Commands::MoveTo(flight.tile, flight.together, moveTogetherDuration, Ease::InSin());
}

CommandEnumerator MatchEffect::NormalMatchAnimation(Flight flight) {
    co_yield MeetAnimation(flight);
    co_yield Commands::PlayAudio(SoundEffectType::TileMatchHit);
    flight.tile->ShowBombEffect();
    co_yield Commands::ScaleTo(flight.tile, 0, moveTogetherDuration, Ease::OutSin());
}

CommandEnumerator MatchEffect::StormMatchAnimation(Flight flight, Vector3 middle) {
    co_yield MeetAnimation(flight);
    co_yield Commands::PlayAudio(SoundEffectType::FireWorksSingle, 1, Engine::Random::Range(0, 2),
                                 Engine::Random::Range(0.6f, 0.8f));
    flight.tile->ShowBombEffect();
    if (const auto firework = isLastEffect ? stormParticalBig : stormPartical) {
        firework->GetTransform().SetPosition(middle);
        firework->SetActive(true);
    }
    co_yield Commands::ScaleTo(flight.tile, 0, moveTogetherDuration, Ease::OutSin());
}

CommandEnumerator MatchEffect::StoreInUndoMatchAnimation(Flight flight) {
    co_yield MeetAnimation(flight);
    flight.tile->ShowBombEffectUndo();
    co_yield Commands::PlayAudio(SoundEffectType::UndoTilesFlyToBoosterEffect);
    flight.tile->SetSortingLayer("Top");
    co_yield Commands::WaitForSeconds(undoTogetherWaitDuration);
    co_yield Commands::Parallel(
        Commands::MoveTo(flight.tile, flight.undo, moveToUndoDuration, Ease::InOutSin()),
        Commands::RotateToZ(flight.tile, flight.undoTurn, moveToUndoDuration, Ease::InOutSin(), true),
        Commands::ScaleTo(flight.tile, undoScale, moveToUndoDuration, Ease::OutSin()));
    co_yield Commands::WaitForSeconds(waitDurationUndoTiles);
    co_yield Commands::PlayAudio(SoundEffectType::UndoTilesLandOnBoosterEffect);
    flight.tile->GetTransform().SetLocalScale({0, 0, 0});
}

CommandEnumerator MatchEffect::UndoingAnimation(Flight flight) {
    Engine::Transform& transform = flight.tile->GetTransform();
    transform.SetLocalEuler({0, 0, flight.undoTurn});
    transform.SetPosition(flight.undo);
    transform.SetLocalScale(Vector3(undoScale));
    co_yield Commands::Parallel(Commands::MoveTo(flight.tile, flight.together, moveToUndoDuration, Ease::OutSin()),
                                Commands::ScaleTo(flight.tile, 1, moveToUndoDuration, Ease::OutSin()),
                                Commands::RotateToZ(flight.tile, 0, moveToUndoDuration, Ease::OutSin(), true));
    co_yield Commands::WaitForSeconds(undoTogetherWaitDuration);
    co_yield Commands::PlayAudio(SoundEffectType::UndoTilesSplitToOldPositionEffect);
    co_yield Commands::MoveTo(flight.tile, flight.start, moveApartDuration, Ease::InOutSin());
}

// --- Effects for single tiles

CommandEnumerator MatchEffect::ShowDartEffect(MatchEffectData data) {
    PrepareTileForEffect(*data.tileA);
    if (data.tileB) PrepareTileForEffect(*data.tileB);
    co_yield Commands::Parallel(Commands::ScaleTo(data.tileA, 0, moveTogetherDuration, Ease::OutSin()),
                                WatermarkCommandSequence(data.tileA, 0), WatermarkCommandSequence(data.tileB, 1),
                                ScoreCommandSequence(data.tileA->GetTransform().GetPosition()));
    co_yield Commands::WaitForSeconds(0.3);
    if (data.tileB) data.tileB->BreakAfterDart();
    Run(data.finishedCallbacks);
}

CommandEnumerator MatchEffect::ShowBonusScoreAndWatermarkEffect(MatchEffectData data) {
    PrepareTileForEffect(*data.tileA);
    co_yield Commands::Parallel(Commands::ScaleTo(data.tileA, 0, moveTogetherDuration, Ease::OutSin()),
                                WatermarkCommandSequence(data.tileA, 0),
                                ScoreCommandSequence(data.tileA->GetTransform().GetPosition()));
    data.tileA->SetMarkedAsDestroyed(true);   // GameView removes the tile later
    data.tileA->GetObject().SetActive(false);
}

CommandEnumerator MatchEffect::ShowScoreAndWatermarkEffect(ScoreAndWatermarkEffectData data) {
    const auto hasScore = [score = data.score] { return score > 0; };
    co_yield Commands::Parallel(WatermarkCommandSequence(data.tile, 0),
                                Commands::Condition(hasScore, ScoreCommandSequence(data.position)));
}

// --- Scores and watermarks

CommandEnumerator MatchEffect::MatchScoreSequence(Vector3 middle) {
    Engine::Transform& place = score->GetTransform();
    place.SetPosition(middle + Vector3(0, 0.8f, 0));
    place.SetLocalScale({0, 0, 0});
    score->SetActive(true);
    co_yield Commands::ScaleTo(score, 1, popDuration, Ease::OutBack());
    co_yield DriftToScoreBar();
}

CommandEnumerator MatchEffect::ScoreCommandSequence(Vector3 position) {
    Engine::Transform& place = score->GetTransform();
    place.SetPosition(position + Vector3(0, 1, 0));
    place.SetLocalScale({0, 0, 0});
    score->SetActive(true);
    co_yield Commands::ScaleTo(score, 1, moveTogetherDuration, Ease::OutSin());
    co_yield DriftToScoreBar();
}

// The score disappears quickly, because it may cover the tiles of the next match.
CommandEnumerator MatchEffect::DriftToScoreBar() {
    const Vector3 end = glm::mix(score->GetTransform().GetPosition(), scoreBar, 0.55f);
    co_yield Commands::Parallel(Commands::AlphaTo(score->GetComponentInChildren<Engine::Text>(), 0, driftDuration, Ease::InSin()),
                                Commands::ScaleTo(score, 0.7f, driftDuration, Ease::InQuad()),
                                Commands::MoveTo(score, end, driftDuration, Ease::InQuad()));
}

CommandEnumerator MatchEffect::WatermarkCommandSequence(Handle<TileView> tile, int index) {
    if (!tile || !tile->HasWatermark()) co_return;
    const auto mark = watermarks[index];
    Engine::Transform& place = mark->GetTransform();
    place.SetPosition(tile->GetComponents().watermark->GetTransform().GetPosition());
    place.SetLocalScale({0, 0, 0});
    tile->SetWatermark(false);
    mark->GetObject().SetActive(true);
    co_yield Commands::ScaleTo(mark, 1.6f, 0.2, Ease::OutSin());
    co_yield Commands::ScaleTo(mark, 1.4f, 0.2, Ease::OutSin());
    const auto fade = Commands::Parallel(Commands::AlphaTo(mark->GetText(), 0, 2 * moveApartDuration, Ease::OutExpo()),
                                         Commands::AlphaTo(mark->GetIcon(), 0, 2 * moveApartDuration, Ease::OutExpo()));
    co_yield Commands::Parallel(Commands::Delayed(0.3, fade),
                                Commands::MoveBy(mark, {0, 0.4f, 0}, 2 * moveApartDuration, Ease::InSin()));
}

}  // namespace Corvex::Zuzivaz
