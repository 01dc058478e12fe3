#include "game/popups/rewards/GoodsFlight.h"

#include "engine/scene/ComponentTypes.h"
#include "game/foundation/commands/Commands.h"
#include "game/popups/rewards/GoodsCounter.h"
#include "game/popups/rewards/InterfaceReward.h"
#include "game/words/SoundEffectType.h"

namespace Corvex {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using CommandLibrary::Ref;
using Engine::Handle;
using Engine::Vector3;

REGISTER_COMPONENT(GoodsFlight)

namespace {

constexpr double firstDelay = 0.3, betweenGoods = 0.12;
constexpr double flightDuration = 0.55;

// Returns the target for a good that flies to its counter. The counter can move or be replaced during the flight, so the result
// isn't a fixed position: it is read again in each frame. If the counter disappears, the good stays where it is.
Ref<Vector3> GetPlaceOfCounter(IconType type, Engine::Transform& good) {
    const auto getPlace = [type, good = Handle(&good)] {
        const auto counter = GoodsCounter::Find(type);
        return counter ? counter->GetPlace() : good->GetPosition();
    };
    const auto ignore = [](Vector3) {};   // a Ref also needs a function that changes the value, but nobody calls it here
    return {getPlace, ignore};
}

}  // namespace

bool GoodsFlight::IsUnderWay() { return instance && instance->GetTransform().GetChildCount() > 0; }
bool GoodsFlight::IsWatched() { return IsUnderWay() || GoodsCounter::IsAnyCounting(); }

// Lets goods leave their popup one after another. They are moved to an object that stays visible when the popup closes.
void GoodsFlight::Begin(const std::vector<Passenger>& passengers) {
    if (!instance) return;
    double delay = firstDelay;
    for (const Passenger& passenger : passengers) {
        passenger.reward->GetTransform().SetParent(&instance->GetTransform());
        const auto removeAfterError = [reward = passenger.reward] {   // without an error, Fly() removes it
            if (reward) reward->GetObject().Destroy();
        };
        Commands::RunOn(Commands::Try(instance->Fly(passenger, delay), removeAfterError), *instance);
        delay += betweenGoods;
    }
}

// Called for each good when the player closes the popup with a gift. Moves the good to its counter on the screen behind the popup:
// gold, for example, to the number that shows how much gold the player has. `passenger` holds a token, because of which the counter
// leaves out the good until this function ends.
CommandEnumerator GoodsFlight::Fly(Passenger passenger, double delay) {
    Engine::Transform& good = passenger.reward->GetTransform();
    const Vector3 size = good.GetLocalScale();
    co_yield Commands::WaitForSeconds(delay);
    const IconType type = passenger.reward->GetIconType();
    if (GoodsCounter::Find(type)) {
        co_yield Commands::Parallel(Commands::MoveTo(good, GetPlaceOfCounter(type, good), flightDuration, Ease::InBack()),
                                    Commands::ScaleTo(good, size * 0.6f, flightDuration, Ease::InSin()));
        if (const auto counter = GoodsCounter::Find(type)) counter->Pulse();
        co_yield Commands::PlayAudio(SoundEffectType::MainScreenReward_AdditionalLand);
    } else {   // the screen has no counter for this good, so it shrinks and disappears
        co_yield Commands::ScaleTo(good, 0, flightDuration / 2, Ease::InBack());
    }
    good.GetObject().Destroy();
    co_yield Commands::WaitWhile([type] {   // until the counter is visible, so that the player sees it count up
        const auto counter = GoodsCounter::Find(type);
        return counter && !counter->IsSeen();
    });
}

}  // namespace Corvex
