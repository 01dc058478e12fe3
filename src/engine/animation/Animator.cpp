#include "engine/animation/Animator.h"

#include <algorithm>
#include <map>

#include "engine/animation/Animation.h"
#include "engine/core/AuthoredXml.h"
#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/scene/World.h"

namespace Engine {
namespace {

// The field that a track animates. It is looked up when an animator plays the clip for the first time.
struct Binding {
    const Animation::Track* track;
    Handle<SceneObject> object;
    Handle<Component> component;
    Field field{};
    Vector4 start{0};   // the field's value when the current state began, for blending
    const std::string* text = nullptr;   // the text that was last written to the field

    // An animation clip consists of tracks. Each track changes one field of an object over time, for example its position. Sets
    // the field to its value at `time`, in seconds since the clip began. When an animation changes to another clip, the field
    // mustn't jump. So it moves from its old value to that of the new clip, while `clipShare` grows from 0 to 1.
    void Write(float time, float clipShare) {
        if (!track->texts.empty()) return WriteText(time);   // for fields that aren't numbers, such as a sprite
        if (track->curves.empty()) return;
        if (track->field == "active") {   // belongs to the object itself, and not to one of its components
            const bool isActive = track->curves[0].Evaluate(time) >= 0.5f;
            if (object) object->SetActive(isActive);
        } else if (component) {
            WriteNumbers(time, clipShare);
            component->OnFieldsChanged();
        }
    }

    // Sets the numbers of an animated field, for example x, y and z of a position. As long as `clipShare` is less than 1, they are
    // still on the way from their old values in `start` to those of the clip.
    void WriteNumbers(float time, float clipShare) {
        float* const numbers = static_cast<float*>(field.address);
        for (int i = 0; i < field.type->numbers; ++i) {
            const Curve* curve = FindCurve(/*number=*/i);
            if (!curve) continue;
            const float value = curve->Evaluate(time);
            numbers[i] = clipShare < 1 ? start[i] + (value - start[i]) * clipShare : value;
        }
    }

    // A field can have several numbers, for example x, y and z of a position. Returns the curve that tells how one of them changes.
    // Returns null if the animation doesn't change it. `number` is 0 for the first of them.
    const Curve* FindCurve(int number) const {
        const std::vector<Curve>& curves = track->curves;
        const bool animatesSingleNumber = track->part >= 0;   // for example only y
        if (animatesSingleNumber) return number == track->part ? &curves[0] : nullptr;
        const bool isSameForAllNumbers = curves.size() == 1;
        if (isSameForAllNumbers) return &curves[0];
        return number < std::ssize(curves) ? &curves[number] : nullptr;
    }

    // Sets a field that can't change gradually, such as a sprite. Its values are texts, for example the sprite's name. Only writes
    // a value when it is due, and not in each frame, because other code may change the field meanwhile.
    void WriteText(float time) {
        const std::string* wanted = &track->texts.front().second;
        for (auto& [at, value] : track->texts) {
            if (at <= time) wanted = &value;
        }
        if (text == wanted) return;
        text = wanted;
        if (track->field == "active") {
            if (object) object->SetActive(*wanted == "true");
        } else if (component) {
            // If the value is another object, the text is its path, which begins at this object.
            const FieldSource source{.text = *wanted, .object = object.Get(), .root = object.Get()};
            if (!field.type->read(source, field.address)) {
                AuthoredXml::Report(track->place, fmt::format("{} can't be \"{}\"", track->field, *wanted));
            }
            component->OnFieldsChanged();
        }
    }

