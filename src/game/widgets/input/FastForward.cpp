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

bool HasTouchBegun() {
    return std::ranges::any_of(Engine::Input::GetTouches(),
                               [](const Engine::Touch& touch) { return touch.phase == Engine::TouchPhase::Began; });
}

// Belongs to one token from FastForward::Offer(). Time runs fast while at least one of the existing objects is fast-forwarding.
class FastForwardOffer {
public:
    explicit FastForwardOffer(std::function<bool()> isWatched) : isWatched(std::move(isWatched)) { all.push_back(this); }
    ~FastForwardOffer() {
        std::erase(all, this);
        Engine::World::Get().inputPhase.Remove(token);
        SetFastForwarding(false);
    }
    FastForwardOffer(const FastForwardOffer&) = delete;

    // A tap starts fast-forwarding. It goes on until the player can't see the animation any more.
    void Update(bool isTapped) { SetFastForwarding((isFastForwarding || isTapped) && isWatched()); }

    Engine::Event<>::Token token = 0;
    static inline std::vector<FastForwardOffer*> all;

private:
    // The player may skip several animations at once. They share the clock, so it runs fast until the last of them is over.
    void SetFastForwarding(bool isOn) {
        if (isFastForwarding == isOn) return;
        isFastForwarding = isOn;
        runningCount += isOn ? 1 : -1;
        const bool isAnyRunning = runningCount > 0;
        Engine::Clock::SetScale(TimeHelper::GetBaseScale() * (isAnyRunning ? speed : 1));
    }

    std::function<bool()> isWatched;
    bool isFastForwarding = false;
    static inline int runningCount = 0;   // number of objects for which isFastForwarding is true
};

}  // namespace

// Lets the player skip an animation: a tap makes time run faster, and so does the phone's back button, because most popups only
// close when their animation is over. The caller keeps the returned token as long as the animation runs. `isWatched` returns false
// when the player can't see the animation any more, for example because a popup covers it. Then the speed is normal again.
CommandLibrary::Token FastForward::Offer(std::function<bool()> isWatched) {
    const auto offer = std::make_shared<FastForwardOffer>(std::move(isWatched));
    const std::weak_ptr weakOffer = offer;   // a shared pointer in the next line would keep the offer forever
    offer->token = Engine::World::Get().inputPhase.Add([weakOffer] {   // called at the beginning of each frame
        const bool isTapped = HasTouchBegun() || Engine::Input::IsBackPressed();
        if (const auto currentOffer = weakOffer.lock()) currentOffer->Update(isTapped);
    });
    return offer;
}

bool FastForward::IsOffered() { return !FastForwardOffer::all.empty(); }

void FastForward::StopIfCovered() {
    for (FastForwardOffer* offered : FastForwardOffer::all) offered->Update(/*isTapped=*/false);
}

}  // namespace Corvex
