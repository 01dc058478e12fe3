#pragma once

#include <string>
#include <vector>

#include "engine/scene/Component.h"

namespace Corvex {

enum class CustomFontStyles {
    Default,
    GenericOffer,
    PriceNow,
    Bonus,
    GoldRushOffer,
    MassiveChestOffer,
    NeonOffer,
    ShowtimeOffer,
};

// Returns font styles for texts of downloaded content. The styles are part of the game, in assets/fonts.
class AddressablesFontStylesFallbackManager : public Engine::Component {
public:
    std::string GetMaterial(CustomFontStyles style) const;   // returns the default material if `style` has none

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    struct FontStyleFallbackSolution {
        CustomFontStyles style = CustomFontStyles::Default;
        std::string fontStyle;

        void Describe(Engine::Fields& fields);
    };
    const std::string* Find(CustomFontStyles style) const;

    std::vector<FontStyleFallbackSolution> fallbackSolutions;
};

}  // namespace Corvex
