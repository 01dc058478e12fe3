#pragma once

#include <optional>
#include <ranges>
#include <string>

#include "engine/scene/SceneObject.h"
#include "game/foundation/commands/CommandQueue.h"
#include "game/foundation/commands/Ease.h"
#include "game/foundation/commands/Interpolation.h"
#include "game/foundation/commands/Ref.h"
#include "game/foundation/commands/Tween.h"
#include "game/foundation/commands/TweenTargets.h"

namespace Engine {
class Camera;
class Graphic;
}
namespace Corvex {
enum class SoundEffectType : int;
}

namespace CommandLibrary {

enum class RotationType { Left, Right, Shortest };

struct ByteColor {
    std::uint8_t r = 0, g = 0, b = 0, a = 0;

    bool operator==(const ByteColor&) const = default;
};

// A scale factor for all axes, or one factor for each axis.
struct Scale {
    Vector3 factors;

    Scale(float factor) : factors(factor) {}
    Scale(Vector2 factors) : factors(factors, 1) {}
    Scale(Vector3 factors) : factors(factors) {}
    Scale(float x, float y, float z) : factors(x, y, z) {}
};

// Creates commands. Times are in seconds. Tweens are linear unless they have an ease:
//
//     queue.Enqueue(Commands::ScaleTo(star, 1.2f, 0.3, Ease::OutBack()),
//                   Commands::Parallel(Commands::AlphaTo(glow, 1, 0.5), Commands::MoveBy(star, {0, 2, 0}, 0.5)),
//                   Commands::Do([=] { counter->Add(1); }));
//
// Invalid arguments throw when the command is created, not when it runs. A tween begins with the value that the object has when
// the tween starts. Commands can run again after they have finished.
class Commands {
    template <class T>
    using Value = std::type_identity_t<T>;   // prevents deduction of T from this argument

public:
    static CommandDelegate Do(CommandDo command);
    static CommandDelegate None();
    static CommandDelegate ConsumeTime();   // leaves practically no time for the next commands in this update

    static CommandDelegate WaitForSeconds(double duration);
    static CommandDelegate WaitForSecondsIfAny(double duration);   // does nothing if `duration` is 0 or less
    static CommandDelegate WaitForFrames(int frameCount);
    static CommandDelegate WaitWhile(CommandCondition condition, std::optional<int> timeOutFrames = {});

    // Calls `begin`, and waits until `begin` calls its callback. Gives up after `timeOutFrames`:
    //
    //     co_yield Commands::WaitForCall([=](Commands::Done done) { view->Play(done); }, 600);
    using Done = std::function<void()>;
    static CommandDelegate WaitForCall(std::function<void(Done done)> begin, std::optional<int> timeOutFrames = {});

    static CommandDelegate Delayed(double duration, CommandDelegate command);
    static CommandDelegate Delayed(double duration, CommandDo command);

    // Sequence() runs commands one after another. Parallel() runs them at the same time, and ends when all of them have finished.
    static CommandDelegate Sequence(CommandList commands);
    static CommandDelegate Sequence(Command auto... commands) { return Sequence(ListCommands(std::move(commands)...)); }
    static CommandDelegate Parallel(CommandList commands);
    static CommandDelegate Parallel(Command auto... commands) { return Parallel(ListCommands(std::move(commands)...)); }

    // Creates all commands immediately, by calling `factory(element)` or `factory(element, index)` for each element.
    template <std::ranges::input_range Collection, class Factory>
    static CommandDelegate ForEachSequence(Collection&& collection, Factory factory) {
        return Sequence(ListForEach(collection, factory));
    }
    template <std::ranges::input_range Collection, class Factory>
    static CommandDelegate ForEachParallel(Collection&& collection, Factory factory) {
        return Parallel(ListForEach(collection, factory));
    }
    // Each command starts `delay` seconds after the previous one.
    template <std::ranges::input_range Collection, class Factory>
    static CommandDelegate ForEachParallelWithDelay(Collection&& collection, Factory factory, double delay) {
        CheckDurationGreaterThanOrEqualToZero(delay);
        return ParallelWithDelay(ListForEach(collection, factory), delay);
    }

