#include "game/foundation/commands/Commands.h"
#include "game/foundation/commands/references/TransformExtensions.h"

namespace CommandLibrary {
namespace {

Ref<Vector3> PositionOf(const TransformTarget& target, bool isLocalSpace) {
    return TransformExtensions::ToPositionRef(target.transform, isLocalSpace);
}
Ref<Quaternion> RotationOf(const TransformTarget& target, bool isLocalSpace) {
    return TransformExtensions::ToRotationRef(target.transform, isLocalSpace);
}
Ref<Vector3> ScaleOf(const TransformTarget& target) { return TransformExtensions::ToScaleRef(target.transform); }

// Changes x and y with different eases, so that the way is a curve.
template <class V>
CommandDelegate MoveAxes(Ref<V> position, V end, double duration, CommandEase easeX, CommandEase easeY) {
    return Commands::Parallel(Commands::ChangeTo(PartOf(position, &V::x), end.x, duration, std::move(easeX)),
                              Commands::ChangeTo(PartOf(position, &V::y), end.y, duration, std::move(easeY)));
}

}  // namespace

CommandDelegate Commands::MoveTo(TransformTarget target, Vector3 endPosition, double duration, CommandEase ease,
                                 bool isLocalSpace) {
    return ChangeTo(PositionOf(target, isLocalSpace), endPosition, duration, std::move(ease));
}
CommandDelegate Commands::MoveTo(TransformTarget target, Ref<Vector3> endPosition, double duration, CommandEase ease,
                                 bool isLocalSpace) {
    return ChangeTo(PositionOf(target, isLocalSpace), endPosition, duration, std::move(ease));
}
CommandDelegate Commands::MoveBy(TransformTarget target, Vector3 offset, double duration, CommandEase ease,
                                 bool isLocalSpace) {
    return ChangeBy(PositionOf(target, isLocalSpace), offset, duration, std::move(ease));
}
CommandDelegate Commands::MoveFrom(TransformTarget target, Vector3 startPosition, double duration, CommandEase ease,
                                   bool isLocalSpace) {
    return ChangeFrom(PositionOf(target, isLocalSpace), startPosition, duration, std::move(ease));
}

CommandDelegate Commands::RotateTo(TransformTarget target, Quaternion endRotation, double duration, CommandEase ease,
                                   bool isLocalSpace) {
    return RotateTo(RotationOf(target, isLocalSpace), endRotation, duration, std::move(ease));
}
CommandDelegate Commands::RotateToZ(TransformTarget target, float zDegree, double duration, CommandEase ease,
                                    bool isLocalSpace) {
    return RotateTo(target, Engine::FromEuler({0, 0, zDegree}), duration, std::move(ease), isLocalSpace);
}
CommandDelegate Commands::RotateBy(TransformTarget target, Quaternion offset, double duration, CommandEase ease,
                                   bool isLocalSpace) {
    return RotateBy(RotationOf(target, isLocalSpace), offset, duration, std::move(ease));
}
CommandDelegate Commands::RotateFrom(TransformTarget target, Quaternion startRotation, double duration,
                                     CommandEase ease, bool isLocalSpace) {
    return RotateFrom(RotationOf(target, isLocalSpace), startRotation, duration, std::move(ease));
}

CommandDelegate Commands::ScaleTo(TransformTarget target, Scale endScale, double duration, CommandEase ease) {
    return ChangeTo(ScaleOf(target), endScale.factors, duration, std::move(ease));
}
CommandDelegate Commands::ScaleBy(TransformTarget target, Scale factor, double duration, CommandEase ease) {
    return ScaleBy(ScaleOf(target), factor.factors, duration, std::move(ease));
}
CommandDelegate Commands::ScaleFrom(TransformTarget target, Scale startScale, double duration, CommandEase ease) {
    return ChangeFrom(ScaleOf(target), startScale.factors, duration, std::move(ease));
}

CommandDelegate Commands::MoveToSeparateEase(TransformTarget target, Vector3 endPosition, double duration,
                                             CommandEase easeX, CommandEase easeY) {
    return MoveAxes(PositionOf(target, false), endPosition, duration, std::move(easeX), std::move(easeY));
}
// Moves an element of the user interface along a curve, because x and y have different eases.
CommandDelegate Commands::MoveToSeparateEase(TransformTarget target, Vector2 endPosition, double duration,
                                             CommandEase easeX, CommandEase easeY) {
    const Ref position(target.transform, &Engine::Transform::GetAnchoredPosition,
                       &Engine::Transform::SetAnchoredPosition);
    return MoveAxes(position, endPosition, duration, std::move(easeX), std::move(easeY));
}
CommandDelegate Commands::MoveToSeparateEaseLocal(TransformTarget target, Vector3 endPosition, double duration,
                                                  CommandEase easeX, CommandEase easeY) {
    return MoveAxes(PositionOf(target, true), endPosition, duration, std::move(easeX), std::move(easeY));
}

}  // namespace CommandLibrary
