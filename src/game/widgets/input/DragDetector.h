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
    float amount = 0;   // canvas units in this frame, along the direction
    DragDirection direction = DragDirection::None;
    DragPhase phase = DragPhase::None;
};

// Tells how one finger drags the screen: in a direction that is settled when the drag starts. It holds all buttons blocked
// meanwhile. None starts while anybody else has the screen, and one under way ends. So this knows who has it: each keeps a token.
class DragDetector : public Engine::Component {
public:
    Engine::Event<const DragEventArgs&> inputDragged;

    [[nodiscard]] static CommandLibrary::Token SetActiveBlock(Popup::UiBlocker blocker);
    static bool IsBlockedBy(Popup::UiBlocker blocker) { return registeresBlockers[blocker].IsHeld(); }
    static bool GetPreventDragging();
    static bool IsDraggingHorizontal() { return isDraggingHorizontal; }
    static bool TakesFinger();   // sideways, from this frame on: for lists, which hear of its way first

    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override { current = this, direction = DragDirection::None; }
    void OnUpdate() override;
    void OnDisable() override { End(); }   // or the buttons would stay blocked

private:
    bool IsScrollingAllowed(const Engine::Touch& touch) const;
    void Follow(const Engine::Touch& touch);
    void Move(Engine::Vector2 pixels, DragEventArgs& args);
    DragDirection Settle(Engine::Vector2 delta) const;   // none yet, if it hasn't gone far enough
    void End();

    static std::map<Popup::UiBlocker, CommandLibrary::Holders> registeresBlockers;
    static bool isDraggingHorizontal;
    static Engine::Handle<DragDetector> current;

    std::vector<Engine::Handle<BaseUiPointerDetector>> blockers;   // where no drag may run
    DragDirection direction = DragDirection::None;
    std::optional<ButtonHold> dragging;
    Engine::Vector2 dragDelta = {0, 0};   // canvas units since the touch began
    bool couldTap = false;                // a button, when it began
};

}  // namespace Corvex::Zuzivaz
