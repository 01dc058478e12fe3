#pragma once

#include <array>
#include <string>

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"

namespace Corvex::Zuzivaz {

// A place in a ranking: a medal for the first three, a number for all others.
class RankBadge : public Engine::Component {
public:
    void SetRank(int rankIndex, bool showNegativeRank);   // from 0; "--" below, unless that is shown too
    void SetFontMaterial(const std::string& material, bool applyToMedalText);

    void Describe(Engine::Fields& fields) override;

private:
    Engine::SpriteRef rankGoldImage, rankSilverImage, rankBronzeImage;
    Engine::Handle<Engine::Image> rankImage;
    Engine::Handle<Engine::Text> rankText, medalRankText;
};

}  // namespace Corvex::Zuzivaz
