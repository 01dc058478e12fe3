#pragma once

#include <string>

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"

namespace Corvex {

// A text that uses a font style from an offer's skin. The style may have to be downloaded first. If
// the skin has none, the text keeps the style from the template. Each object belongs to one offer, and never changes its skin.
class SkinnableText : public Engine::Component {
public:
    void Set(const std::string& fontStyleAddress, const std::string& text);
    void SetText(const std::string& text) { GetComponent<Engine::Text>()->SetText(text); }
};

// Shows a picture from an offer's skin. It may have to be downloaded first. If the skin
// has none, the image keeps the picture from the template.
void ShowSkinPicture(const Engine::Handle<Engine::Image>& image, const std::string& address);

}  // namespace Corvex
