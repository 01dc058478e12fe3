#pragma once

#include "engine/graphics/Image.h"
#include "game/words/TournamentTypes.h"

namespace Corvex::Zuzivaz {

// The badge of a league. For a rank that will rise or fall it is that of the league to come, with an arrow.
class LeagueBadge : public Engine::Component {
public:
    void Init(TournamentTypes type, int league, int rank);   // rank from 1; -1: none

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Image> badgeRenderer, arrowRenderer;
};

}  // namespace Corvex::Zuzivaz
