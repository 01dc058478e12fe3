#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Event.h"
#include "engine/scene/Component.h"

namespace Engine {

struct Animation;

// Plays an animation from assets/animations, which changes fields of components on this object and the objects below
// it. Each state plays a clip. Triggers and flags change the state. Events in a clip call methods of the components on
// this object.
class Animator : public Component {
public:
    void Play(std::string_view state, float normalizedTime = 0);
    void CrossFade(std::string_view state, float seconds);
    void Rewind();                               // restarts the first state
    void SetLoops(bool loops);                   // for the current state only; overrides the clip's own setting
    void SetTrigger(std::string_view name);
    void ResetTrigger(std::string_view name);
    void SetBool(std::string_view name, bool value);
    bool GetBool(std::string_view name) const;
    void SetInteger(std::string_view name, int value);
    int GetInteger(std::string_view name) const;

    std::string_view GetState() const;
    float GetNormalizedTime() const;             // 0 to 1; looping clips continue beyond 1
    bool IsInTransition() const;
    // Returns the length of the first clip whose name contains `name`. Returns 0 if there is no such clip, or if the animator
    // was never enabled.
    float GetClipLength(std::string_view name) const;
    // Tells whether a clip calls a method. Check this before you wait for the call. Otherwise the game may wait forever.
    bool HasEvent(std::string_view clip, std::string_view call) const;
    void Update(float seconds);                  // advances the animation, even while the animator is disabled

    void SetAnimation(std::string_view name);    // replaces the animation; flags keep their values
    float speed = 1;
    bool isUnscaled = false;                     // ignores the time scale, so it keeps playing while the game is paused

    Event<std::string_view> stateExited;         // passes the name of the state

    void Describe(Fields& fields) override;

    Animator();
    ~Animator() override;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class Animators;
    struct Player;

    std::string animation;
    std::unique_ptr<Player> player;
    int runningIndex = -1;   // in Animators::running; -1 if disabled
};

}  // namespace Engine