    // Condition() checks its condition once, when the command starts. Require() checks it in each update, and aborts its
    // command if the condition is false.
    static CommandDelegate Condition(CommandCondition condition, CommandDelegate onTrue);
    static CommandDelegate Condition(CommandCondition condition, CommandDelegate onTrue, CommandDelegate onFalse);
    static CommandDelegate Require(CommandCondition condition, CommandFactory deferredCommand);
    static CommandDelegate Defer(CommandFactory commandDeferred);
    static CommandDelegate ChooseRandom(CommandList commands);
    static CommandDelegate ChooseRandom(Command auto... commands) {
        return ChooseRandom(ListCommands(std::move(commands)...));
    }

    // Runs a command. If the command throws, logs the error and calls `onError`. The following commands still run.
    static CommandDelegate Try(CommandDelegate command, std::function<void()> onError = {});

    // If there are several commands, they run in sequence. Commands that are repeated forever must take time. Otherwise
    // the game freezes.
    static CommandDelegate While(CommandCondition condition, CommandDelegate command = WaitForFrames(1));
    static CommandDelegate While(CommandCondition condition, Command auto... commands) {
        return While(std::move(condition), Sequence(std::move(commands)...));
    }
    static CommandDelegate Repeat(int repeatCount, CommandDelegate command);
    static CommandDelegate Repeat(int repeatCount, Command auto... commands) {
        return Repeat(repeatCount, Sequence(std::move(commands)...));
    }
    static CommandDelegate RepeatForever(CommandDelegate command);
    static CommandDelegate RepeatForever(Command auto... commands) {
        return RepeatForever(Sequence(std::move(commands)...));
    }
    static CommandDelegate DilateTime(double dilationAmount, CommandDelegate command);   // 2 means twice as fast
    static CommandDelegate DilateTime(double dilationAmount, Command auto... commands) {
        return DilateTime(dilationAmount, Sequence(std::move(commands)...));
    }

    // Queue() waits until the queue is empty. Routine() calls `command` each time it starts, and runs the returned coroutine. If
    // `command` is a lambda, the coroutine can use its captures.
    using EngineRoutine = Delegate<Engine::Routine()>;
    static CommandDelegate Queue(CommandQueue queue) { return queue; }
    static CommandDelegate Routine(CommandRoutine command);
    static CommandDelegate Routine(EngineRoutine command);
    static CommandEnumerator EmptyRoutine();
    static inline std::function<void(const CommandEnumerator&)> beforeStep;   // lets tests throw errors in coroutines

    static CommandDelegate PlayAudio(Corvex::SoundEffectType type, float pitch = 1, int index = 0, float volume = 1,
                                     float time = 0);   // `time` is the start position in the clip
    static CommandDelegate PlayRandomAudio(Corvex::SoundEffectType type, float pitch = 1, float volume = 1);

    static CommandDelegate Log(std::string text);
    static CommandDelegate LogWarning(std::string text);
    static CommandDelegate LogError(std::string text);
    static CommandDelegate LogException(std::exception_ptr e);
    static CommandDelegate Enable(Handle<Engine::Component> behaviour, bool isEnabled = true);
    static CommandDelegate SetActive(Handle<Engine::SceneObject> gm, bool isActive);
    static CommandDelegate SendMessage(Handle<Engine::SceneObject> gm, std::string eventName,
                                       std::string obj = {}, bool requiresReceiver = false);

    // Runs a command as a routine of its owner. The command ends when the owner is destroyed.
    static Engine::RunningRoutine RunOn(CommandDelegate command, Engine::Component& owner);
    static Engine::RunningRoutine RunOnUnscaled(CommandDelegate command, Engine::Component& owner);
    static Engine::Routine WaitTillFinished(CommandDelegate command);   // not started yet, so that another routine can wait for it

    // Calls `command` in each update, with the eased progress from 0 to 1.
    static CommandDelegate Duration(CommandDuration command, double duration, CommandEase ease = {});

    // Change a value. ChangeBy() and ScaleBy() can run at the same time as other changes of the value. ChangeTo() and
    // ChangeFrom() overwrite other changes. ChangeFrom() ends at the value that was current when the command started. T
    // is float, double, short, int, long or a vector.
    template <class T>
    static CommandDelegate ChangeTo(Ref<T> reference, Value<T> end, double duration, CommandEase ease = {});
    template <class T>
    static CommandDelegate ChangeBy(Ref<T> reference, Value<T> offset, double duration, CommandEase ease = {});
    template <class T>
    static CommandDelegate ChangeFrom(Ref<T> reference, Value<T> start, double duration, CommandEase ease = {});
    template <class T>
    static CommandDelegate ScaleBy(Ref<T> reference, Value<T> scaleFactor, double duration, CommandEase ease = {});

