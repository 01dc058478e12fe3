#include "game/popups/rewards/AddedLabel.h"

#include "game/foundation/commands/Commands.h"

namespace Corvex {

using CommandLibrary::CommandDelegate;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using Engine::Vector3;

// Animates a label such as "+ 25" next to a counter that has just grown. The label rises a little, and then falls and fades out.
// `restPlace` is where it begins.
CommandDelegate ShowAddedLabel(Engine::Handle<Engine::Text> label, Vector3 restPlace,
                               CommandLibrary::CommandDo onShown) {
    const auto reset = [=] {   // the last animation has left the label somewhere else
        label->SetAlpha(0);
        label->GetTransform().SetLocalPosition(restPlace);
        label->GetTransform().SetLocalScale({1, 1, 1});
    };
    const auto show = [=] {
        label->SetAlpha(1);
        if (onShown) onShown();
    };
    const auto moveTo = [=](float heightAboveRest, double duration, CommandLibrary::CommandEase ease) {
        const Vector3 place = restPlace + Vector3(0, heightAboveRest, 0);
        return Commands::MoveTo(label, place, duration, std::move(ease), /*isLocalSpace=*/true);
    };
    const auto riseAndFall =
        Commands::Sequence(moveTo(5, 0.4, Ease::OutSin()), moveTo(-15, 0.4, Ease::InSin()), moveTo(-150, 1, {}));
    const auto changeSize = Commands::Sequence(Commands::ScaleTo(label, 1.4f, 0.4, Ease::InSin()),
                                               Commands::ScaleTo(label, 1.2f, 1, Ease::InSin()));
    const auto fadeOut = Commands::Delayed(0.4, Commands::AlphaTo(label, 0, 1, Ease::InSin()));
    return Commands::Sequence(Commands::Do(reset), Commands::WaitForSeconds(0.2), Commands::Do(show),
                              Commands::Parallel(riseAndFall, changeSize, fadeOut));
}

}  // namespace Corvex
