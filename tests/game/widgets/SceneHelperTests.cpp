#include "engine/platform/Resources.h"
#include "game/ads/IInterstitialAdIntegration.h"
#include "game/spare/SkeletonAnimation.h"
#include "game/widgets/ScreenTest.h"
#include "game/widgets/layout/SafeAreaAsset.h"

namespace Corvex {
namespace {

TEST_F(ScreenTest, SafeAreaIsCorrectedForKnownScreens) {
    const auto asset = Show(R"(<SafeAreaAsset><safeAreaMarginAdjustments>
        <screen resolution="1080 2340" top="30" bottom="20"/></safeAreaMarginAdjustments></SafeAreaAsset>)")
                           .GetComponent<SafeAreaAsset>();
    constexpr struct {
        Engine::Vector2 screen;
        float lower, height, correctLower, correctHeight;
    } screens[] = {
        {{1080, 2340}, 50, 2200, 20, 2250},
        {{1080, 2340}, 10, 2330, 0, 2340},
        {{1080, 2340}, 0, 2340, 0, 2340},
        {{1080, 2400}, 50, 2200, 50, 2200},
    };
    for (auto& [screen, lower, height, correctLower, correctHeight] : screens) {
        Engine::Screen::SetSize(screen);
        Engine::Screen::SetSafeArea({{0, lower}, {screen.x, height}});
        EXPECT_EQ(asset->GetSafeArea(), (Engine::Rect{{0, correctLower}, {screen.x, correctHeight}}));
    }
}

TEST_F(ScreenTest, ObjectsAreInactiveWhileOffScreen) {
    auto& shown = Show("<object name='Eye' size='50 50'><Image/><DisableIfNotVisisble parentGo='../Part'/></object>"
                       "<object name='Part'/>");
    const auto eye = shown.Find("Eye"), part = shown.Find("Part");
    EXPECT_TRUE(part->IsActive());
    eye->GetTransform().SetAnchoredPosition({0, 2000});
    Frames();
    EXPECT_FALSE(part->IsActive());
    eye->GetTransform().SetAnchoredPosition({0, 680});   // the lower part of the object is now on the screen
    Frames();
    EXPECT_TRUE(part->IsActive());
}

TEST_F(ScreenTest, AnimationSeriesStopsAtStepsWithoutAutomaticTransition) {
    const auto folder = std::filesystem::temp_directory_path() / ("steps-" + std::to_string(getpid()));
    std::filesystem::create_directories(folder / "animations");
    std::ofstream(folder / "animations/Steps.xml")
        << "<animation><clip name='Rest' length='0.2'/><clip name='A' length='0.2'/>"
           "<clip name='B' length='0.2' loops='true'/><clip name='C' length='0.2'/></animation>";
    Engine::Resources::SetFolders({folder});
    auto& shown = Show(R"(<Animator animation="Steps"/><SkeletonAnimationAdditionBehaviour><steps>
        <step animation="A" automaticTransition="true"/><step animation="B"/><step animation="C"/></steps>
        </SkeletonAnimationAdditionBehaviour>)");
    const auto series = shown.GetComponent<Skeletal::SkeletonAnimationAdditionBehaviour>();
    const auto stateAfter = [&](int frames) {
        Frames(frames);
        return shown.GetComponent<Engine::Animator>()->GetState();
    };
    EXPECT_EQ(stateAfter(0), "A");
    EXPECT_EQ(stateAfter(5), "B");
    EXPECT_EQ(stateAfter(20), "B");
    series->QueueNextAnimations();
    EXPECT_EQ(stateAfter(6), "C");
    series->QueueNextAnimations();
    EXPECT_EQ(stateAfter(6), "C");
    series->Reset();
    EXPECT_FALSE(shown.IsActive());
    shown.SetActive(true);
    EXPECT_EQ(stateAfter(0), "A");
    std::filesystem::remove_all(folder);
}

struct Advertiser : Ads::IInterstitialAdIntegration {
    std::function<void(Ads::InterstitialResult)> callback;
    void ShowAd(const std::string&, std::function<void(Ads::InterstitialResult)> call) override { callback = call; }
    bool AllowShow() const override { return true; }
    bool IsLoading() const override { return false; }
    bool IsLoaded() const override { return true; }
    bool IsShowingAd() const override { return bool(callback); }
    void LoadAd() override {}
    void DestroyLoadedAds() override {}
};

TEST(InterstitialAds, WaitingForAnAdEndsWithAnyResult) {
    for (auto& [result, name] : Engine::GetEnumNames<Ads::InterstitialResult>()) {
        Advertiser advertiser;
        const auto wait = Ads::IInterstitialAdIntegrationExtensions::ShowAdAndWait(advertiser, "Level");
        EXPECT_FALSE(wait.condition());
        advertiser.callback(result);
        EXPECT_TRUE(wait.condition()) << name;
    }
}

}  // namespace
}  // namespace Corvex
