#pragma once

#include <array>
#include <string>

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"

namespace Corvex::Zuzivaz {

// Shows a rank: a medal for the first three ranks, a number for all others.
class RankBadge : public Engine::Component {
public:
    // rankIndex starts at 0. Negative values are shown as "--", unless showNegativeRank is true.
    void SetRank(int rankIndex, bool showNegativeRank);
    void SetFontMaterial(const std::string& material, bool applyToMedalText);

    void Describe(Engine::Fields& fields) override;

private:
    Engine::SpriteRef rankGoldImage, rankSilverImage, rankBronzeImage;
    Engine::Handle<Engine::Image> rankImage;
    Engine::Handle<Engine::Text> rankText, medalRankText;
};

}  // namespace Corvex::Zuzivaz
