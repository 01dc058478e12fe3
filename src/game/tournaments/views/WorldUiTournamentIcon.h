#pragma once

#include "engine/graphics/Image.h"
#include "game/tournaments/TournamentHandler.h"
#include "game/widgets/items/IconElementBehaviour.h"

namespace Corvex {

// An icon that stands for the tournament that runs. None does: there is no icon.
class WorldUiTournamentIcon : public IconElementBehaviour {
public:
    void SetSelected(bool selected) override;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnStart() override;

private:
    void Show();

    Engine::Handle<Engine::Image> iconRenderer, outlineRenderer, glowRenderer;
    bool isSelected = false;
};

}  // namespace Corvex
