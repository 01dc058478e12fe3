#pragma once

#include <map>

#include "engine/text/Text.h"
#include "game/foundation/commands/PendingAmount.h"
#include "game/popups/rewards/IHeartsCounter.h"
#include "game/widgets/buttons/Button.h"

namespace Corvex::Zuzivaz {

// The counter for lives. It shows how many lives the player has, and how long it takes until they get the
// next one. When the player gets lives, it also shows how many.
class InterfaceHearts : public Engine::Component, public IHeartsCounter {
public:
    CommandLibrary::Token Hold(GoodType type, int amount) override { return onHold[type].Hold(amount); }
    int GetOnHold(GoodType type);   // lives, or minutes with unlimited lives, that the counter doesn't include yet

    static inline Engine::Event<> heartsTapped;   // the player has tapped the counter

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void OnDisable() override;

private:
    void ActivateAddedText(int amount, bool isTime);   // `amount` is in lives, or in seconds if `isTime` is true
    void Show(const std::string& amount, const std::string& nextIn);

    Engine::Handle<Engine::Text> heartsAmountTextField, heartsNextInTextField;
    Engine::Handle<Engine::Text> addedTimeText;   // may be null
    Engine::Handle<UI::Button> heartButton;
    std::map<GoodType, CommandLibrary::PendingAmount> onHold;
    int lastLivesOnHold = 0, lastMinutesOnHold = 0;   // results of GetOnHold() in the last frame
    Engine::Vector3 baseAddedPos = {0, 0, 0};
    Engine::RunningRoutine addedTextRoutine;
};

}  // namespace Corvex::Zuzivaz
