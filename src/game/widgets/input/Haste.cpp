#include "game/widgets/input/Haste.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/input/Input.h"
#include "engine/scene/World.h"
#include "game/foundation/extensions/TimeHelper.h"

namespace Corvex {
namespace {

constexpr float speed = 25;   // five seconds take twelve frames

class Watch {
public:
    explicit Watch(std::function<bool()> isWatched) : isWatched(std::move(isWatched)) { ++count; }
    ~Watch() {
        --count;
        Engine::World::Get().inputPhase.Remove(token);
        SetHurried(false);
    }
    Watch(const Watch&) = delete;

    void Look() {
        const bool isTapped = std::ranges::any_of(Engine::Input::GetTouches(), [](const Engine::Touch& touch) {
            return touch.phase == Engine::TouchPhase::Began;
        });
        SetHurried((isHurried || isTapped) && isWatched());
    }

    Engine::Event<>::Token token = 0;
    static inline int count = 0;

private:
    void SetHurried(bool hurries) {
        if (std::exchange(isHurried, hurries) == hurries) return;
        hurriedCount += hurries ? 1 : -1;
        Engine::Clock::SetScale(TimeHelper::GetBaseScale() * (hurriedCount > 0 ? speed : 1));
    }

    std::function<bool()> isWatched;
    bool isHurried = false;
    static inline int hurriedCount = 0;   // goods may fly within a show
};

}  // namespace

CommandLibrary::Token Haste::Offer(std::function<bool()> isWatched) {
    const auto watch = std::make_shared<Watch>(std::move(isWatched));
    watch->token = Engine::World::Get().inputPhase.Add([weak = std::weak_ptr(watch)] {
        if (const auto self = weak.lock()) self->Look();
    });
    return watch;
}

bool Haste::IsOffered() { return Watch::count > 0; }

}  // namespace Corvex
