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

    void Write(float time, float share) {
        if (!track->texts.empty()) return WriteText(time);
        if (track->field == "active") {
            if (object && !track->curves.empty()) object->SetActive(track->curves[0].Evaluate(time) >= 0.5f);
            return;
        }
        if (!component || track->curves.empty()) return;
        float* const numbers = static_cast<float*>(field.address);
        for (int i = 0; i < field.type->numbers; ++i) {
            if (track->part >= 0 && track->part != i) continue;
            const std::size_t curve = track->part >= 0 ? 0 : i;
            if (curve >= track->curves.size() && track->curves.size() > 1) break;
            const float value = track->curves[std::min(curve, track->curves.size() - 1)].Evaluate(time);
            numbers[i] = share < 1 ? start[i] + (value - start[i]) * share : value;
        }
        component->OnFieldsChanged();
    }

    void WriteText(float time) {
        const std::string* wanted = &track->texts.front().second;
        for (auto& [at, value] : track->texts) {
            if (at <= time) wanted = &value;
        }
        if (std::exchange(text, wanted) == wanted) return;
        if (track->field == "active") {
            if (object) object->SetActive(*wanted == "true");
        } else if (component) {
            if (!field.type->read({*wanted, nullptr, object.Get(), object.Get()}, field.address)) {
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

std::vector<Binding> Bind(const Animation::Clip& clip, SceneObject& root) {
    std::vector<Binding> bindings;
    for (auto& track : clip.tracks) {
        const Binding binding = Bind(track, root);
        if (!binding.object || (!binding.component && track.field != "active")) {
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
    void Update() {
        for (std::size_t i = 0; i < running.size(); ++i) {
            if (!running[i]) continue;
            const double delta = running[i]->isUnscaled ? Clock::GetUnscaledDelta() : Clock::GetDelta();
            running[i]->Update(static_cast<float>(delta));
        }
        if (std::erase(running, nullptr) == 0) return;
        for (std::size_t i = 0; i < running.size(); ++i) running[i]->runningIndex = static_cast<int>(i);
    }

    std::vector<Animator*> running;
};

struct Animator::Player {
    std::shared_ptr<const Animation> animation;
    std::map<const Animation::Clip*, std::vector<Binding>> bindings;
    std::map<std::string, int, std::less<>> values;   // flags and numbers
    std::vector<std::string> triggers;

    const Animation::State* state = nullptr;
    const Animation::Clip* clip = nullptr;
    std::vector<Binding>* bound = nullptr;
    float time = 0;              // seconds since the clip began, including earlier loops
    bool loops = false;
    float blend = 0, blended = 0;
    bool isResting = true;       // nothing to update until a state, flag or trigger is set
    int entered = 0;             // counts the states that have begun, so that Update() notices when an event changes the state

    void Enter(Animator& animator, const Animation::State& next, float seconds, float normalizedTime) {
        const std::string exited = state ? state->name : "";
        state = &next;
        clip = animation->FindClip(next.clip);
        loops = clip && clip->loops;
        time = clip ? clip->length * normalizedTime : 0;
        blend = seconds;
        blended = 0;
        isResting = false;
        ++entered;
        bound = nullptr;
        if (clip) {
            const auto [known, isNew] = bindings.try_emplace(clip);
            if (isNew) known->second = Bind(*clip, animator.GetObject());
            bound = &known->second;
            for (auto& binding : *bound) binding.Start();
        }
        if (!exited.empty()) animator.stateExited(exited);
    }

    // Returns true if the change should happen now. A trigger only causes a single change, so it is removed.
    bool Take(const Animation::Change& change, bool isOver) {
        if (change.on.empty()) return isOver;
        if (const auto trigger = std::ranges::find(triggers, change.on); trigger != triggers.end()) {
            if (!change.isNegated) triggers.erase(trigger);
            return !change.isNegated;
        }
        const auto value = values.find(change.on);
        return (value != values.end() && value->second != 0) != change.isNegated;
    }

    const Animation::Change* FindChange(bool isOver) {
        for (auto& change : animation->changes) {
            // A change from "*" can also restart the current state, but only because of a trigger. A flag keeps its value,
            // so it would restart the state in every frame. Flags that were never set aren't in `values`.
            const bool isFromHere =
                change.from == "*" ? change.to != state->name || !change.on.empty() : change.from == state->name;
            const bool isFlag = change.isNegated || values.contains(change.on);
            if (!isFromHere || (change.to == state->name && isFlag)) continue;
            if (Take(change, isOver)) return &change;
        }
        return nullptr;
    }
};

REGISTER_COMPONENT(Animator)

Animator::Animator() : player(std::make_unique<Player>()) {}
Animator::~Animator() = default;

void Animator::Describe(Fields& fields) {
    AUTHORED(fields, animation, speed, isUnscaled);
}

void Animator::SetAnimation(std::string_view name) {
    const auto values = player ? std::move(player->values) : decltype(player->values)();
    animation = name;
    player = std::make_unique<Player>();
    player->values = values;
    if (IsActiveAndEnabled()) OnEnable();
}

void Animator::OnEnable() {
    Animators::Get().Add(*this);
    if (!player->state || player->animation->restartsWhenShown) Rewind();
}

void Animator::OnDisable() { Animators::Get().Remove(*this); }

void Animator::Play(std::string_view state, float normalizedTime) {
    if (!player->animation && !animation.empty()) player->animation = Animation::Find(animation);
    const auto* next = player->animation ? player->animation->FindState(state) : nullptr;
    if (next) {
        player->Enter(*this, *next, 0, normalizedTime);
    } else {
        Log::Warning("{} has no state {}", animation, state);
    }
}

void Animator::Rewind() {
    if (!player->animation && !animation.empty()) player->animation = Animation::Find(animation);
    if (!player->animation || player->animation->states.empty()) return;
    player->Enter(*this, player->animation->states.front(), 0, 0);
    Update(0);   // applies the beginning of the clip before the next frame is drawn
}

void Animator::CrossFade(std::string_view state, float seconds) {
    Play(state);
    player->blend = seconds;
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
    int& known = player->values[std::string(name)];
    if (std::exchange(known, value) != value) player->isResting = false;
}

int Animator::GetInteger(std::string_view name) const {
    const auto found = player->values.find(name);
    return found == player->values.end() ? 0 : found->second;
}

std::string_view Animator::GetState() const { return player->state ? std::string_view(player->state->name) : ""; }
bool Animator::IsInTransition() const { return player->blended < player->blend; }

float Animator::GetNormalizedTime() const {
    return player->clip && player->clip->length > 0 ? player->time / player->clip->length : 1;
}

float Animator::GetClipLength(std::string_view name) const {
    if (!player->animation) return 0;
    for (auto& clip : player->animation->clips) {
        if (clip.name.find(name) != std::string::npos) return clip.length;
    }
    return 0;
}

bool Animator::HasEvent(std::string_view clip, std::string_view call) const {
    const auto loaded = Animation::Find(animation);
    const auto* found = loaded ? loaded->FindClip(clip) : nullptr;
    return found && std::ranges::count(found->events, call, &Animation::ClipEvent::call);
}

void Animator::Update(float seconds) {
    if (!player->state || player->isResting) return;
    const auto self = Hold(this);   // an event of the clip may destroy this object
    Player& now = *player;
    const auto* clip = now.clip;
    const int entered = now.entered;
    // After days, `time` would be too large to add a frame's length precisely. So looping clips reduce it every hour.
    constexpr float maxTime = 3600;
    if (now.loops && clip && clip->length > 0 && now.time > maxTime) {
        now.time = clip->length + std::fmod(now.time, clip->length);
    }
    const float from = now.time;
    const float step = seconds * speed * now.state->speed;
    now.time += step;
    now.blended = std::min(now.blended + seconds, now.blend);

    const bool isOver = !clip || (!now.loops && now.time >= clip->length);
    if (clip) {
        if (isOver) now.time = clip->length;
        const float at = now.loops && clip->length > 0 ? std::fmod(now.time, clip->length) : now.time;
        const float share = now.blend > 0 ? now.blended / now.blend : 1;
        for (auto& binding : *now.bound) binding.Write(at, share);

        // Events at time 0 are sent by the first update that advances the time.
        const float length = std::max(clip->length, 1e-6f);
        // A looping clip may have begun several new rounds in this update. Send the events of each round.
        for (int round = static_cast<int>(from / length); round <= static_cast<int>(now.time / length); ++round) {
            for (auto& event : clip->events) {
                const float due = event.at + (now.loops ? round * length : 0);
                const bool isDue = due <= now.time && (due > from || (due == from && from == 0 && seconds > 0));
                if (isDue && (now.loops || round == static_cast<int>(from / length)))
                    GetObject().SendMessage(event.call, event.argument);
                if (player.get() != &now || now.entered != entered || IsDestroyed()) return;
            }
        }
    }
    if (const auto* change = now.FindChange(isOver)) {
        if (const auto* next = now.animation->FindState(change->to)) now.Enter(*this, *next, change->seconds, 0);
    } else if (isOver && !IsInTransition()) {
        now.isResting = true;
    }
}

}  // namespace Engine
