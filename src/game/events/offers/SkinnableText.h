#pragma once

#include <string>

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"

namespace Corvex {

// A text in the lettering of an offer's skin, which may have been downloaded. Without one it keeps its own.
class SkinnableText : public Engine::Component {
public:
    void Set(const std::string& letteringAddress, const std::string& text);
    void SetText(const std::string& text) { GetComponent<Engine::Text>()->SetText(text); }

private:
    std::string wantedAddress;   // what comes later than another wish is dropped
};

// The same for a picture.
void ShowSkinPicture(const Engine::Handle<Engine::Image>& image, const std::string& address);

}  // namespace Corvex
