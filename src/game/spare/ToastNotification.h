#pragma once

#include <string>
#include <vector>

#include "engine/text/Text.h"

// Shows short messages above each other at the bottom of the screen. Each message fades out.
class ToastNotification : public Engine::Component {
public:
    void DisplayToast(const std::string& message, double displayDuration);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnUpdate() override;

private:
    struct ToastMessage {
        Engine::Handle<Engine::Text> label;
        double startTime = 0, displayDuration = 0;
    };

    std::vector<ToastMessage> toastMessages;   // the oldest first
    float toastHeight = 60, yPadding = -20;
};
