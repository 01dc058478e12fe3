#pragma once

#include "engine/ui/InputField.h"

namespace Corvex::Zuzivaz {

// What templates get when they say <InputField/>. While it is pressed, the page below can't be dragged.
class InputField : public Engine::InputField {
public:
    void OnPointerDown(const Engine::PointerEvent& event) override;
    void OnPointerUp(const Engine::PointerEvent& event) override;
    void OnPointerClick(const Engine::PointerEvent& event) override;

protected:
    void OnDisable() override;

private:
    void SetTouched(bool touched);

    bool isTouched = false;
};

}  // namespace Corvex::Zuzivaz
