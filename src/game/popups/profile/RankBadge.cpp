#include "game/popups/profile/RankBadge.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(RankBadge)

void RankBadge::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, rankGoldImage, rankSilverImage, rankBronzeImage, rankImage, rankText, medalRankText);
}

// Shows the rank of a player or a club in a list. `rankIndex` is 0 for the best, and negative for those without a rank. They get
// "--", unless `showNegativeRank` asks for a number. At the moment, no list does that.
void RankBadge::SetRank(int rankIndex, bool showNegativeRank) {
    const Engine::SpriteRef* const medals[] = {&rankGoldImage, &rankSilverImage, &rankBronzeImage};   // for the best three
    const bool hasMedal = rankIndex >= 0 && rankIndex < static_cast<int>(std::size(medals));
    if (hasMedal) rankImage->SetSprite(*medals[rankIndex]);
    rankImage->GetObject().SetActive(hasMedal);
    rankText->GetObject().SetActive(!hasMedal);
    const bool hasRank = rankIndex >= 0;
    const std::string rank = hasRank || showNegativeRank ? std::to_string(rankIndex + 1) : "--";
    rankText->SetText(rank);
    medalRankText->SetText(rank);   // the number on the medal
}

void RankBadge::SetFontMaterial(const std::string& material, bool applyToMedalText) {
    rankText->SetFont(material);
    if (applyToMedalText) medalRankText->SetFont(material);
}

}  // namespace Corvex::Zuzivaz
