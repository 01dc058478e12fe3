#include "game/spare/ToastNotification.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

using Engine::Clock;

REGISTER_COMPONENT(ToastNotification)

void ToastNotification::Describe(Engine::Fields& fields) { AUTHORED(fields, toastHeight, yPadding); }

void ToastNotification::DisplayToast(const std::string& message, double displayDuration) {
    constexpr double minDuration = 1.5;
    auto& label = Engine::SceneObject::Create("Toast", &GetObject()).AddComponent<Engine::Text>();
    label.SetPlainText(message);
    label.wraps = false;
    label.GetTransform().SetAnchors({0.5f, 0}, {0.5f, 0});
    label.GetTransform().SetPivot({0.5f, 0});
    toastMessages.push_back({&label, Clock::GetTime(), std::max(displayDuration, minDuration)});
    OnUpdate();
}

void ToastNotification::OnUpdate() {
    const auto getAge = [](const ToastMessage& toast) { return (Clock::GetTime() - toast.startTime) / toast.displayDuration; };
    std::erase_if(toastMessages, [&](const ToastMessage& toast) {
        if (getAge(toast) < 1) return false;
        toast.label->GetObject().Destroy();
        return true;
    });
    float height = 0;
    for (const ToastMessage& toast : toastMessages) {
        toast.label->GetTransform().SetAnchoredPosition({0, height});
        toast.label->SetAlpha(1 - static_cast<float>(std::max(getAge(toast), 0.0)));
        height += toastHeight + yPadding;
    }
}
