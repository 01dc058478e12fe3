#include "game/lessons/Lesson.h"

namespace Corvex {

namespace {

constexpr int patience = 180;   // frames

}  // namespace

Lesson::CommandEnumerator Lesson::ShowPopupAndWaitForAnyTouch(FTUEPopupData data) {
    data.showTapToContinue = true;
    if (data.withMask) overlay.Darken(true);
    co_yield ShowPopupAndWaitForAnimateIn(std::move(data));
    co_yield HighlightObjectAndWaitForAnyTouch(nullptr);
    co_yield HidePopupAndWaitFor();
}

Lesson::CommandEnumerator Lesson::WaitForInterceptionButton(Handle<Engine::Button> target, Objects highlightables) {
    const auto isClicked = std::make_shared<bool>(false);
    const auto token = target->clicked.Add([isClicked] { *isClicked = true; });
    const Scope listening([target, token] {
        if (target) target->clicked.Remove(token);
    });
    overlay.Darken(true);
    overlay.Lift(highlightables);
    overlay.Lift({target->GetObject()});
    overlay.SetTarget(target->GetObject());
    co_yield WaitForClick(target->GetObject(), isClicked);
    overlay.Darken(false);
}

Lesson::CommandEnumerator Lesson::WaitForInterceptionToggle(Handle<Engine::Toggle> target) {
    const auto isClicked = std::make_shared<bool>(false);
    const auto token = target->changed.Add([isClicked](bool) { *isClicked = true; });
    const Scope listening([target, token] {
        if (target) target->changed.Remove(token);
    });
    overlay.Darken(true);
    overlay.Lift({target->GetObject()});
    overlay.SetTarget(target->GetObject());
    co_yield WaitForClick(target->GetObject(), isClicked);
    overlay.Darken(false);
}

// None: there is only something to read.
Lesson::CommandEnumerator Lesson::HighlightObjectAndWaitForAnyTouch(Object object) {
    const auto isClicked = std::make_shared<bool>(false);
    if (object) {
        overlay.Darken(true);
        overlay.Lift({object});
    }
    const auto anywhere = overlay.AwaitAnyTouch();
    const auto token = anywhere->clicked.Add([isClicked] { *isClicked = true; });
    const Scope listening([anywhere, token] {
        if (anywhere) anywhere->clicked.Remove(token);
    });
    co_yield WaitForClick(anywhere->GetObject(), isClicked);
    overlay.Darken(false);
}

Lesson::CommandEnumerator Lesson::WaitForClick(Object target, std::shared_ptr<bool> isClicked) {
    for (int missing = 0; !*isClicked; co_yield nullptr) {
        missing = target && target->IsActive() ? 0 : missing + 1;
        if (!target || missing > patience) throw std::runtime_error("what it points at has gone");
    }
    overlay.StopWaiting();
}

Lesson::Command Lesson::WaitForEvent(FTUEGameState state) {
    return Commands::WaitWhile([this, state] {
        while (!events.empty()) {
            const FTUEGameState next = events.front();
            events.pop_front();
            if (next == state) return false;
        }
        return true;
    });
}

Lesson::Command Lesson::WaitUntil(std::function<bool()> isThere) {
    return [isThere = std::move(isThere), frames = 0](double&) mutable {
        if (isThere()) return true;
        if (++frames > patience) throw std::runtime_error("the screen that it waits for didn't open");
        return false;
    };
}

}  // namespace Corvex
