#pragma once

#include "engine/ui/InputField.h"

namespace Corvex::Zuzivaz {

// Templates create this class for <InputField/>. While the field is pressed, the player can't drag the page below.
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