    void Start() {
        text = nullptr;
        if (!component || field.type->numbers == 0) return;
        for (int i = 0; i < field.type->numbers; ++i) start[i] = static_cast<float*>(field.address)[i];
    }
};

// Finds the object and the field that a track animates. They are missing in the result if they don't exist. The field "active"
// belongs to the object itself, so it has no component.
Binding Bind(const Animation::Track& track, SceneObject& root) {
    Binding binding{.track = &track, .object = root.Find(track.target)};
    if (!binding.object || track.field == "active") return binding;
    for (auto& component : binding.object->GetComponents()) {
        if (!track.component.empty() && component->GetTypeName() != track.component) continue;
        const FieldList fields(*component);
        const Field* field = fields.Find(track.field);
        if (!field) continue;
        binding.component = component.get();
        binding.field = *field;
        break;
    }
    return binding;
}

// A clip changes fields of objects (tracks), and calls methods (events). Finds the fields. If a field or a method doesn't exist,
// logs that as a mistake in the animation's file.
std::vector<Binding> Bind(const Animation::Clip& clip, SceneObject& root) {
    std::vector<Binding> bindings;
    for (auto& track : clip.tracks) {
        const Binding binding = Bind(track, root);
        const bool needsComponent = track.field != "active";   // this field belongs to the object itself
        const bool isFound = binding.object && (binding.component || !needsComponent);
        if (!isFound) {
            const auto field = track.component.empty() ? track.field : track.component + '.' + track.field;
            AuthoredXml::Report(track.place,
                                fmt::format("{} has no {} at \"{}\"", root.GetName(), field, track.target));
            continue;
        }
        bindings.push_back(binding);
    }
    for (auto& event : clip.events) {
        if (std::ranges::any_of(root.GetComponents(), [&](auto& each) { return HasMethod(*each, event.call); }))
            continue;
        AuthoredXml::Report(event.place, fmt::format("no component on {} has a method {}", root.GetName(), event.call));
    }
    return bindings;
}

}  // namespace

// Updates all enabled animators. Each animator stores its index in `running`, so that it is fast to remove hundreds of
// animators at once.
class Animators {
public:
    static Animators& Get() {
        static auto& animators = *new Animators;
        return animators;
    }
    void Add(Animator& animator) {
        if (animator.runningIndex >= 0) return;
        animator.runningIndex = static_cast<int>(running.size());
        running.push_back(&animator);
    }
    void Remove(Animator& animator) {
        if (animator.runningIndex >= 0) running[std::exchange(animator.runningIndex, -1)] = nullptr;
    }

private:
    Animators() {
        World::Get().animationPhase.Add([this] { Update(); });
    }
    // Called in each frame. An animation can enable and disable other animators. So this loop must expect that `running` gets
    // longer, and that Remove() replaces animators with null. The null pointers are erased afterwards.
    void Update() {
        for (std::size_t i = 0; i < running.size(); ++i) {
            if (!running[i]) continue;
            const double delta = running[i]->isUnscaled ? Clock::GetUnscaledDelta() : Clock::GetDelta();
            running[i]->Update(static_cast<float>(delta));
        }
        if (std::erase(running, nullptr) == 0) return;
        // The other animators have moved up in the list, so they need their new indexes.
        for (std::size_t i = 0; i < running.size(); ++i) running[i]->runningIndex = static_cast<int>(i);
    }

    std::vector<Animator*> running;
};

// What an animator is doing now. It is replaced when the animator gets another animation.
struct Animator::Player {
    std::shared_ptr<const Animation> loadedAnimation;
    std::map<const Animation::Clip*, std::vector<Binding>> bindings;
    std::map<std::string, int, std::less<>> flags;   // by SetBool() and SetInteger()
    std::vector<std::string> triggers;   // by SetTrigger(); each is removed when it has changed the state

    const Animation::State* state = nullptr;
    const Animation::Clip* clip = nullptr;
    std::vector<Binding>* animatedFields = nullptr;   // the fields that `clip` changes
    float time = 0;              // seconds since the clip began, including earlier loops
    bool loops = false;
    float blendSeconds = 0;      // how long the fields change from their old values to those of the clip
    float blended = 0;           // seconds of that time which are over
    bool isResting = true;       // nothing to update until a state, flag or trigger is set
    int stateCount = 0;          // counts the states that have begun, to notice when an event changes the state

