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

// Tells how texts of downloaded content are lettered: by the styles of assets/fonts, which come with the game.
class AddressablesFontStylesFallbackManager : public Engine::Component {
public:
    std::string GetMaterial(CustomFontStyles style) const;   // that of Default if it has none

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
