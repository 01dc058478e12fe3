#pragma once

#include <vector>

#include "engine/graphics/Image.h"

namespace Corvex::Zuzivaz {

// Shows what the lucky streak of these days brings, one picture for each of its rewards.
class LuckyStreakRewardSetter : public Engine::Component {
public:
    static Engine::SpriteRef FindPicture(const std::string& booster);   // none for an unknown one

    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override;

private:
    std::vector<Engine::Handle<Engine::Image>> rewardImages;
};

}  // namespace Corvex::Zuzivaz
