#pragma once

#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/ManagersToCome.h"
#include "game/state/Backend.h"
#include "game/state/StateTest.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex {

// Notes what goes to analytics.
class AnalyticsSpy : public AnalyticsDataDispatching::AnalyticsDataDispatcher {
public:
    void FireItemReceived(const AnalyticsDataDispatching::AnalyticsItemReceivedData& data,
                          AnalyticsDataDispatching::AnalyticsFireMode mode) override {
        items.push_back(data);
    }

    void FireLambdaStarted(const AnalyticsDataDispatching::AnalyticsLambdaData& data,
                           AnalyticsDataDispatching::AnalyticsFireMode) override {
        calls += data.arn + " started, ";
    }
    void FireLambdaEnded(const AnalyticsDataDispatching::AnalyticsLambdaData& data,
                         AnalyticsDataDispatching::AnalyticsFireMode) override {
        calls += data.arn + (data.success.value() ? " succeeded, " : " failed, ");
    }
    void FireLambdaSkipped(const AnalyticsDataDispatching::AnalyticsLambdaData& data,
                           AnalyticsDataDispatching::AnalyticsFireMode) override {
        calls += data.arn + " skipped, ";
    }

    std::vector<AnalyticsDataDispatching::AnalyticsItemReceivedData> items;
    std::string calls;   // of the backend
};

// A player in a world of three cities: one with three gates, and two short ones.
class PlayerTest : public StateTest {
protected:
    PlayerTest();
    ~PlayerTest() override;

    void MakeHub();   // as at the start of the program

    GameConfigurationWrapper& GetConfiguration() {
        return *hub->FindManager<GameConfigBehaviour>()->GetGameConfiguration();
    }
    UserProgress& GetProgress() { return hub->GetProgress(); }
    LevelSetting& GetLevel(int world, int level) { return GetProgress().GetLevel({world, level}); }

    static void Step(double seconds = 0.02);

    Engine::Handle<UserDataBehaviour> hub;
    Engine::Handle<AnalyticsSpy> analytics;
    Engine::Handle<Backend> backend;
    Engine::Handle<LeaderboardBehaviour> leaderboard;
};

}  // namespace Corvex
