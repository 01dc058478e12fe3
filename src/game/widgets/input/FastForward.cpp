#include "game/widgets/input/FastForward.h"

#include <algorithm>
#include <vector>

#include "engine/core/Clock.h"
#include "engine/input/Input.h"
#include "engine/scene/World.h"
#include "game/foundation/extensions/TimeHelper.h"

namespace Corvex {
namespace {

constexpr float speed = 25;   // an animation of 5 seconds then takes 12 frames

class Watch {
public:
    explicit Watch(std::function<bool()> isWatched) : isWatched(std::move(isWatched)) { all.push_back(this); }
    ~Watch() {
        std::erase(all, this);
        Engine::World::Get().inputPhase.Remove(token);
        SetFastForwarding(false);
    }
    Watch(const Watch&) = delete;

    void Look() {
        const bool isTapped = std::ranges::any_of(Engine::Input::GetTouches(), [](const Engine::Touch& touch) {
            return touch.phase == Engine::TouchPhase::Began;
        });
        SetFastForwarding((isFastForwarding || isTapped) && isWatched());
    }
    void Check() { SetFastForwarding(isFastForwarding && isWatched()); }

    Engine::Event<>::Token token = 0;
    static inline std::vector<Watch*> all;

private:
    void SetFastForwarding(bool isOn) {
        if (std::exchange(isFastForwarding, isOn) == isOn) return;
        fastForwardCount += isOn ? 1 : -1;
        Engine::Clock::SetScale(TimeHelper::GetBaseScale() * (fastForwardCount > 0 ? speed : 1));
    }

    std::function<bool()> isWatched;
    bool isFastForwarding = false;
    static inline int fastForwardCount = 0;   // number of watches that are speeding up time
};

}  // namespace

CommandLibrary::Token FastForward::Offer(std::function<bool()> isWatched) {
    const auto watch = std::make_shared<Watch>(std::move(isWatched));
    watch->token = Engine::World::Get().inputPhase.Add([weak = std::weak_ptr(watch)] {
        if (const auto self = weak.lock()) self->Look();
    });
    return watch;
}

bool FastForward::IsOffered() { return !Watch::all.empty(); }

void FastForward::Check() {
    for (Watch* watch : Watch::all) watch->Check();
}

}  // namespace Corvex
