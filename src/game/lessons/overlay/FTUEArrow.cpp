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
constexpr float nod = 10;
constexpr double fadeDuration = 0.2;

}  // namespace

void FTUEArrow::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, picture); }

// Lets the arrow appear beside its new target, on the side `from`.
void FTUEArrow::Show(Engine::Handle<Engine::SceneObject> newTarget, FTUEAnchorPosition from) {
    StopAllRoutines();
    target = newTarget;
    isLeaving = false;
    if (!target) return GetObject().SetActive(false);
    side = GetDirection(from);
    if (side == Vector2(0)) side = {0, 1};   // an arrow can't point from the center, so it points from above
    GetObject().SetActive(true);
    Follow();
    Commands::RunOnUnscaled(Nod(), *this);
}

// Lets the arrow fade out. Show() can interrupt this.
void FTUEArrow::Hide() {
    if (!GetObject().IsActive() || isLeaving) return;
    isLeaving = true;
    StopAllRoutines();
    Commands::RunOnUnscaled(Commands::Sequence(Commands::AlphaTo(GetComponent<Engine::CanvasGroup>(), 0, fadeDuration),
                                               Commands::Do([this] { GetObject().SetActive(false); })),
                            *this);
}

// Called in each frame. Keeps the arrow at the object at which it points (`target`), because this object may move. `side` is the
// direction from the object to the arrow: x and y are -1, 0 or 1.
void FTUEArrow::Follow() {
    if (isLeaving) return;   // the arrow fades out in place, even if the target moves
    if (!target) return GetObject().SetActive(false);
    const FTUEOverlay& overlay = FTUEOverlay::GetInstance();
    const Engine::Rect targetPlace = overlay.GetPlace(*target), screen = overlay.GetScreen();
    // The arrow's tip always lies on an ellipse inside the target.
    const Vector2 radius = glm::max(targetPlace.size * 0.5f - overlap, 0.0f);
    const auto getTip = [&](Vector2 direction) { return targetPlace.GetCenter() + radius * glm::normalize(direction); };

    // If the arrow's other end would be outside the screen, the arrow changes to the opposite side.
    const Vector2 otherEnd = getTip(side) + glm::normalize(side) * length;
    const bool leavesScreenAtSide = side.x < 0 ? otherEnd.x < screen.min.x : otherEnd.x > screen.GetMax().x;
    const bool leavesScreenAtTopOrBottom = side.y < 0 ? otherEnd.y < screen.min.y : otherEnd.y > screen.GetMax().y;
    if (leavesScreenAtSide) side.x = -side.x;
    if (leavesScreenAtTopOrBottom) side.y = -side.y;

    GetTransform().SetAnchoredPosition(getTip(side));
    GetTransform().SetLocalEuler({0, 0, glm::degrees(std::atan2(-side.y, -side.x))});   // the picture points to the right
}

// Moves the arrow to and fro, until it is hidden.
CommandLibrary::CommandEnumerator FTUEArrow::Nod() {
    const auto group = GetComponent<Engine::CanvasGroup>();
    group->alpha = 0;
    picture->GetTransform().SetLocalPosition({0, 0, 0});
    picture->GetTransform().SetLocalScale({1.2f, 1.2f, 1});
    co_yield Commands::Parallel(Commands::AlphaTo(group, 1, 0.3, Ease::InQuad()),
                                Commands::ScaleTo(picture, 0.9f, 0.3, Ease::InQuad()),
                                Commands::MoveTo(picture, {-nod, 0, 0}, 0.3, Ease::InOutSin(), /*isLocalSpace=*/true));
    while (true) {
        co_yield Commands::Parallel(Commands::ScaleTo(picture, 1, 0.6, Ease::OutQuad()),
                                    Commands::MoveTo(picture, {0, 0, 0}, 0.6, Ease::InOutSin(), /*isLocalSpace=*/true));
        co_yield Commands::Parallel(Commands::ScaleTo(picture, 0.9f, 0.3, Ease::InQuad()),
                                    Commands::MoveTo(picture, {-nod, 0, 0}, 0.3, Ease::InOutSin(), /*isLocalSpace=*/true));
    }
}

}  // namespace Corvex
