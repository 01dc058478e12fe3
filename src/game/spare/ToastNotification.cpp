#include "game/spare/ToastNotification.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

using Engine::Clock;

REGISTER_COMPONENT(ToastNotification)

void ToastNotification::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, toastHeight, yPadding); }

// Shows a short message above the earlier ones, for at least 1.5 seconds.
void ToastNotification::DisplayToast(const std::string& message, double displayDuration) {
    constexpr double minDuration = 1.5;
    auto& label = Engine::SceneObject::Create("Toast", &GetObject()).AddComponent<Engine::Text>();
    label.SetPlainText(message);
    label.wraps = false;
    label.GetTransform().SetAnchors({0.5f, 0}, {0.5f, 0});
    label.GetTransform().SetPivot({0.5f, 0});
    toastMessages.push_back({&label, Clock::GetTime(), std::max(displayDuration, minDuration)});
    OnUpdate();   // puts the new message in its place at once
}

// Short messages to the player are shown above each other at the bottom of the screen. They fade out slowly. When one has
// disappeared, the messages above it move down.
void ToastNotification::OnUpdate() {
    const auto getFadedShare = [](const ToastMessage& toast) {   // 0 for a new message, 1 when it has disappeared
        return (Clock::GetTime() - toast.startTime) / toast.displayDuration;
    };
    const auto isOver = [&](const ToastMessage& toast) { return getFadedShare(toast) >= 1; };
    for (const ToastMessage& toast : toastMessages) {
        if (isOver(toast)) toast.label->GetObject().Destroy();
    }
    std::erase_if(toastMessages, isOver);

    float height = 0;
    for (const ToastMessage& toast : toastMessages) {
        toast.label->GetTransform().SetAnchoredPosition({0, height});
        toast.label->SetAlpha(1 - static_cast<float>(getFadedShare(toast)));
        height += toastHeight + yPadding;
    }
}
