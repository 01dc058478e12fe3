#include "engine/core/Clock.h"
#include "game/widgets/ScreenTest.h"
#include "game/widgets/effects/SnowGlobeItem.h"
#include "game/widgets/effects/TextEffectBehaviour.h"

namespace Corvex {
namespace {

TEST_F(ScreenTest, TheSnowGlobeLooksLikeTheNumberOfRetries) {
    auto& shown = Show("<object name='Globe' extends='SnowGlobe'/>");
    const auto globe = shown.Find("Globe")->GetComponent<SnowGlobeItem>();
    const auto animator = globe->GetComponent<Engine::Animator>();
    constexpr std::pair<int, std::string_view> looks[] = {{0, "Gold"}, {1, "Silver"}, {2, "Wood"}, {9, "Wood"}};
    for (auto& [retryCount, look] : looks) {
        EXPECT_TRUE(globe->IsRetryCountSupported(retryCount));
        globe->UpdateGlobe(retryCount);
        for (const char* each : {"Gold", "Silver", "Wood"}) {
            EXPECT_EQ(shown.Find(std::string("Globe/Globe/") + each)->IsActive(), each == look) << retryCount;
        }
    }
    globe->ResetContent();
    Step(40);
    EXPECT_EQ(animator->GetNormalizedTime(), 0);
    globe->PlayObtain();
    Step(54);
    EXPECT_FLOAT_EQ(animator->GetNormalizedTime(), 1);
}

TEST_F(ScreenTest, TextEffectsGoByThemselvesUnlessTheGameStandsStill) {
    const auto& original = *Engine::Templates::Get("TextEffect").GetComponent<TextEffectBehaviour>();
    original.Instantiate({1, 2, 0}, canvas->GetTransform(), "+100", 7);
    const auto effect = Engine::World::Get().FindComponent<TextEffectBehaviour>();
    EXPECT_EQ(effect->GetTransform().GetPosition(), Engine::Vector3(1, 2, 0));
    Engine::Clock::SetScale(0);
    Step(30);
    EXPECT_TRUE(effect);
    Engine::Clock::SetScale(1);
    Step(21);
    EXPECT_FALSE(effect);
}

}  // namespace
}  // namespace Corvex