    // The end value may change while the command runs.
    static CommandDelegate ChangeTo(Ref<Vector3> vector, Ref<Vector3> end, double duration, CommandEase ease = {});

    static Ref<double> ToDoubleRef(Ref<short> reference);
    static Ref<double> ToDoubleRef(Ref<int> reference);
    static Ref<double> ToDoubleRef(Ref<long> reference);

    // `anchorPoint` is a fraction of the rectangle's size, for example {0.5, 0.5} for the center. If the ease overshoots,
    // only the size does: the anchor point stops at its end position.
    static CommandDelegate ChangeTo(Ref<Rect> reference, Rect endRect, double duration, CommandEase ease = {});
    static CommandDelegate ChangeTo(Ref<Rect> reference, Rect endRect, double duration, Vector2 anchorPoint,
                                    CommandEase ease = {});
    static CommandDelegate ChangeFrom(Ref<Rect> reference, Rect startRect, double duration, CommandEase ease = {});
    static CommandDelegate ChangeFrom(Ref<Rect> reference, Rect startRect, double duration, Vector2 anchorPoint,
                                      CommandEase ease = {});

    static CommandDelegate RotateTo(Ref<Quaternion> value, Quaternion end, double duration, CommandEase ease = {});
    static CommandDelegate RotateBy(Ref<Quaternion> value, Quaternion offset, double duration, CommandEase ease = {});
    static CommandDelegate RotateFrom(Ref<Quaternion> value, Quaternion start, double duration, CommandEase ease = {});
    static CommandDelegate RotateTo(Ref<float> degrees, float end, double duration, CommandEase ease = {},
                                    RotationType type = RotationType::Shortest);

    // Change scene objects, in world space or relative to the parent. Scales are always relative to the parent.
    static CommandDelegate MoveTo(TransformTarget target, Vector3 endPosition, double duration, CommandEase ease = {},
                                  bool isLocalSpace = false);
    static CommandDelegate MoveTo(TransformTarget target, Ref<Vector3> endPosition, double duration,
                                  CommandEase ease = {}, bool isLocalSpace = false);   // `endPosition` may change during the move
    static CommandDelegate MoveBy(TransformTarget target, Vector3 offset, double duration, CommandEase ease = {},
                                  bool isLocalSpace = false);
    static CommandDelegate MoveFrom(TransformTarget target, Vector3 startPosition, double duration,
                                    CommandEase ease = {}, bool isLocalSpace = false);
    static CommandDelegate RotateTo(TransformTarget target, Quaternion endRotation, double duration,
                                    CommandEase ease = {}, bool isLocalSpace = false);
    static CommandDelegate RotateToZ(TransformTarget target, float zDegree, double duration, CommandEase ease = {},
                                     bool isLocalSpace = false);
    static CommandDelegate RotateBy(TransformTarget target, Quaternion offset, double duration, CommandEase ease = {},
                                    bool isLocalSpace = false);
    static CommandDelegate RotateFrom(TransformTarget target, Quaternion startRotation, double duration,
                                      CommandEase ease = {}, bool isLocalSpace = false);
    static CommandDelegate ScaleTo(TransformTarget target, Scale endScale, double duration, CommandEase ease = {});
    static CommandDelegate ScaleBy(TransformTarget target, Scale factor, double duration, CommandEase ease = {});
    static CommandDelegate ScaleFrom(TransformTarget target, Scale startScale, double duration, CommandEase ease = {});

    // Move along a curve, because x and y have different eases. z doesn't change. If `endPosition` is a Vector2, it is the
    // anchored position of a UI element.
    static CommandDelegate MoveToSeparateEase(TransformTarget target, Vector3 endPosition, double duration,
                                              CommandEase easeX = {}, CommandEase easeY = {});
    static CommandDelegate MoveToSeparateEase(TransformTarget target, Vector2 endPosition, double duration,
                                              CommandEase easeX = {}, CommandEase easeY = {});
    static CommandDelegate MoveToSeparateEaseLocal(TransformTarget target, Vector3 endPosition, double duration,
                                                   CommandEase easeX = {}, CommandEase easeY = {});

