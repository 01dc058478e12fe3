#include "game/events/EventManager.h"
#include "game/foundation/hub/DataFramework.h"

#include <gtest/gtest.h>

#include "engine/core/Log.h"
#include "engine/input/Input.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Templates.h"
#include "engine/scene/World.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/analytics/records/AppRecords.h"
#include "game/foundation/hub/IStartable.h"
#include "game/foundation/hub/SdkStart.h"
#include "game/play/views/FaceTilePool.h"
#include "game/play/views/FaceTileView.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex {
namespace {

using AnalyticsDataDispatching::AnalyticsDataDispatcher;
using AnalyticsDataDispatching::AnalyticsNavigationData;
using Engine::World;

std::vector<std::string> CollectWarnings(const std::function<void()>& act) {
    std::vector<std::string> warnings;
    const int token =
        Engine::Log::AddListener([&](const std::string& message, const std::string&, Engine::LogType type) {
            if (type != Engine::LogType::Log) warnings.push_back(message);
        });
    act();
    Engine::Log::RemoveListener(token);
    return warnings;
}

}  // namespace

TEST(DataFramework, InstanceIsCreatedOnFirstUse) {
    EXPECT_TRUE(DataFramework::IsNull());
    EXPECT_EQ(CollectWarnings([] { DataFramework::GetInstance(); }), std::vector<std::string>());
    EXPECT_TRUE(DataFramework::IsNotNull());

    const auto hub = DataFramework::GetInstance();
    EXPECT_EQ(hub, DataFramework::GetInstance());
    EXPECT_TRUE(DataFramework::Get<EventManager>());
    EXPECT_EQ(DataFramework::Get<IRunningEvents>(), DataFramework::Get<EventManager>()) << "found by its interface";

    World::Get().LoadScene("Other");
    World::Get().Step(0.1);
    EXPECT_TRUE(hub);

    hub->GetObject().DestroyImmediately();
    EXPECT_TRUE(DataFramework::IsNull());
    EXPECT_TRUE(DataFramework::GetInstance());

    World::Get().Quit();
    World::Get().Step(0.1);
    EXPECT_TRUE(DataFramework::IsNull());
    EXPECT_FALSE(DataFramework::GetInstance());
    EXPECT_TRUE(DataFramework::Get<EventManager>()) << "services may still save something while the game quits";
    World::Reset();
    EXPECT_FALSE(DataFramework::Get<EventManager>());
}

namespace {

std::string story;

template <int number>
class Starter : public Engine::Component, public IStartable {
public:
    Engine::Routine Start() override {
        story += fmt::format("{}+ ", number);
        co_await Engine::NextFrame{};
        if (number == 2) throw std::runtime_error("on purpose");
        story += fmt::format("{}- ", number);
    }
    Engine::Routine LateStart() override {
        story += "late ";
        co_return;
    }
};
using First = Starter<1>;
using Second = Starter<2>;
using Third = Starter<3>;
REGISTER_COMPONENT(First)
REGISTER_COMPONENT(Second)
REGISTER_COMPONENT(Third)

}  // namespace

TEST(DataFramework, ServicesStartOneAfterAnother) {
    Engine::Log::SetPrinting(false);
    const auto tree = Engine::Templates::Parse(R"(
        <object name="Hub">
            <DataFramework services="First, Second, Missing, Third"/> <Third/> <Second/> <First/>
        </object>)");
    Engine::SceneObject::Instantiate(*tree);
    DataFramework::GetInstance()->Init();
    for (int i = 0; i < 20; ++i) World::Get().Step(0.1);
    EXPECT_EQ(story, "1+ 1- 2+ 3+ 3- late late late ");
}

