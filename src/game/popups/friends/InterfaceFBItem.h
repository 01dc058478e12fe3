#pragma once

#include <vector>

#include "engine/graphics/Image.h"
#include "engine/ui/Button.h"
#include "game/popups/profile/LeaderboardRankEntry.h"

namespace Corvex::Zuzivaz {

class LevelData;

// A player's card in the ranking of a level, with their score and stars.
class InterfaceFBItem : public LeaderboardRankEntry {
public:
    void UpdateWithData(const LevelData& level, const RankingUserProfile& newEntry);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    std::vector<Engine::Handle<Engine::Image>> stars;
    Engine::SpriteRef ownBGSprite, friendBGSprite;
    Engine::Handle<Engine::Image> background;
    Engine::Handle<Engine::Button> profileButton;
};

}  // namespace Corvex::Zuzivaz
