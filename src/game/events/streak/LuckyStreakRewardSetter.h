#pragma once

#include <vector>

#include "engine/graphics/Image.h"

namespace Corvex::Zuzivaz {

// Shows a picture for each reward of the current lucky streak.
class LuckyStreakRewardSetter : public Engine::Component {
public:
    static Engine::SpriteRef FindPicture(const std::string& booster);   // null for unknown boosters

    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override;

private:
    std::vector<Engine::Handle<Engine::Image>> rewardImages;
};

}  // namespace Corvex::Zuzivaz
