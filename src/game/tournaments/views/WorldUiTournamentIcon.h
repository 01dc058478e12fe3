#pragma once

#include "engine/graphics/Image.h"
#include "game/tournaments/TournamentHandler.h"
#include "game/widgets/items/IconElementBehaviour.h"

namespace Corvex {

// Shows the icon of the running tournament, or nothing if no tournament is running.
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
