#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Event.h"
#include "engine/scene/Component.h"

namespace Engine {

struct Animation;   // a file of assets/animations: clips, states, and what leads from one to another

// Moves described fields of its tree by authored clips. A state plays a clip; triggers and flags lead from state to
// state; a clip's events call methods of the components on this object.
class Animator : public Component {
public:
    void Play(std::string_view state, float normalizedTime = 0);
    void CrossFade(std::string_view state, float seconds);
    void Rewind();                               // to the beginning of the first state
    void SetLoops(bool loops);                   // the state that plays, whatever its clip says
    void SetTrigger(std::string_view name);
    void ResetTrigger(std::string_view name);
    void SetBool(std::string_view name, bool value);
    bool GetBool(std::string_view name) const;
    void SetInteger(std::string_view name, int value);
    int GetInteger(std::string_view name) const;

    std::string_view GetState() const;
    float GetNormalizedTime() const;             // whole part: times that a looping clip has run
    bool IsInTransition() const;
    float GetClipLength(std::string_view name) const;   // of the first clip whose name contains it; 0 if none does
    bool HasEvent(std::string_view clip, std::string_view call) const;   // whoever waits for one asks this first
    void Update(float seconds);                  // moves it at once, also while disabled

    void SetAnimation(std::string_view name);    // another file's clips and states
    float speed = 1;
    bool isUnscaled = false;                     // runs on while the game's time stands still

    Event<std::string_view> stateExited;         // with the state's name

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
    int place = -1;   // among all that are enabled
};

}  // namespace Engine
