#pragma once

#include <vector>

#include "engine/animation/Animator.h"

namespace Corvex {

// The snow globe that grows with each retry of a level, and is lost with it.
class SnowGlobeItem : public Engine::Component {
public:
    // How it looks after so many retries, or after any that has no look of its own.
    struct GlobeItem {
        bool isDefault = false;
        int retryCount = 0;
        std::vector<Engine::Handle<Engine::SceneObject>> globeGOs;

        void Describe(Engine::Fields& fields);
    };

    bool IsRetryCountSupported(int retryCount) const { return FindItem(retryCount) != nullptr; }
    void UpdateGlobe(int retryCount);   // and rest

    void PlayObtain() { Play("Obtain"); }
    void PlayMenu() { Play("Increase"); }
    void PlayFallToZero() { Play("Decrease"); }
    void PlayLose() { Play("SnowGlobeLost"); }
    void ResetContent() { Play("SnowGlobeLost", 0); }   // holds it in the first moment of that

    void Describe(Engine::Fields& fields) override;

private:
    const GlobeItem* FindItem(int retryCount) const;
    void Play(std::string_view state, float speed = 1);

    std::vector<GlobeItem> globeItems;
    Engine::Handle<Engine::Animator> globeAnimator;
};

}  // namespace Corvex
