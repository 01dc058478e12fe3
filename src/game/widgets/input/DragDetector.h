#pragma once

#include <map>
#include <optional>
#include <vector>

#include "engine/core/Event.h"
#include "engine/core/Math.h"
#include "engine/input/Input.h"
#include "engine/scene/Component.h"
#include "game/foundation/commands/Holders.h"
#include "game/widgets/input/ButtonBlockManager.h"
#include "game/widgets/input/UiBlocker.h"

namespace Corvex::Zuzivaz {

class BaseUiPointerDetector;

enum class DragPhase { None, Started, Ongoing, Ended };
enum class DragDirection { None, Horizontal, Vertical };

struct DragEventArgs {
    float amount = 0;   // movement in this frame, in canvas units
    DragDirection direction = DragDirection::None;
    DragPhase phase = DragPhase::None;
};

// Reports how the player drags the screen with one finger. Each drag is either horizontal or vertical. During a drag, all buttons
// are blocked. As long as a token from SetActiveBlock() exists, the player can't drag, and a drag that is already running ends.
class DragDetector : public Engine::Component {
public:
    Engine::Event<const DragEventArgs&> inputDragged;

    [[nodiscard]] static CommandLibrary::Token SetActiveBlock(Popup::UiBlocker blocker);
    static bool IsBlockedBy(Popup::UiBlocker blocker) { return registeresBlockers[blocker].IsHeld(); }
    static bool GetPreventDragging();
    static bool IsDraggingHorizontal() { return isDraggingHorizontal; }
    // Returns true if a horizontal drag is running, or starts in this frame. During a horizontal drag, lists don't scroll.
    static bool HasHorizontalDrag();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override { activeDetector = this, direction = DragDirection::None; }
    void OnUpdate() override;
    void OnDisable() override { Reset(); }   // unblocks the buttons

private:
    bool IsScrollingAllowed(const Engine::Touch& touch) const;
    void Follow(const Engine::Touch& touch);
    bool HasPressedButton() const;
    void StartOrContinueDrag(const Engine::Touch& touch);
    void EndDrag();
    DragEventArgs Move(Engine::Vector2 pixels);
    static DragDirection FindDirection(Engine::Vector2 totalMovement, Engine::Vector2 latestMovement);
    void Reset();

    static std::map<Popup::UiBlocker, CommandLibrary::Holders> registeresBlockers;
    static bool isDraggingHorizontal;
    static Engine::Handle<DragDetector> activeDetector;   // the one that was enabled last

    std::vector<Engine::Handle<BaseUiPointerDetector>> blockers;   // areas where drags aren't allowed
    DragDirection direction = DragDirection::None;
    std::optional<ButtonHold> dragging;       // blocks all buttons during a drag; empty if there is none
    Engine::Vector2 totalMovement = {0, 0};   // canvas units since the touch began
    bool didButtonsWorkAtStart = false;       // whether buttons worked when the touch began
};

}  // namespace Corvex::Zuzivaz
