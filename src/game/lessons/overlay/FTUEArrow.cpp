#include "game/lessons/overlay/FTUEArrow.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Commands.h"
#include "game/lessons/overlay/FTUEOverlay.h"

namespace Corvex {

using CommandLibrary::Commands;
using CommandLibrary::Ease;
using Engine::Vector2;

REGISTER_COMPONENT(FTUEArrow)

namespace {

constexpr float length = 150;
constexpr float overlap = 14;   // between the arrow's tip and the target
constexpr float nod = 14;
constexpr double fadeDuration = 0.2;

}  // namespace

void FTUEArrow::Describe(Engine::Fields& fields) { AUTHORED(fields, picture); }

void FTUEArrow::Show(Engine::Handle<Engine::SceneObject> newTarget, FTUEAnchorPosition from) {
    StopAllRoutines();
    target = newTarget;
    isLeaving = false;
    if (!target) return GetObject().SetActive(false);
    side = GetDirection(from);
    if (side == Vector2(0)) side = {0, 1};
    GetObject().SetActive(true);
    Follow();
    Commands::RunOnUnscaled(Nod(), *this);
}

void FTUEArrow::Hide() {
    if (!GetObject().IsActive() || std::exchange(isLeaving, true)) return;
    StopAllRoutines();
    Commands::RunOnUnscaled(Commands::Sequence(Commands::AlphaTo(GetComponent<Engine::CanvasGroup>(), 0, fadeDuration),
                                               Commands::Do([this] { GetObject().SetActive(false); })),
                            *this);
}

void FTUEArrow::Follow() {
    if (isLeaving) return;   // the arrow fades out in place, even if the target moves
    if (!target) return GetObject().SetActive(false);
    const FTUEOverlay& overlay = FTUEOverlay::GetInstance();
    const Engine::Rect place = overlay.GetPlace(*target), screen = overlay.GetScreen();
    const auto getTip = [&] {
        return place.GetCenter() + side * glm::max(place.size * 0.5f - overlap, 0.0f) / std::max(1.0f, glm::length(side));
    };
    const Vector2 end = getTip() + glm::normalize(side) * length;
    for (int axis = 0; axis < 2; ++axis) {
        if (side[axis] < 0 ? end[axis] < screen.min[axis] : end[axis] > screen.GetMax()[axis]) side[axis] = -side[axis];
    }
    GetTransform().SetAnchoredPosition(getTip());
    GetTransform().SetLocalEuler({0, 0, glm::degrees(std::atan2(-side.y, -side.x))});
}

CommandLibrary::CommandEnumerator FTUEArrow::Nod() {
    const auto group = GetComponent<Engine::CanvasGroup>();
    group->alpha = 0;
    picture->GetTransform().SetLocalPosition({0, 0, 0});
    picture->GetTransform().SetLocalScale({1.2f, 1.2f, 1});
    co_yield Commands::Parallel(Commands::AlphaTo(group, 1, 0.3, Ease::InQuad()),
                                Commands::ScaleTo(picture, 0.9f, 0.3, Ease::InQuad()),
                                Commands::MoveTo(picture, {-nod, 0, 0}, 0.3, Ease::InOutSin(), true));
    while (true) {
        co_yield Commands::Parallel(Commands::ScaleTo(picture, 1, 0.6, Ease::OutQuad()),
                                    Commands::MoveTo(picture, {0, 0, 0}, 0.6, Ease::InOutSin(), true));
        co_yield Commands::Parallel(Commands::ScaleTo(picture, 0.9f, 0.3, Ease::InQuad()),
                                    Commands::MoveTo(picture, {-nod, 0, 0}, 0.3, Ease::InOutSin(), true));
    }
}

}  // namespace Corvex
