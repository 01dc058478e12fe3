#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "game/widgets/input/ButtonTag.h"

namespace Corvex::Zuzivaz {

// Prevents accidental double taps. Each click blocks all buttons for 0.2 seconds. Code that moves the
// screen blocks all buttons until the movement has ended. Buttons with a certain tag can be excluded. Each
// button calls IsBlocked() before it handles a click.
class ButtonBlockManager : public Engine::Component {
public:
    void BlockButtons(bool keepBlocked, UI::ButtonTag exclude);
    void UnBlockButtons();   // unblocks all buttons after 0.2 seconds; until then, even excluded buttons are blocked

    // Call this when the player presses or releases a text field. While it is pressed, the page below can't be dragged.
    void MarkButtonInteraction(bool interacting);

    static bool GetButtonsBlocked() { return buttonsBlocked; }
    static UI::ButtonTag GetExcludeTag() { return excludeTag; }
    static bool IsBlocked(UI::ButtonTag tag) {   // buttons with the tag `None` are never excluded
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

// Blocks all buttons except those with the tag `exclude`, as long as any ButtonHold exists.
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