TEST(FaceTilePool, PoolReusesTileViews) {
    const auto pool = DataFramework::Get<Zuzivaz::FaceTilePool>();
    auto& first = pool->GetTile(0);
    auto& last = pool->GetTile(1000);
    EXPECT_EQ(&pool->GetTile(152), &last);
    EXPECT_EQ(&pool->GetTile(0), &first);

    auto& board = Engine::SceneObject::Create("Board");
    last.GetTransform().SetParent(&board.GetTransform());
    last.GetObject().SetActive(true);
    pool->ReturnTiles({last});
    EXPECT_FALSE(last.GetObject().IsActive());
    board.DestroyImmediately();
    EXPECT_EQ(&pool->GetTile(152), &last);

    first.GetObject().DestroyImmediately();
    EXPECT_FALSE(pool->GetTile(0).GetObject().IsActive());
}

TEST(DataFramework, InvalidLogLevelsAreIgnoredWithAWarning) {
    Engine::Log::SetPrinting(false);
    EXPECT_EQ(CollectWarnings([] { AddSdkLogLevels(R"({"a": 1, "b": "much", "c": []})"); }).size(), 2u);
    EXPECT_EQ(CollectWarnings([] { AddSdkLogLevels("{"); }).size(), 1u);
    EXPECT_EQ(CollectWarnings([] { AddSdkLogLevels("[]"); }).size(), 1u);
}

namespace {

void OnScreenViewed(const AnalyticsDataDispatching::AnalyticsEventArgs<AnalyticsNavigationData>& e) {
    story += "viewed " + e.eventData->GetScreenName().value() + ' ';
}

}  // namespace

TEST(ScreenObserver, NewSceneIsReportedToListenersBeforeAnalytics) {
    World::Get().GetActiveScene();
    const auto tree =
        Engine::Templates::Parse(R"(<object><AnalyticsDataDispatcher/><ScreenObserver analytics="."/></object>)");
    const auto& object = Engine::SceneObject::Instantiate(*tree);
    object.GetComponent<AnalyticsDataDispatcher>()->onScreenViewed.Add<&OnScreenViewed>();
    const auto observer = object.GetComponent<ScreenObserver>();
    story.clear();
    observer->activeSceneChanged.Add(
        [](const std::string& from, const std::string& to) { story += from + ">" + to + ' '; });
    observer->SetCurrentSceneName("TitleScene");
    observer->SetCurrentSceneName("TitleScene");
    World::Get().SetActiveScene(World::Get().AddScene("MenuScene"));
    EXPECT_TRUE(story.ends_with(">TitleScene viewed TitleScene TitleScene>MenuScene viewed MenuScene ")) << story;
}

TEST(SetMultiTouch, SecondFingerIsIgnoredUnlessTheFirstOnlyRestsOnTheScreen) {
    const auto getFinger = [] {
        const auto& touches = Engine::Input::GetTouches();
        return touches.size() == 1 ? touches.front().id : -1;
    };
    Engine::SceneObject::Instantiate(*Engine::Templates::Parse(R"(<object><SetMultiTouch enable="false"/></object>)"));
    Engine::Input::Press({1, 1});
    Engine::Input::Move({100, 1});
    World::Get().Step(0.1);
    World::Get().Step(0.1);
    Engine::Input::Press({50, 50}, 1);
    World::Get().Step(0.1);
    EXPECT_EQ(getFinger(), 0);
    Engine::Input::Release({50, 50}, 1);

    for (int frame = 0; frame < 10; ++frame) World::Get().Step(0.1);
    Engine::Input::Press({50, 50}, 1);
    World::Get().Step(0.1);
    World::Get().Step(0.1);
    EXPECT_EQ(getFinger(), 1);
    Engine::Input::Move({200, 200});   // the resting finger no longer counts, even if it moves
    World::Get().Step(0.1);
    EXPECT_EQ(getFinger(), 1);
    Engine::Input::Release({50, 50}, 1);
    Engine::Input::Release({200, 200});
    World::Get().Step(0.1);
    World::Get().Step(0.1);
    EXPECT_TRUE(Engine::Input::GetTouches().empty());
}

}  // namespace Corvex
