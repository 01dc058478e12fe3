#include <gmock/gmock.h>

#include "game/foundation/commands/Commands.h"

namespace CommandLibrary {
namespace {

using testing::ElementsAre;

TEST(Ease, CurvesGoThroughTheirKnownPoints) {
    struct { const char* name; CommandEase ease; double t, value; } const points[] = {
        {"InExpo", Ease::InExpo(), 0, 0.0009765625},
        {"OutExpo", Ease::OutExpo(), 1, 0.9990234375},
        {"InOutExpo", Ease::InOutExpo(), 1, 0.99951171875},
        {"InSin", Ease::InSin(), 0.5, 0.2928932188134524},
        {"OutSin", Ease::OutSin(), 0.5, 0.7071067811865476},
        {"InOutSin", Ease::InOutSin(), 0.25, 0.1464466094067262},
        {"InCirc", Ease::InCirc(), 0.5, 0.1339745962155614},
        {"InBounce", Ease::InBounce(), 0, 0},
        {"InBounce", Ease::InBounce(), 0.5, 0.234375},
        {"OutBounce", Ease::OutBounce(), 0.5, 0.765625},
        {"InElastic", Ease::InElastic(), 0.5, -0.015625},
        {"InElastic", Ease::InElastic(), 0.9, -0.25},
        {"OutElastic", Ease::OutElastic(), 0.5, 1.015625},
        {"Elastic", Ease::Elastic(0.5, 0.3), 0.9, -0.25},
        {"InBack", Ease::InBack(), 0.5, 0.025},
        {"OutBack", Ease::OutBack(), 0.5, 0.975},
        {"InHermite", Ease::InHermite(), 0.5, 0.375},
        {"Smooth", Ease::Smooth(), 0.25, 0.15625},
        {"RoundStep", Ease::RoundStep(4), 0.625, 0.5},
        {"CeilStep", Ease::CeilStep(4), 0.01, 0.25},
        {"FloorStep", Ease::FloorStep(4), 0.99, 0.75},
        {"SequentialComposite", Ease::SequentialComposite({Ease::Linear(), Ease::InQuad()}), 0.75, 0.625},
        {"SequentialComposite", Ease::SequentialComposite({Ease::Linear(), Ease::InQuad()}), 1, 1},
        {"ChainComposite", Ease::ChainComposite({Ease::InCubic(), Ease::InQuad()}), 0.5, 1.0 / 64},
        {"AverageComposite", Ease::AverageComposite({Ease::Linear(), Ease::InQuad()}), 0.5, 0.375},
        {"WeightedComposite", Ease::WeightedComposite(1, {}, 2, Ease::InQuad(), 1, {}), 0.5, 0.375},
    };
    for (const auto& [name, ease, t, value] : points) EXPECT_NEAR(ease(t), value, 1e-12) << name << " at " << t;
    EXPECT_EQ(Ease::InBounce(), Ease::InBounce());
    EXPECT_THROW(Ease::RoundStep(0), std::out_of_range);
}

// Returns the value after each of the frames.
template <class T>
std::vector<T> Watch(const CommandDelegate& tween, const Ref<T>& reference, std::vector<double> frames) {
    std::vector<T> values;
    for (double time : frames) {
        tween(time);
        values.push_back(reference.GetValue());
    }
    return values;
}

const std::vector<double> quarters = {0.25, 0.25, 0.25, 0.25};

TEST(Tween, TweenSetsEachStepAndReturnsUnusedTime) {
    const Ref<float> value = Ref<float>::Create(0);
    const CommandDelegate tween = Commands::ChangeTo(value, 10, 1);
    value.SetValue(2);   // the tween hasn't begun yet, so it starts from this value
    EXPECT_THAT(Watch(tween, value, quarters), ElementsAre(4, 6, 8, 10));

    double time = 1.5;
    EXPECT_TRUE(Commands::ChangeTo(value, 20, 1)(time));
    EXPECT_EQ(value.GetValue(), 20);
    EXPECT_DOUBLE_EQ(time, 0.5);
    EXPECT_TRUE(Commands::ChangeTo(value, 0, 0, Ease::OutExpo())(time));
    EXPECT_FLOAT_EQ(value.GetValue(), 20 * 0.0009765625f);
    EXPECT_DOUBLE_EQ(time, 0.5);
}

TEST(Tween, TweensStartFromTheCurrentValue) {
    const Ref<float> value = Ref<float>::Create(8);
    EXPECT_THAT(Watch(Commands::ChangeFrom(value, 0, 1), value, quarters), ElementsAre(2, 4, 6, 8));
    const CommandDelegate twice = Commands::Repeat(2, Commands::ChangeBy(value, 4, 0.5));
    EXPECT_THAT(Watch(twice, value, quarters), ElementsAre(10, 12, 14, 16));
    EXPECT_THAT(Watch(Commands::ScaleBy(value, 2, 1), value, quarters), ElementsAre(20, 24, 28, 32));
    EXPECT_THAT(Watch(Commands::ChangeTo(Ref<float>(), 2, 1), Ref<float>(), quarters), ElementsAre(0, 0, 0, 0));
}

TEST(Tween, EffectsOfParallelTweensAddUp) {
    const Ref<float> value = Ref<float>::Create(3);
    Watch(Commands::Parallel(Commands::ChangeBy(value, 10, 1), Commands::ChangeBy(value, 1, 0.5)), value, quarters);
    EXPECT_FLOAT_EQ(value.GetValue(), 14);
    Watch(Commands::Parallel(Commands::ScaleBy(value, 0.5f, 1), Commands::ScaleBy(value, 4, 0.5)), value, quarters);
    EXPECT_FLOAT_EQ(value.GetValue(), 28);
}

TEST(Tween, ScaleTweenCanPassThroughZero) {
    const Ref<Vector2> value = Ref<Vector2>::Create({3, 4});
    EXPECT_THAT(Watch(Commands::ScaleBy(value, {-1, 1}, 1), value, quarters),
                ElementsAre(Vector2(1.5f, 4), Vector2(0, 4), Vector2(-1.5f, 4), Vector2(-3, 4)));
}

TEST(Tween, IntegersAreRoundedAwayFromZero) {
    const Ref<int> value = Ref<int>::Create(0);
    EXPECT_THAT(Watch(Commands::ChangeTo(value, 3, 1), value, quarters), ElementsAre(1, 2, 2, 3));
    EXPECT_THAT(Watch(Commands::ChangeBy(value, -6, 1), value, quarters), ElementsAre(2, 0, -2, -3));
    const CommandDelegate tooFar = Commands::ChangeTo(Ref<short>::Create(0), 2, 1, [](double) { return 20000; });
    EXPECT_THROW(Watch(tooFar, value, {1}), std::overflow_error);
}

TEST(Tween, TweenFollowsAnEndValueThatChanges) {
    const Ref<Vector3> value = Ref<Vector3>::Create({0, 0, 0}), end = Ref<Vector3>::Create({1, 0, 0});
    const CommandDelegate tween = Commands::ChangeTo(value, end, 1);
    Watch(tween, value, {0.5});
    end.SetValue({7, 8, 9});
    EXPECT_THAT(Watch(tween, value, {0.5}), ElementsAre(Vector3(7, 8, 9)));
}

TEST(Tween, TweenOfARectangleOvershootsOnlyInSize) {
    const Ref<Rect> rect = Ref<Rect>::Create({{0, 0}, {2, 2}});
    const CommandEase beyond = [](double t) { return 2 * t; };
    EXPECT_THAT(Watch(Commands::ChangeTo(rect, {{9, -1}, {4, 4}}, 1, beyond), rect, {0.25, 0.75}),
                ElementsAre(Rect{{4.5f, -0.5f}, {3, 3}}, Rect{{8, -2}, {6, 6}}));
}

TEST(Tween, AnglesTurnInTheRequestedDirection) {
    struct { RotationType type; std::vector<float> angles; } const cases[] = {
        {RotationType::Shortest, {360, 370}}, {RotationType::Left, {180, 10}},
    };
    for (const auto& [type, angles] : cases) {
        const Ref<float> angle = Ref<float>::Create(350);
        EXPECT_EQ(Watch(Commands::RotateTo(angle, 10, 1, {}, type), angle, {0.5, 0.5}), angles);
    }
    const CommandDelegate toTheRight = Commands::RotateTo(Ref<float>(), 10, 1, {}, RotationType::Right);
    EXPECT_THROW(Watch(toTheRight, Ref<float>(), {1}), std::logic_error);
}

TEST(Tween, RotationsAreMultipliedOnTheRight) {
    const Quaternion start = Engine::FromEuler({30, 0, 0}), quarter = Engine::FromEuler({0, 0, 90});
    const Ref<Quaternion> rotation = Ref<Quaternion>::Create(start);
    Watch(Commands::RotateBy(rotation, quarter, 1), rotation, {0.3, 0.3, 0.4});
    EXPECT_NEAR(std::abs(glm::dot(rotation.GetValue(), start * quarter)), 1, 1e-6);
    Watch(Commands::RotateFrom(rotation, -quarter, 1), rotation, {0.3, 0.7});
    EXPECT_NEAR(std::abs(glm::dot(rotation.GetValue(), start * quarter)), 1, 1e-6);
}

TEST(Tween, TweensCanUseCustomInterpolators) {
    struct Letters : IInterpolator<char> {
        char Interpolate(char start, char end, double t) const override {
            return static_cast<char>(start + (end - start) * t);
        }
    };
    const Ref<char> letter = Ref<char>::Create('a');
    const auto letters = std::make_shared<Letters>();
    EXPECT_THAT(Watch(Commands::ChangeTo(letter, 'e', letters, 1), letter, quarters), ElementsAre('b', 'c', 'd', 'e'));
    letter.SetValue('i');
    EXPECT_THAT(Watch(Commands::ChangeFrom(letter, 'a', letters, 1), letter, {0.5, 0.5}), ElementsAre('e', 'i'));
}

}  // namespace
}  // namespace CommandLibrary
