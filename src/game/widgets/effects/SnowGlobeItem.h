#pragma once

#include <vector>

#include "engine/animation/Animator.h"

namespace Corvex {

// A snow globe that shows how much the first win of a level is worth in the tournament of first wins. It loses value with each
// retry: it is golden at first, then silver, then made of wood.
class SnowGlobeItem : public Engine::Component {
public:
    // The globe's look after `retryCount` retries. The default look is for all other numbers of retries.
    struct GlobeItem {
        bool isDefault = false;
        int retryCount = 0;
        std::vector<Engine::Handle<Engine::SceneObject>> globeGOs;

        void Describe(Engine::Fields& fields);
    };

    bool HasLookFor(int retryCount) const { return FindItem(retryCount) != nullptr; }
    void UpdateGlobe(int retryCount);   // also plays the idle animation

    void PlayObtain() { Play("Obtain"); }
    void PlayMenu() { Play("Increase"); }
    void PlayFallToZero() { Play("Decrease"); }
    void PlayLose() { Play("SnowGlobeLost"); }
    void ResetContent() { Play("SnowGlobeLost", 0); }   // shows the first frame of "SnowGlobeLost"

    void Describe(Engine::Fields& fields) override;

private:
    const GlobeItem* FindItem(int retryCount) const;
    void Play(std::string_view state, float speed = 1);

    std::vector<GlobeItem> globeItems;
    Engine::Handle<Engine::Animator> globeAnimator;
};

}  // namespace Corvex
