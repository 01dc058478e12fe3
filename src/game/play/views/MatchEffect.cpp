#include "game/play/views/MatchEffect.h"

#include "engine/scene/ComponentTypes.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(MatchEffect)

void MatchEffect::ShowMatchEffectSelf(const MatchEffectData&, bool) {}
void MatchEffect::ShowDartEffectSelf(const MatchEffectData&) {}
void MatchEffect::ShowBonusScoreAndWatermarkEffectSelf(const MatchEffectData&) {}
void MatchEffect::ShowScoreAndWatermarkEffectSelf(const ScoreAndWatermarkEffectData&) {}
float MatchEffect::GetDuration(float) const { return 0; }
float MatchEffect::GetMatchEffectUndoDuration() const { return 0; }
void MatchEffect::UpdateTileWatermarkSkin() {}

}  // namespace Corvex::Zuzivaz
