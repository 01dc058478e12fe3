#pragma once

#include "engine/graphics/Image.h"
#include "game/words/TournamentTypes.h"

namespace Corvex::Zuzivaz {

// The badge of a league. If a rank leads to promotion or relegation, shows the badge of the new league with an arrow.
class LeagueBadge : public Engine::Component {
public:
    void Init(TournamentTypes type, int league, int rank);   // `rank` starts at 1; -1 if there is none

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Image> badgeRenderer, arrowRenderer;
};

}  // namespace Corvex::Zuzivaz
