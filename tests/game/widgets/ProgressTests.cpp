#include "game/foundation/commands/Commands.h"
#include "game/spare/SpriteGroupAlpha.h"
#include "game/spare/SpriteProgress.h"
#include "game/widgets/ScreenTest.h"
#include "game/widgets/progress/ProgressBar.h"
#include "game/widgets/sprites/SpriteGroup.h"

namespace Corvex::Zuzivaz {
namespace {

using CommandLibrary::CommandQueue;

class Progress : public ScreenTest {
protected:
    void SetUp() override {
        Engine::Log::SetPrinting(false);
        object = Show("<object name='Bar' extends='ProgressBar'><ProgressBarWithText animationSpeed='3'/></object>")
                     .Find("Bar");
        bar = object->GetComponent<ProgressBarWithText>();
        image = object->Find("Fill")->GetComponent<Engine::Image>();
        text = object->Find("Label")->GetComponent<Engine::Text>();
    }

    Engine::Handle<Engine::SceneObject> object;
    Engine::Handle<ProgressBarWithText> bar;
    Engine::Handle<Engine::Image> image;
    Engine::Handle<Engine::Text> text;
};

TEST_F(Progress, BarShowsItsValueAndMaximum) {
    constexpr struct {
        int value, max;
        const char* caption;
        float fill;
    } counts[] = {{3, 10, "3 / 10", 0.3f}, {12, 10, "12 / 10", 1}, {0, 0, "0 / 0", 0}, {2, 0, "2 / 0", 0}};
    for (auto& count : counts) {
        bar->UpdateProgress(count.value, count.max);
        EXPECT_EQ(text->GetText(), count.caption);
        EXPECT_FLOAT_EQ(image->GetFillAmount(), count.fill);
    }
}

TEST_F(Progress, TextCountsAlongWithTheBar) {
    constexpr struct {
        int from, to;
        const char* captions[4];   // after 0, 1, 2 and 3 seconds
        float halfway, end;
    } runs[] = {
        {3, 6, {"4 / 10", "5 / 10", "6 / 10", "6 / 10"}, 0.45f, 0.6f},
        {6, 3, {"5 / 10", "4 / 10", "3 / 10", "3 / 10"}, 0.45f, 0.3f},
        {10, 12, {"10 / 10", "10 / 10", "10 / 10", "10 / 10"}, 1, 1},
    };
    for (auto& run : runs) {
        bar->UpdateProgress(run.from, 10);
        CommandQueue queue;
        queue.Enqueue(bar->AnimateProgress(run.to));
        for (int second = 0; second < 4; ++second) {
            queue.Update(second == 0 ? 0 : 0.5);
            if (second == 2) EXPECT_NEAR(image->GetFillAmount(), run.halfway, 1e-5);
            if (second != 0) queue.Update(0.5);
            EXPECT_EQ(text->GetText(), run.captions[second]);
        }
        EXPECT_NEAR(image->GetFillAmount(), run.end, 1e-5);
        EXPECT_TRUE(queue.IsDone());
    }

    CommandQueue queue;
    queue.Enqueue(bar->AnimateProgressOneStep(4));
    queue.Update(0);
    EXPECT_EQ(text->GetText(), "4 / 10");
    EXPECT_FLOAT_EQ(image->GetFillAmount(), 1);
    queue.Enqueue(bar->AnimateProgressOneStep(11));
    queue.Update(10);
    EXPECT_EQ(text->GetText(), "0 / 10");
    EXPECT_FLOAT_EQ(image->GetFillAmount(), 0);
}

TEST_F(Progress, SpriteProgressShowsItsFinalValueAfterTheAnimation) {
    auto& shown = Show("<SpriteProgress maskTrans='Mask' progressText='Text'/>"
                       "<object name='Mask'/><object name='Text'><Text/></object>");
    const auto progress = shown.GetComponent<SpriteProgress>();
    const auto& mask = shown.Find("Mask")->GetTransform();
    const auto caption = shown.Find("Text")->GetComponent<Engine::Text>();
    progress->SetProgress(12, 10);
    EXPECT_EQ(caption->GetText(), "10 / 10");
    EXPECT_FLOAT_EQ(mask.GetLocalScale().x, 1.2f);
    progress->SetProgress(1, 0);
    EXPECT_EQ(mask.GetLocalScale().x, 0);

    progress->SetProgress(0, 10);
    CommandQueue queue;
    queue.Enqueue(CommandLibrary::Commands::Parallel(progress->AnimateProgressCommands(7, 10, 40)));
    queue.Update(20);
    EXPECT_EQ(caption->GetText(), "3 / 10");
    queue.Update(20);
    EXPECT_EQ(caption->GetText(), "7 / 10");
    EXPECT_FLOAT_EQ(mask.GetLocalScale().x, 0.7f);
}

TEST_F(Progress, SpriteGroupsLimitOrMultiplyTheOpacityOfTheirParts) {
    auto& shown = Show("<SpriteGroup/><SpriteGroupAlpha enabled='false'/>"
                       "<object name='A'><SpriteRenderer/></object><object name='B'><Text alpha='0.4'/></object>");
    const auto expect = [&](float a, float b) {
        EXPECT_FLOAT_EQ(shown.Find("A")->GetComponent<Engine::Graphic>()->GetAlpha(), a);
        EXPECT_FLOAT_EQ(shown.Find("B")->GetComponent<Engine::Graphic>()->GetAlpha(), b);
    };
    const auto group = shown.GetComponent<SpriteGroup>();
    group->FindMembersAndFadeIn();
    Frames(8);
    expect(1, 0.4f);
    group->SetAlpha(0.7f);
    expect(0.7f, 0.4f);
    group->Disable();
    Frames(8);
    expect(0, 0);
    group->SetAlpha(1);

    const auto multiplied = shown.GetComponent<SpriteGroupAlpha>();
    multiplied->SetEnabled(true);
    multiplied->alpha = 0.5f;
    Frames();
    expect(0.5f, 0.2f);
}

}  // namespace
}  // namespace Corvex::Zuzivaz