    // Begins a state of the animation, for example "Opened". Each state plays a clip, which changes fields of the object over time.
    // So that the fields don't jump, they move from their present values to those of the clip, within `newBlendSeconds`. The clip
    // begins at `normalizedTime`: 0 is its start, and 1 its end.
    void Enter(Animator& animator, const Animation::State& next, float newBlendSeconds = 0, float normalizedTime = 0) {
        const std::string exited = state ? state->name : "";
        state = &next;
        clip = loadedAnimation->FindClip(next.clip);   // null if the object only waits in this state
        loops = clip && clip->loops;
        time = clip ? clip->length * normalizedTime : 0;
        blendSeconds = newBlendSeconds;
        blended = 0;
        isResting = false;   // Update() does nothing for animators that are resting
        ++stateCount;        // tells ApplyClip() that it must not continue with the last clip
        animatedFields = clip ? &FindFields(animator.GetObject()) : nullptr;
        if (animatedFields) {
            for (auto& field : *animatedFields) field.Start();   // remembers the field's present value
        }
        if (!exited.empty()) animator.stateExited(exited);
    }

    // Returns the fields that the current clip changes. Finding them takes long, so the result is kept for the next time.
    std::vector<Binding>& FindFields(SceneObject& object) {
        const auto [known, isNew] = bindings.try_emplace(clip);
        if (isNew) known->second = Bind(*clip, object);
        return known->second;
    }

    // An animation lists the changes from one state to another. Returns true if the condition of a change is fulfilled. With
    // on="Show", the trigger or the flag "Show" must be set. With on="!Show", neither of them may be set. Without `on`, the current
    // clip must be over.
    bool IsConditionFulfilled(const Animation::Change& change, bool isClipOver) const {
        if (change.on.empty()) return isClipOver;
        const bool isTriggerSet = std::ranges::find(triggers, change.on) != triggers.end();
        const auto flag = flags.find(change.on);
        const bool isFlagSet = flag != flags.end() && flag->second != 0;
        const bool isSet = isTriggerSet || isFlagSet;
        return change.isNegated ? !isSet : isSet;
    }

    // If a change leads to the state in which the object already is, the state begins again. Returns true if that would be wrong.
    bool WouldWronglyRestartState(const Animation::Change& change) const {
        const bool restartsState = change.to == state->name;
        if (!restartsState) return false;
        // Flags keep their values. So a change that waits for on="IsLow" or on="!IsLow" would happen again in each frame. A trigger
        // is removed when it has caused a change, so it may restart the state.
        const bool wouldRestartInEachFrame = change.isNegated || flags.contains(change.on);
        // For example, from="*" to="Idle" means that "Idle" follows when any other clip is over. "Idle" itself isn't repeated.
        const bool followsAllOtherClips = change.from == "*" && change.on.empty();
        return wouldRestartInEachFrame || followsAllOtherClips;
    }

    // Returns the change to another state that should happen now, or null.
    const Animation::Change* TakeChange(bool isClipOver) {
        for (auto& change : loadedAnimation->changes) {
            const bool startsInThisState = change.from == "*" || change.from == state->name;   // "*" stands for all states
            if (!startsInThisState || WouldWronglyRestartState(change) || !IsConditionFulfilled(change, isClipOver)) continue;
            std::erase(triggers, change.on);   // a trigger only causes one change; flags keep their values
            return &change;
        }
        return nullptr;
    }

    // Begins the next state if it is time for that. Otherwise, the animator rests if nothing moves any more, until the game sets a
    // trigger, a flag or a state.
    void ChangeStateOrRest(Animator& animator, bool isClipOver) {
        if (const auto* change = TakeChange(isClipOver)) {
            const auto* next = loadedAnimation->FindState(change->to);
            if (next) Enter(animator, *next, change->seconds);
            return;
        }
        // In a transition, the fields still move from the values of the last state to those of the clip, even if the clip is over.
        const bool isMoving = !isClipOver || animator.IsInTransition();
        if (!isMoving) isResting = true;
    }

