#pragma once

#include "engine/text/Text.h"

namespace Corvex::Popup {

// A short message that rises from below, stays as long as it takes to read, and leaves upwards.
class Toast : public Engine::Component {
public:
    void Show(const std::string& text, int ignoreCharCount);   // in place of the one that is on its way

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Text> toastText;
};

}  // namespace Corvex::Popup