    // With an ease that overshoots, TintTo() and TintFrom() stop at the end color, but TintBy() and the alpha commands overshoot.
    static CommandDelegate TintTo(ColorTarget target, Color endColor, double duration, CommandEase ease = {});
    static CommandDelegate TintBy(ColorTarget target, Color offset, double duration, CommandEase ease = {});
    static CommandDelegate TintFrom(ColorTarget target, Color startColor, double duration, CommandEase ease = {});
    static CommandDelegate AlphaTo(AlphaTarget target, float endAlpha, double duration, CommandEase ease = {});
    static CommandDelegate AlphaBy(AlphaTarget target, float offset, double duration, CommandEase ease = {});
    static CommandDelegate AlphaFrom(AlphaTarget target, float startAlpha, double duration, CommandEase ease = {});

    // Changes the alpha of a color property in the graphic's own material.
    static CommandDelegate AlphaTo(Handle<Engine::Graphic> renderer, float endAlpha, double duration, CommandEase ease,
                                   const std::string& propertyName);
    static Ref<float> AlphaRef(const std::shared_ptr<Engine::Material>& material, const std::string& propertyName);

    static CommandDelegate TintTo(Ref<ByteColor> color, ByteColor endColor, double duration, CommandEase ease = {});
    static CommandDelegate TintBy(Ref<ByteColor> color, ByteColor offset, double duration, CommandEase ease = {});
    static CommandDelegate TintFrom(Ref<ByteColor> color, ByteColor startColor, double duration, CommandEase ease = {});
    static CommandDelegate AlphaTo(Ref<ByteColor> color, std::uint8_t endAlpha, double duration, CommandEase ease = {});
    static CommandDelegate AlphaBy(Ref<ByteColor> color, std::uint8_t offset, double duration, CommandEase ease = {});
    static CommandDelegate AlphaFrom(Ref<ByteColor> color, float startAlpha, double duration, CommandEase ease = {});

    // Makes a size swing around `baseSize` for 0.45 seconds. With `limitMin`, the size is never smaller than `baseSize`.
    static CommandDelegate ShakeBy(Ref<float> reference, float baseSize, bool limitMin = true, float scaleShake = 1);
    static CommandDelegate ShakeCam(Handle<Engine::Camera> cam, float scaleShake = 1);
    static CommandDelegate ShakeTransform(TransformTarget target, bool limitMin = true);

    // Moves a value to random places around its current one, and then back. There are 12 moves per second unless
    // `numBounces` is given. V is Vector2 or Vector3.
    template <class V>
    static CommandDelegate Shake(Ref<V> vector, Value<V> amount, int numBounces, double duration);
    template <class V>
    static CommandDelegate Shake(Ref<V> vector, Value<V> amount, double duration) {
        return Shake<V>(vector, amount, CountShakes(duration), duration);
    }
    template <class V>
    static CommandDelegate Shake(Ref<V> vector, float amount, double duration) {
        return Shake<V>(vector, V(amount), duration);
    }
    static CommandDelegate Shake(Ref<Quaternion> rotation, float degrees, int numBounces, double duration);
    static CommandDelegate Shake(Ref<Quaternion> rotation, float degrees, double duration) {
        return Shake(rotation, degrees, CountShakes(duration), duration);
    }

    // Change a value back and forth. In the end, the value is the same as before.
    static CommandDelegate PulsateScale(Ref<Vector3> scale, float amount, double duration);   // scales by 1 + amount
    static CommandDelegate PulsateScale(Ref<float> scale, float amount, double duration);     // adds `amount`
    static CommandDelegate Oscillate(Ref<float> single, float amount, double duration, CommandEase ease = {});
    static CommandDelegate Wiggle(Ref<Quaternion> rotation, float degrees, double duration, Vector3 axis = {0, 0, 1});
    static CommandDelegate Wobble(Ref<float> single, float amount, double duration);   // fades out

    // Stretch an object along `tangent` while squashing it along `normal`, and then the other way round. The area stays the same.
    static CommandDelegate SquashAndStretch(Ref<Vector2> scale, float amplitude, double duration);
    static CommandDelegate SquashAndStretch(Ref<Vector3> scale, float amplitude, double duration,
                                            Vector3 normal = {0, 1, 0}, Vector3 tangent = {1, 0, 1});
    static CommandDelegate ScaleSquashAndStretchTo(Ref<Vector3> scale, Vector3 endScale, float amplitude,
                                                   double duration, Vector3 normal = {0, 1, 0},
                                                   Vector3 tangent = {1, 0, 1});
    static CommandDelegate ScaleSquashAndStretchFrom(Ref<Vector3> scale, Vector3 startScale, float amplitude,
                                                     double duration, Vector3 normal = {0, 1, 0},
                                                     Vector3 tangent = {1, 0, 1});