    // After days, `time` would be too large to add a frame's length precisely. So looping clips reduce it every hour. It doesn't
    // become 0, because SendEvents() would then send the events at time 0 again.
    void KeepTimePrecise() {
        constexpr float maxTime = 3600;
        if (loops && clip && clip->length > 0 && time > maxTime) time = clip->length + std::fmod(time, clip->length);
    }

    // Changes the animated fields, and calls the methods that are due since `lastTime`. That can run any code. Returns false if the
    // code has started another state or animation, or has destroyed the animator.
    bool ApplyClip(Animator& animator, float lastTime, bool isAdvancing) {
        const auto isInterrupted = [this, &animator, stateBefore = stateCount] {
            return animator.player.get() != this || stateCount != stateBefore || animator.IsDestroyed();
        };
        WriteFields();
        if (!isInterrupted()) SendEvents(animator, lastTime, isAdvancing, isInterrupted);
        return !isInterrupted();
    }

    // Writes the values of the current clip to the animated fields.
    void WriteFields() {
        const float at = loops && clip->length > 0 ? std::fmod(time, clip->length) : time;
        const float clipShare = blendSeconds > 0 ? blended / blendSeconds : 1;
        for (auto& field : *animatedFields) field.Write(at, clipShare);
    }

    // An animation clip can contain events. At a certain time of the clip, each event calls a method of the animated object, for
    // example to play a sound. This function is called in each frame. It calls the methods whose time lies between the last frame
    // (`from`) and now (`time`). `isAdvancing` is false if no time has passed since then, for example when a clip has just begun.
    void SendEvents(Animator& animator, float from, bool isAdvancing, const auto& isInterrupted) {
        // If a clip is repeated, `time` goes on. So with a clip of 2 seconds, an event at 0.5 is due at 0.5, 2.5, 4.5 and so on.
        const float length = std::max(clip->length, 1e-6f);   // never 0, because the time is divided by it
        const int firstRound = static_cast<int>(from / length);
        const int lastRound = loops ? static_cast<int>(time / length) : firstRound;
        for (int round = firstRound; round <= lastRound; ++round) {
            for (auto& event : clip->events) {
                const float eventTime = event.at + (loops ? static_cast<float>(round) * length : 0);
                if (!IsDue(eventTime, from, isAdvancing)) continue;
                animator.GetObject().SendMessage(event.call, event.argument);
                if (isInterrupted()) return;   // the method has started another animation, or has destroyed the object
            }
        }
    }

