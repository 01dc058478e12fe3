#include "engine/ui/Layout.h"
#include "game/spare/PoolManager.h"
#include "game/spare/RewardCollectionItem.h"
#include "game/spare/SceneEffects.h"
#include "game/spare/ScreenFitting.h"
#include "game/spare/TextFitter.h"
#include "game/spare/ToastNotification.h"
#include "game/widgets/ScreenTest.h"
#include "game/widgets/scroll/ItemList.h"
#include "game/widgets/scroll/ScrollViewExtended.h"
#include "game/widgets/scroll/Strips.h"
#include "game/widgets/sorting/SortingOrders.h"

namespace Corvex {
namespace {

using Engine::SceneObject;
using Engine::Vector2;

Vector2 GetPlace(SceneObject& shown, std::string_view name) { return shown.Find(name)->GetTransform().GetLocalPosition(); }

TEST_F(ScreenTest, SortingOrderFollowsAnimationsAndOtherCanvases) {
    auto& shown = Show(R"(<object name="Star"><SpriteRenderer sortingOrder="7"/><OrderLayerAnimationAccessor/></object>
        <object name="Below"><Canvas sortingOrder="10"/></object>
        <object name="Above"><Canvas/><CanvasOrderLayerOffsetter referenceCanvas="../Below" offset="2"/></object>)");
    const auto star = shown.Find("Star")->GetComponent<Engine::SpriteRenderer>();
    EXPECT_EQ(star->GetSortingOrder(), 7);
    for (const auto& [animated, order] : {std::pair{2.5f, 2}, {3.5f, 4}, {-0.5f, 0}, {1.49f, 1}}) {
        auto accessor = shown.Find("Star")->GetComponent<OrderLayerAnimationAccessor>();
        *static_cast<float*>(Engine::FieldList(*accessor).Find("orderLayer")->address) = animated;
        Frames();
        EXPECT_EQ(star->GetSortingOrder(), order) << animated;
    }
    shown.Find("Star")->GetComponent<OrderLayerAnimationAccessor>()->SetEnabled(false);
    EXPECT_EQ(star->GetSortingOrder(), 7);

    shown.Find("Below")->GetComponent<Engine::Canvas>()->sortingOrder = 30;
    Frames();
    EXPECT_EQ(shown.Find("Above")->GetComponent<Engine::Canvas>()->sortingOrder, 32);
}

TEST_F(ScreenTest, StripWrapsAroundIfEnoughItemsAreActive) {
    auto& shown = Show(R"(<object name="Strip" size="400 100">
        <ItemScroller speed="100" extendedMargin="50" minActiveChildrenForScroll="2"/>
        <object name="First" position="-249 0"/><object name="Second"/></object>)");
    Frames(3);
    EXPECT_GT(GetPlace(shown, "Strip/First").x, 200);
    EXPECT_LT(GetPlace(shown, "Strip/Second").x, 0);
    const float stopped = GetPlace(shown, "Strip/Second").x;
    shown.Find("Strip/First")->SetActive(false);
    Frames(3);
    EXPECT_EQ(GetPlace(shown, "Strip/Second").x, stopped);
}

TEST_F(ScreenTest, FlexibleScrollViewTakesTheSpareWidth) {
    auto& shown = Show(R"(<object name="Row" size="500 100"><HorizontalLayout controlsWidth="true"/>
        <object name="List" size="100 100"><ScrollViewExtended/></object><object name="Other" size="100 100"/></object>)");
    const auto view = shown.Find("Row/List")->GetComponent<UI::ScrollViewExtended>();
    EXPECT_EQ(view->GetFlexibleWidth(), -1);
    view->SetFlexibleWidth(1);
    Frames();
    EXPECT_EQ(view->GetTransform().GetSize().x, 400);
}

TEST_F(ScreenTest, GlidingListStopsAtItsTop) {
    auto& shown = Show(R"(<object name="List" size="600 800"><ScrollView content="Rows"/>
        <ItemList itemAnchor="Rows" lockingRectTransform="."/>
        <object name="Rows" anchor="top" pivot="0.5 1" size="600 3000"/></object>)");
    shown.Find("List")->GetComponent<Engine::ScrollView>()->velocity = {0, 2000};   // after a swipe
    Frames(4);
    shown.Find("List")->GetComponent<UI::ScrollView>()->ScrollToTop();
    Frames(4);
    EXPECT_EQ(shown.Find("List/Rows")->GetTransform().GetAnchoredPosition().y, 0);
}

TEST_F(ScreenTest, CurvedLayoutBendsARowAroundItsCenter) {
    auto& shown = Show(R"(<CurvedLayoutAddOn objects="A/In, B/In, C/In" curveFactor="5" yOffset="10"/>
        <object name="A"><object name="In"/></object><object name="B"><object name="In"/></object>
        <object name="C"><object name="In"/></object>)");
    constexpr std::tuple<const char*, float, float> rows[] = {{"A/In", -10, 355}, {"B/In", 0, 0}, {"C/In", -10, 5}};
    for (const auto& [name, height, tilt] : rows) {
        EXPECT_EQ(GetPlace(shown, name).y, height) << name;
        EXPECT_NEAR(shown.Find(name)->GetTransform().GetLocalEuler().z, tilt, 0.01f) << name;
    }
}

TEST_F(ScreenTest, FrameFitsItsTextWithinItsLimits) {
    auto& shown = Show(R"(<object name="Frame" size="10 10"><object name="Text"><Text wraps="false" markup="Some words here"/>
        <TextFitter textContext=".." minSize="200 80" maxSize="400 80" borders="40 20" preferredFontSize="40"/>
        </object></object>)");
    const auto fitter = shown.Find("Frame/Text")->GetComponent<TextFitter>();
    const float widthInTemplate = shown.Find("Frame")->GetTransform().GetSize().x;
    const auto getWidth = [&](const char* text) {
        fitter->ChangeText(text);
        return shown.Find("Frame")->GetTransform().GetSize().x;
    };
    EXPECT_EQ(getWidth("I"), 200);
    EXPECT_EQ(getWidth("The longest of all messages that anybody ever sent"), 400);
    const float middle = getWidth("Some words here");
    EXPECT_TRUE(middle > 200 && middle < 400) << middle;
    EXPECT_EQ(widthInTemplate, middle);
    EXPECT_EQ(shown.Find("Frame/Text")->GetTransform().GetSize().x, middle - 40);
}

TEST_F(ScreenTest, PoolReusesFreeCopiesAndGrowsIfAllAreBusy) {
    auto& shown = Show(R"(<object name="Bird"/>
        <object name="Pool"><PoolManager objectsToPreload="../Bird" objectsToPreloadTimes="2"/></object>)");
    (void)shown;
    SceneObject& first = PoolManager::GetNextObject("Bird", true);
    SceneObject& second = PoolManager::GetNextObject("Bird", true);
    SceneObject& third = PoolManager::GetNextObject("Bird", true);
    EXPECT_EQ((std::set{&first, &second, &third}.size()), 3u);
    PoolManager::RemoveObject(first);
    EXPECT_EQ(&PoolManager::GetNextObject("Bird", true), &first);
    EXPECT_THROW(PoolManager::GetNextObject("Whale", true), std::out_of_range);
}

TEST_F(ScreenTest, ToastsStackUpAndFadeOut) {
    auto& shown = Show("<ToastNotification/>");
    const auto toasts = shown.GetComponent<ToastNotification>();
    toasts->DisplayToast("short", 0.5);
    toasts->DisplayToast("long", 3);
    EXPECT_EQ(shown.GetChildren()[1]->GetTransform().GetAnchoredPosition().y, 40);
    Frames(32);
    ASSERT_EQ(shown.GetChildren().size(), 1u);
    EXPECT_EQ(shown.GetChildren()[0]->GetTransform().GetAnchoredPosition().y, 0);
    EXPECT_NEAR(shown.GetChildren()[0]->GetComponent<Engine::Text>()->GetAlpha(), 1 - 1.6f / 3, 0.05f);
}

TEST_F(ScreenTest, RewardCounterIsHiddenWhileItIsZero) {
    auto& shown = Show(R"(<RewardCollectionItem amountText="Box/Text" icon="Box/Icon" container="Box"/>
        <object name="Box"><object name="Text"><Text/></object><object name="Icon"><Image/></object></object>)");
    const auto item = shown.GetComponent<RewardCollectionItem>();
    for (const int amount : {3, 0, 12}) {
        item->SetAmount(amount);
        EXPECT_EQ(item->GetContainer().IsActive(), amount != 0);
        EXPECT_EQ(shown.Find("Box/Text")->GetComponent<Engine::Text>()->GetText(), std::to_string(amount));
    }
    item->SetIcon(Engine::Sprite::Find("popups/help"));
    EXPECT_EQ(shown.Find("Box/Icon")->GetTransform().GetSize(), item->GetIcon()->size);
}

TEST_F(ScreenTest, MaterialAnimationOnlyAffectsItsOwnImages) {
    auto& shown = Show(R"(<MiniTournamentMaterialAnimation playAnimation="true" propertyName="_Width" a="0.7" images="A, B"/>
        <object name="A"><Image material="Shine"/></object><object name="B"><Image material="Shine"/></object>)");
    const auto getMaterial = [&](const char* name) { return shown.Find(name)->GetComponent<Engine::Image>()->GetMaterial(); };
    const auto first = getMaterial("A");
    Frames();
    EXPECT_EQ(getMaterial("A"), first) << "the material must only be copied once";
    EXPECT_EQ(getMaterial("B")->GetFloat("_Width"), 0.7f);
    EXPECT_NE(Engine::Material::Find("Shine")->GetFloat("_Width"), 0.7f);
}

TEST_F(ScreenTest, LandmarksEmitParticlesForMatchesAndFailures) {
    auto& shown = Show(R"(<LandmarkParticles matchParticles="Match" matchFailParticles="Fail"/>
        <object name="Match"><ParticleEmitter/></object><object name="Fail"><ParticleEmitter/></object>)");
    int matched = 0, failed = 0;
    shown.Find("Match")->GetComponent<Engine::ParticleEmitter>()->born.Add([&](int count) { matched += count; });
    shown.Find("Fail")->GetComponent<Engine::ParticleEmitter>()->born.Add([&](int count) { failed += count; });
    shown.GetComponent<LandmarkParticles>()->PlayMatchParticles(3);
    shown.GetComponent<LandmarkParticles>()->PlayMatchFailParticles(2);
    EXPECT_EQ(matched, 3);
    EXPECT_EQ(failed, 2);
}

TEST_F(ScreenTest, RenderTextureCameraFollowsTheMainCamera) {
    auto& shown = Show(R"(<object name="Eye" size="50 50"><Camera/><RenderTextureEffect cullingMask="Popups"/></object>
        <object name="View" size="50 50"><CameraView camera="../Eye"/></object>)");
    const auto effect = shown.Find("Eye")->GetComponent<RenderTextureEffect>();
    const auto own = shown.Find("Eye")->GetComponent<Engine::Camera>(), main = Engine::Camera::GetMain();
    effect->SetActive(true);
    main->orthographicSize = 3;
    main->GetTransform().SetPosition({2, 1, 0});
    Frames(2);   // the canvas moves together with the camera
    EXPECT_EQ(own->orthographicSize, 3);
    EXPECT_EQ(own->GetTransform().GetPosition(), main->GetTransform().GetPosition());
    EXPECT_NE(own->layers.bits, main->layers.bits);
    effect->SetActive(false);
    EXPECT_FALSE(own->IsEnabled());
}

}  // namespace
}  // namespace Corvex
