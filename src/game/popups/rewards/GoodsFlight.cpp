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

// Moves a good to its counter. If the current screen has no counter for this good, the good shrinks and disappears instead.
CommandEnumerator GoodsFlight::Fly(Passenger passenger, double delay) {
    Engine::Transform& place = passenger.reward->GetTransform();
    const Vector3 size = place.GetLocalScale();
    co_yield Commands::WaitForSeconds(delay);
    const IconType type = passenger.reward->GetIconType();
    if (GoodsCounter::Find(type)) {
        const Ref<Vector3> end([type, place = Handle(&place)] {   // the counter may be replaced during the flight
            const auto counter = GoodsCounter::Find(type);
            return counter ? counter->GetPlace() : place->GetPosition();
        }, /*setter=*/[](Vector3) {});   // never called, because only the good moves
        co_yield Commands::Parallel(Commands::MoveTo(place, end, flightDuration, Ease::InBack()),
                                    Commands::ScaleTo(place, size * 0.6f, flightDuration, Ease::InSin()));
        if (const auto counter = GoodsCounter::Find(type)) counter->Pulse();
        co_yield Commands::PlayAudio(SoundEffectType::MainScreenReward_AdditionalLand);
    } else {
        co_yield Commands::ScaleTo(place, 0, flightDuration / 2, Ease::InBack());
    }
    place.GetObject().Destroy();
    co_yield Commands::WaitWhile([type] {   // until the counter is visible, so that the player sees it count up
        const auto counter = GoodsCounter::Find(type);
        return counter && !counter->IsSeen();
    });
    // Until now, a token in `passenger` has kept the good out of the counter. It is released here, so the counter now counts up.
}

}  // namespace Corvex