    // Lets an object grow from nothing to `scale`, or shrink from `scale` to nothing. Both activate the object, and neither
    // deactivates it afterwards. Without an ease, an object bounces when it appears.
    static CommandDelegate Appear(Handle<Engine::SceneObject> object, float seconds = 0.4f, float scale = 1, CommandEase ease = {});
    static CommandDelegate Vanish(Handle<Engine::SceneObject> object, float seconds = 0.2f, float scale = 1, CommandEase ease = {});
    static CommandEnumerator PlayScaleHighlight(TransformTarget target, float time = 0.3f, float scale = 1);
    static CommandEnumerator MoveAlongBezier(TransformTarget target, Vector3 controlPoint1, Vector3 controlPoint2,
                                             Vector3 end, float duration, CommandEase ease = {});
    static CommandEnumerator RotationWobble(TransformTarget target, float zDegrees, int wobbleCount, double duration,
                                            CommandEase ease = {});
    static CommandDelegate MoveByRewardArc(TransformTarget target, Vector3 offset, double duration = 0.45,
                                           CommandEase ease = {}, bool isLocalSpace = false, bool mirrorsEaseOfY = false);

    // Animates a value from its present one to `endValue`. For types without arithmetic: `interpolatable` reads and writes the
    // value, and calculates the values in between.
    template <class T>
    static CommandDelegate ChangeTo(std::shared_ptr<IInterpolatable<T>> interpolatable, Value<T> endValue,
                                    double duration, CommandEase ease = {}) {
        return Tween(Interpolation<T>(std::move(interpolatable), endValue, /*endsAtGiven=*/true), duration, std::move(ease));
    }
    // Like ChangeTo(), but starts at `startValue`, and ends at the value that is present when the animation starts.
    template <class T>
    static CommandDelegate ChangeFrom(std::shared_ptr<IInterpolatable<T>> interpolatable,
                                      Value<T> startValue, double duration, CommandEase ease = {}) {
        return Tween(Interpolation<T>(std::move(interpolatable), startValue, /*endsAtGiven=*/false), duration, std::move(ease));
    }

    // For types without arithmetic: `interpolator` calculates the values between the present one and `endValue`. `Value` keeps the
    // compiler from deducing T from an argument, so that callers can pass types that convert to it.
    template <class T>
    static CommandDelegate ChangeTo(Ref<T> val, Value<T> endValue,
                                    Value<std::shared_ptr<IInterpolator<T>>> interpolator,
                                    double duration, CommandEase ease = {}) {
        return ChangeTo<T>(MakeInterpolatable(val, interpolator), endValue, duration, std::move(ease));
    }
    // Animates `val` from `startValue` to the value that it has when the animation starts. `interpolator` calculates the values in
    // between. `Value<T>` is the same as T, but lets callers pass types that convert to it.
    template <class T>
    static CommandDelegate ChangeFrom(Ref<T> val, Value<T> startValue,
                                      Value<std::shared_ptr<IInterpolator<T>>> interpolator,
                                      double duration, CommandEase ease = {}) {
        return ChangeFrom<T>(MakeInterpolatable(val, interpolator), startValue, duration, std::move(ease));
    }

private:
    template <class T>
    static std::shared_ptr<IInterpolatable<T>> MakeInterpolatable(Ref<T> val,
                                                                  std::shared_ptr<IInterpolator<T>> interpolator) {
        return std::make_shared<InterpolatedRef<T>>(std::move(val), std::move(interpolator));
    }

    // Creates a command for each element. `factory` gets the element, and its index if it takes one.
    template <class Collection, class Factory>
    static CommandList ListForEach(Collection& collection, Factory& factory) {
        constexpr bool canBeNull = requires { factory.operator bool(); };   // true for std::function, and false for lambdas
        if constexpr (canBeNull) CheckArgumentNonNull(factory, "factory");
        CommandList commands;
        for (auto&& element : collection) {
            if constexpr (std::invocable<Factory&, decltype(element), int>) {
                commands.push_back(factory(element, static_cast<int>(commands.size())));
            } else {
                commands.push_back(factory(element));
            }
        }
        return commands;
    }
    static CommandDelegate ParallelWithDelay(CommandList commands, double delay);
    static int CountShakes(double duration);
};

}  // namespace CommandLibrary
