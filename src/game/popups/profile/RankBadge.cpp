#include "game/popups/profile/RankBadge.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(RankBadge)

void RankBadge::Describe(Engine::Fields& fields) {
    AUTHORED(fields, rankGoldImage, rankSilverImage, rankBronzeImage, rankImage, rankText, medalRankText);
}

// The first three ranks get a medal. rankIndex starts at 0, and is negative for players without a rank. They
// get "--". With showNegativeRank, they get rankIndex + 1 like everybody else, for example "0".
void RankBadge::SetRank(int rankIndex, bool showNegativeRank) {
    const Engine::SpriteRef* const medals[] = {&rankGoldImage, &rankSilverImage, &rankBronzeImage};
    const bool hasMedal = rankIndex >= 0 && rankIndex < static_cast<int>(std::size(medals));
    if (hasMedal) rankImage->SetSprite(*medals[rankIndex]);
    rankImage->GetObject().SetActive(hasMedal);
    rankText->GetObject().SetActive(!hasMedal);
    const bool isRankShown = rankIndex >= 0 || showNegativeRank;
    const std::string rank = isRankShown ? std::to_string(rankIndex + 1) : "--";
    rankText->SetText(rank);
    medalRankText->SetText(rank);
}

void RankBadge::SetFontMaterial(const std::string& material, bool applyToMedalText) {
    rankText->SetFont(material);
    if (applyToMedalText) medalRankText->SetFont(material);
}

}  // namespace Corvex::Zuzivaz
