#include "game/popups/rewards/AddedLabel.h"

#include "game/foundation/commands/Commands.h"

namespace Corvex {

using CommandLibrary::CommandDelegate;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using Engine::Vector3;

// Animates a label such as "+ 25" next to a counter that has just grown. The label rises a little, and then falls and fades out.
CommandDelegate ShowAddedLabel(Engine::Handle<Engine::Text> label, Vector3 restPlace,
                               CommandLibrary::CommandDo onShown) {
    const auto moveTo = [=](float heightAboveRest, double duration, CommandLibrary::CommandEase ease) {
        const Vector3 place = restPlace + Vector3(0, heightAboveRest, 0);
        return Commands::MoveTo(label, place, duration, std::move(ease), /*isLocalSpace=*/true);
    };
    return Commands::Sequence(
        Commands::Do([=] {
            label->SetAlpha(0);
            label->GetTransform().SetLocalPosition(restPlace);
            label->GetTransform().SetLocalScale({1, 1, 1});
        }),
        Commands::WaitForSeconds(0.2), Commands::Do([=] {
            label->SetAlpha(1);
            if (onShown) onShown();
        }),
        Commands::Parallel(
            Commands::Sequence(moveTo(5, 0.4, Ease::OutSin()), moveTo(-15, 0.4, Ease::InSin()), moveTo(-150, 1, {})),
            Commands::Sequence(Commands::ScaleTo(label, 1.4f, 0.4, Ease::InSin()),
                               Commands::ScaleTo(label, 1.2f, 1, Ease::InSin())),
            Commands::Delayed(0.4, Commands::AlphaTo(label, 0, 1, Ease::InSin()))));
}

}  // namespace Corvex
