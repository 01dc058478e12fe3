#pragma once

#include <map>

#include "engine/text/Text.h"
#include "game/foundation/commands/OnHold.h"
#include "game/popups/rewards/IHeartsCounter.h"
#include "game/widgets/buttons/Button.h"

namespace Corvex::Zuzivaz {

// The lives counter: how many the player has, and when the next one comes. It follows the player's state by itself, and tells
// what has arrived.
class InterfaceHearts : public Engine::Component, public IHeartsCounter {
public:
    CommandLibrary::Token Hold(GoodType type, int amount) override { return onHold[type].Hold(amount); }
    int GetOnHold(GoodType type);

    static inline Engine::Event<> heartsTapped;   // the player wants some

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void OnDisable() override;

private:
    void ActivateAddedText(int amount, bool isTime);   // lives, or seconds of unlimited ones
    void Show(const std::string& amount, const std::string& nextIn);

    Engine::Handle<Engine::Text> heartsAmountTextField, heartsNextInTextField;
    Engine::Handle<Engine::Text> addedTimeText;   // may be missing
    Engine::Handle<UI::Button> heartButton;
    std::map<GoodType, CommandLibrary::OnHold> onHold;
    int livesOnHold = 0, minutesOnHold = 0;
    Engine::Vector3 baseAddedPos = {0, 0, 0};
    Engine::RunningRoutine addedTextRoutine;
};

}  // namespace Corvex::Zuzivaz