    // Returns true if the time of an event lies between the last frame (`from`) and now. `isAdvancing` is false if the animation
    // only shows its first picture, and no time has passed yet.
    bool IsDue(float eventTime, float from, bool isAdvancing) const {
        if (eventTime > time) return false;
        // An event at time 0 is never later than `from`. It is due as soon as time passes.
        const bool isAtStart = eventTime == 0 && from == 0;
        return eventTime > from || (isAtStart && isAdvancing);
    }
};

REGISTER_COMPONENT(Animator)

Animator::Animator() : player(std::make_unique<Player>()) {}
Animator::~Animator() = default;

void Animator::Describe(Fields& fields) {
    LIST_FIELDS(fields, animation, speed, isUnscaled);
}

// Replaces the animation. It starts at once, or when the animator is enabled. Flags that were set for the old animation keep their
// values, so they also apply to the new one.
void Animator::SetAnimation(std::string_view name) {
    auto flags = std::move(player->flags);
    animation = name;
    player = std::make_unique<Player>();
    player->flags = std::move(flags);
    if (IsActiveAndEnabled()) OnEnable();
}

void Animator::OnEnable() {
    Animators::Get().Add(*this);
    if (!player->state || player->loadedAnimation->restartsWhenShown) Rewind();
}

void Animator::OnDisable() { Animators::Get().Remove(*this); }

// Begins a state at once, without blending. Reads the animation first if this object hasn't played it yet.
void Animator::Play(std::string_view state, float normalizedTime) {
    if (!player->loadedAnimation && !animation.empty()) player->loadedAnimation = Animation::Find(animation);
    const auto* next = player->loadedAnimation ? player->loadedAnimation->FindState(state) : nullptr;
    if (next) {
        player->Enter(*this, *next, /*newBlendSeconds=*/0, normalizedTime);
    } else {
        Log::Warning("{} has no state {}", animation, state);
    }
}

// Begins the first state again. Reads the animation first if this object hasn't played it yet.
void Animator::Rewind() {
    if (!player->loadedAnimation && !animation.empty()) player->loadedAnimation = Animation::Find(animation);
    if (!player->loadedAnimation || player->loadedAnimation->states.empty()) return;
    player->Enter(*this, player->loadedAnimation->states.front());
    Update(0);   // applies the beginning of the clip before the next frame is drawn
}

void Animator::CrossFade(std::string_view state, float seconds) {
    Play(state);
    player->blendSeconds = seconds;
}

void Animator::SetLoops(bool loops) { player->loops = loops; }

void Animator::SetTrigger(std::string_view name) {
    if (std::ranges::find(player->triggers, name) == player->triggers.end()) player->triggers.emplace_back(name);
    player->isResting = false;
}

void Animator::ResetTrigger(std::string_view name) { std::erase(player->triggers, name); }
void Animator::SetBool(std::string_view name, bool value) { SetInteger(name, value); }
bool Animator::GetBool(std::string_view name) const { return GetInteger(name) != 0; }

void Animator::SetInteger(std::string_view name, int value) {
    int& known = player->flags[std::string(name)];
    if (std::exchange(known, value) != value) player->isResting = false;
}

int Animator::GetInteger(std::string_view name) const {
    const auto found = player->flags.find(name);
    return found == player->flags.end() ? 0 : found->second;
}

std::string_view Animator::GetState() const { return player->state ? std::string_view(player->state->name) : ""; }
bool Animator::IsInTransition() const { return player->blended < player->blendSeconds; }

float Animator::GetNormalizedTime() const {
    return player->clip && player->clip->length > 0 ? player->time / player->clip->length : 1;
}

// Returns the length of the first clip whose name contains `name`. For example, "Wiggle" finds the clip "CurrencyBarWiggle".
float Animator::GetClipLength(std::string_view name) const {
    if (!player->loadedAnimation) return 0;
    for (auto& clip : player->loadedAnimation->clips) {
        if (clip.name.find(name) != std::string::npos) return clip.length;
    }
    return 0;
}

bool Animator::HasEvent(std::string_view clip, std::string_view call) const {
    const auto loaded = Animation::Find(animation);
    const auto* found = loaded ? loaded->FindClip(clip) : nullptr;
    return found && std::ranges::count(found->events, call, &Animation::ClipEvent::call);
}

// Called in each frame. Plays the animation for some more time, and begins its next state if the current one has ended.
void Animator::Update(float seconds) {
    if (!player->state || player->isResting) return;
    const auto self = Hold(this);   // an event of the animation may destroy this object, which must live until the end of this call
    Player& current = *player;
    current.KeepTimePrecise();   // the time would become imprecise if a clip is repeated for hours
    const float lastTime = current.time;
    current.time += seconds * speed * current.state->speed;
    // When a state begins, the fields move from their old values to those of the new clip. `blended` is the time since then.
    current.blended = std::min(current.blended + seconds, current.blendSeconds);

    const auto* clip = current.clip;   // null if the object only waits in this state
    const bool isClipOver = !clip || (!current.loops && current.time >= clip->length);
    if (clip) {
        if (isClipOver) current.time = clip->length;   // shows exactly the end of the clip
        const bool goesOn = current.ApplyClip(*this, lastTime, /*isAdvancing=*/seconds > 0);
        if (!goesOn) return;   // an event of the clip has begun another state or animation, or has destroyed this object
    }
    current.ChangeStateOrRest(*this, isClipOver);
}

}  // namespace Engine
