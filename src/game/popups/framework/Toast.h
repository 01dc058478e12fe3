#pragma once

#include "engine/text/Text.h"

namespace Corvex::Popup {

// A short message that moves in from below, stays as long as it takes to read, and leaves at the top.
class Toast : public Engine::Component {
public:
    void Show(const std::string& text, int ignoreCharCount);   // replaces a toast that is still visible

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Text> toastText;
};

}  // namespace Corvex::Popup
