#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "game/widgets/input/ButtonTag.h"

namespace Corvex::Zuzivaz {

// Keeps one touch from doing two things. Every click blocks all buttons for a moment, and whatever moves the screen holds
// them blocked until it is done. Buttons ask this themselves, and one tag of them may be exempt.
class ButtonBlockManager : public Engine::Component {
public:
    void BlockButtons(bool keepBlocked, UI::ButtonTag exclude);
    void UnBlockButtons();   // after a moment, in which none is exempt

    // A text field is being pressed, which must not drag the page below it.
    void MarkButtonInteraction(bool interacting);

    static bool GetButtonsBlocked() { return buttonsBlocked; }
    static UI::ButtonTag GetExcludeTag() { return excludeTag; }
    static bool IsBlocked(UI::ButtonTag tag) {   // "None" is never exempt
        return buttonsBlocked && (tag == UI::ButtonTag::None || tag != excludeTag);
    }
    static bool IsUserInteracting() { return isInteracting; }

    static Engine::Event<> buttonInteractingStarted, buttonInteractingEnded;

protected:
    void OnDestroy() override;

private:
    Engine::Routine Release();

    static bool buttonsBlocked, isInteracting;
    static UI::ButtonTag excludeTag;
};

// Holds all buttons blocked for as long as it lives, or another one does, but for those that are exempt.
class ButtonHold {
public:
    explicit ButtonHold(UI::ButtonTag exclude = UI::ButtonTag::None);
    ButtonHold(const ButtonHold&) = delete;
    ButtonHold& operator=(const ButtonHold&) = delete;
    ~ButtonHold();

private:
    static int count;
};

}  // namespace Corvex::Zuzivaz
