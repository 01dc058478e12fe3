#include "game/accounts/MoveTest.h"
#include "game/ads/consent/CmpUtils.h"
#include "game/ads/consent/ConsentTroubles.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/AnalyticsLevelData.h"
#include "game/analytics/sinks/IFacebookEvents.h"
#include "game/analytics/sinks/IFirebase.h"
#include "services/collector/Collector.h"
#include "services/partners/Measurers.h"

namespace Corvex {
namespace {

// What partners have kept for themselves.
class Recorder {
public:
    // Those who count what he does, by name.
    static std::string TakeMeasured() {
        std::string names;
        const auto take = [&](const char* name, auto& calls) {
            if (!std::exchange(calls, {}).empty()) names += std::string(names.empty() ? "" : " ") + name;
        };
        take("Firebase", dynamic_cast<Services::Measurer&>(*IFirebase::instance).calls);
        take("Facebook", dynamic_cast<Services::Measurer&>(*IFacebookEvents::instance).calls);
        take("Adjust", dynamic_cast<Services::Measurer&>(*IAdjust::instance).calls);
        take("Collector", Services::Collector::Get().boxes);
        return names;
    }
};

// Somebody in Europe.
class PrivacyTest : public MoveTest {
protected:
    PrivacyTest() { ConsentTroubles::Get().country = "DE"; }
    ~PrivacyTest() override { ConsentTroubles::Get() = {}; }

    void Arrive(const std::string& phone, const char* answer = nullptr) {
        TurnOn(phone);
        if (answer) {
            ASSERT_TRUE(StepUntil([] { return Play::IsShown("ConsentScreen/Question"); }));
            Play::Tap(fmt::format("ConsentScreen/Question/{}", answer));
        }
        ASSERT_TRUE(StepUntil([] { return DataFramework::Get<GameConfigLoader>()->GetServerConfigurationsReceived(); }));
        Settle();
        EXPECT_FALSE(Play::IsShown("ConsentScreen"));
    }
    static void ChangeMind(const char* answer) {
        DataFramework::Get<CmpUtils>()->ShowSecondLayer();
        Wait(0.5);
        Play::Tap(fmt::format("ConsentScreen/Services/{}", answer));
        Wait(0.5);
    }
    std::string Measure() {   // who hears of a level
        Recorder::TakeMeasured();
        DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>()->FireLevelStarted(
            AnalyticsDataDispatching::AnalyticsLevelData().SetAbsoluteNumber(3));
        Wait(12);   // events wait for each other
        return Recorder::TakeMeasured();
    }
};

constexpr const char* everybody = "Firebase Facebook Adjust Collector";

}  // namespace

TEST_F(PrivacyTest, NobodyMeasuresWhoRefusesIt) {
    Arrive("phone", "Deny");
    EXPECT_EQ(Recorder::TakeMeasured(), "") << "nor what he did before";
    EXPECT_EQ(Measure(), "");
    Arrive("phone");
    EXPECT_EQ(Measure(), "") << "nor after the next start";
    ChangeMind("Accept");
    EXPECT_EQ(Measure(), everybody);
    ChangeMind("Deny");
    EXPECT_EQ(Measure(), "");
}

}  // namespace Corvex
