#pragma once

#include "engine/text/Text.h"
#include "game/widgets/text/AddressablesFontStylesFallbackManager.h"

namespace Corvex::UI {

// Gives a text the font for `styleToUse`.
class TextMaterialAssigner : public Engine::Component {
public:
    std::string GetFontMaterial() const;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnStart() override { text->SetFont(GetFontMaterial()); }

private:
    CustomFontStyles styleToUse = CustomFontStyles::Default;
    Engine::Handle<Engine::Text> text;
};

}  // namespace Corvex::UI
