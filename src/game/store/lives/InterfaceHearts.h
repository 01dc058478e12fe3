#pragma once

#include "engine/text/Text.h"
#include "game/popups/rewards/IHeartsCounter.h"
#include "game/widgets/buttons/Button.h"

namespace Corvex::Zuzivaz {

// The lives counter: how many the player has, and when the next one comes. It follows the player's state by itself. While
// lives fly to it, whoever lets them fly keeps the old numbers shown, and calls ActivateAddedText as they arrive.
class InterfaceHearts : public Engine::Component, public IHeartsCounter {
public:
    void HeartForceShown(int hearts) override { heartForceShown = hearts; }
    void UnlimitedForSecondsForceShown(double seconds) override { unlimitedForSecondsForceShown = seconds; }
    void ActivateAddedText(int amount, bool isTime) override;   // lives, or seconds of unlimited ones

    static inline Engine::Event<> heartsTapped;   // the player wants some

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void OnDisable() override;

private:
    void LeaveOutExpected();   // what a gift has shown, and flies here
    void Show(const std::string& amount, const std::string& nextIn);

    Engine::Handle<Engine::Text> heartsAmountTextField, heartsNextInTextField;
    Engine::Handle<Engine::Text> addedTimeText;   // may be missing
    Engine::Handle<UI::Button> heartButton;
    int heartForceShown = -1;                    // -1: what the player has
    double unlimitedForSecondsForceShown = -1;   // likewise; 0: as if none were unlimited
    int expectedLives = 0, expectedMinutes = 0;
    Engine::Vector3 baseAddedPos = {0, 0, 0};
    Engine::RunningRoutine addedTextRoutine;
};

}  // namespace Corvex::Zuzivaz
