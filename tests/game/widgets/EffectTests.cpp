#include "engine/core/Clock.h"
#include "engine/graphics/Image.h"
#include "game/events/streak/StreakEventBalloonCollect.h"
#include "game/foundation/commands/CommandQueue.h"
#include "game/foundation/commands/Commands.h"
#include "game/maps/NewLevelStar.h"
#include "game/spare/TrailDotBehaviour.h"
#include "game/widgets/ScreenTest.h"
#include "game/widgets/effects/SnowGlobeItem.h"
#include "game/widgets/effects/StageBannerBehaviour.h"
#include "game/widgets/effects/TextEffectBehaviour.h"

namespace Corvex {
namespace {

TEST_F(ScreenTest, SnowGlobeLookDependsOnTheNumberOfRetries) {
    auto& shown = Show("<object name='Globe' extends='SnowGlobe'/>");
    const auto globe = shown.Find("Globe")->GetComponent<SnowGlobeItem>();
    const auto animator = globe->GetComponent<Engine::Animator>();
    constexpr std::pair<int, std::string_view> looks[] = {{0, "Gold"}, {1, "Silver"}, {2, "Wood"}, {9, "Wood"}};
    for (auto& [retryCount, look] : looks) {
        EXPECT_TRUE(globe->HasLookFor(retryCount));
        globe->UpdateGlobe(retryCount);
        for (const char* each : {"Gold", "Silver", "Wood"}) {
            EXPECT_EQ(shown.Find(std::string("Globe/Globe/") + each)->IsActive(), each == look) << retryCount;
        }
    }
    globe->ResetContent();
    Frames(40);
    EXPECT_EQ(animator->GetNormalizedTime(), 0);
    globe->PlayObtain();
    Frames(54);
    EXPECT_FLOAT_EQ(animator->GetNormalizedTime(), 1);
}

TEST_F(ScreenTest, TextEffectsDisappearUnlessTheGameIsPaused) {
    const auto& original = *Engine::Templates::Get("TextEffect").GetComponent<TextEffectBehaviour>();
    original.Instantiate({1, 2, 0}, canvas->GetTransform(), "+100", 7);
    const auto effect = Engine::World::Get().FindComponent<TextEffectBehaviour>();
    EXPECT_EQ(effect->GetTransform().GetPosition(), Engine::Vector3(1, 2, 0));
    Engine::Clock::SetScale(0);
    Frames(30);
    EXPECT_TRUE(effect);
    Engine::Clock::SetScale(1);
    Frames(21);
    EXPECT_FALSE(effect);
}

TEST_F(ScreenTest, StageBannersAppearOneAfterAnother) {
    const auto banner = Show("<object name='Banner' extends='StageBanner'/>").GetComponentInChildren<StageBannerBehaviour>();
    const auto text = banner->GetComponentInChildren<Engine::Text>();
    CommandLibrary::CommandQueue queue;
    queue.Enqueue(banner->TriggerIndex(1), banner->TriggerWon());
    const auto run = CommandLibrary::Commands::RunOn(queue, *banner);
    Frames(10);
    EXPECT_EQ(text->GetText(), "STAGE 2");
    Frames(30);
    EXPECT_EQ(text->GetText(), "YOU WON");
    Frames(40);
    EXPECT_FALSE(run.IsRunning());
}

TEST_F(ScreenTest, TrailDotBurstsAtItsTargetAndDisappears) {
    const auto dot = Show("<object name='Dot'><SpriteRenderer/><TrailDotBehaviour trailParticles='Trail' hitParticles='Hit'/>"
                          "<object name='Glow'><SpriteRenderer/></object><object name='Trail'><ParticleEmitter/></object>"
                          "<object name='Hit'><ParticleEmitter/></object></object>").GetComponentInChildren<TrailDotBehaviour>();
    const auto sparks = dot->GetObject().Find("Hit")->GetComponent<Engine::ParticleEmitter>();
    CommandLibrary::Commands::RunOn(dot->FlyToTarget({2, 3, 0}), *dot);
    Frames(9);
    EXPECT_FALSE(dot);
    ASSERT_TRUE(sparks);
    EXPECT_LT(glm::distance(Engine::Vector2(sparks->GetTransform().GetPosition()), {2, 3}), 0.01f);
    Frames(201);
    EXPECT_FALSE(sparks);
}

TEST_F(ScreenTest, EachKindOfStarReportsItsLandingOnce) {
    const auto star = Show("<object extends='NewLevelStar'/>").GetComponentInChildren<NewLevelStar>();
    using Land = void (NewLevelStar::*)(int index, NewLevelStar::Action onHit);
    for (const Land land : {Land(&NewLevelStar::ShowStar), Land(&NewLevelStar::ShowBlueStar), Land(&NewLevelStar::ShowEOCScore)}) {
        for (const int index : {0, 2}) {
            int hits = 0;
            ((*star).*land)(index, [&] { ++hits; });
            Frames(60);
            EXPECT_EQ(hits, 1) << index;
        }
    }
}

TEST_F(ScreenTest, ZPositionHelperMovesObjectsTowardsTheCamera) {
    auto& shown = Show("<object name='Sign' position='100 0'><object name='Label'><ZPositionHelper/></object></object>");
    Frames(2);
    const Engine::Transform& label = shown.Find("Sign/Label")->GetTransform();
    const auto getDistance = [](const Engine::Transform& thing) {
        return glm::distance(thing.GetPosition(), Engine::Camera::GetMain()->GetTransform().GetPosition());
    };
    EXPECT_NEAR(getDistance(*label.GetParent()) - getDistance(label), 0.01f, 0.001f);
}

TEST_F(ScreenTest, SandTextureScrolls) {
    auto& sand = Show("<object name='Sand'><Image material='Scroll'/>"
                      "<SandyShoresTextureOffset meshRenderer='.' speed='0.5 -1'/></object>");
    const auto getPlace = [&] { return sand.GetComponentInChildren<Engine::Image>()->GetMaterial()->GetVector("_MainTex_ST"); };
    const Engine::Vector4 before = getPlace();
    Frames(10);
    EXPECT_LT(glm::distance(getPlace() - before, Engine::Vector4(0, 0, 0.25f, -0.5f)), 0.001f);
}

TEST_F(ScreenTest, BalloonReportsItsArrivalOnce) {
    const auto balloon =
        Show("<object extends='StreakEventBalloonCollect'/>").GetComponentInChildren<Zuzivaz::StreakEventBalloonCollect>();
    int hits = 0;
    for (const bool onMap : {false, true}) {
        balloon->ShowAnim([&] { ++hits; }, onMap);
        Frames(10);
        EXPECT_EQ(hits, onMap);
        Frames(20);
        EXPECT_EQ(hits, onMap + 1);
    }
    balloon->Hide();
    EXPECT_FALSE(balloon->GetObject().IsActive());
}

}  // namespace
}  // namespace Corvex
