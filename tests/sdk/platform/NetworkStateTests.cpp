#include "sdk/common/platform/NetworkState.h"

#include <gtest/gtest.h>

#include "engine/core/Clock.h"
#include "engine/platform/Platform.h"
#include "sdk/common/platform/TimeFunctions.h"

using namespace std::chrono_literals;

namespace Vantor::CommonSdk {
namespace {

class NetworkStateTests : public testing::Test {
protected:
    NetworkStateTests() {
        Engine::Clock::Stop();
        Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
        network.onNetworkStateChange.Add([this](bool isOnline) { changes.push_back(isOnline); });
        EXPECT_TRUE(network.CheckOnline(host));
    }

    void Fail(int times) {
        while (times-- > 0) network.NetworkFailed(host);
    }

    const std::string host = "analytics.example.com";
    NetworkState network{5, 10s, 60s};
    std::vector<bool> changes;
};

TEST_F(NetworkStateTests, FiveFailuresTakeTheHostOfflineForAMinute) {
    Fail(4);
    EXPECT_TRUE(network.CheckOnline(host));
    Fail(2);
    EXPECT_EQ(changes, (std::vector{true, false}));
    Engine::Clock::Advance(60);
    EXPECT_FALSE(network.CheckOnline(host));
    Engine::Clock::Advance(0.001);
    EXPECT_TRUE(network.CheckOnline(host));
    EXPECT_EQ(changes, (std::vector{true, false, true}));
}

TEST_F(NetworkStateTests, FailingHostDoesNotAffectOtherHosts) {
    Fail(5);
    EXPECT_FALSE(network.CheckOnline(host));
    EXPECT_TRUE(network.CheckOnline("names.example.com"));
}

TEST_F(NetworkStateTests, OldFailuresDontCount) {
    Fail(4);
    Engine::Clock::Advance(10.001);
    Fail(4);
    EXPECT_TRUE(network.CheckOnline(host));
}

TEST_F(NetworkStateTests, MissingNetworkDoesNotChangeTheHostsState) {
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::NotReachable);
    EXPECT_FALSE(network.CheckOnline(host));
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
    EXPECT_TRUE(network.CheckOnline(host));
    EXPECT_EQ(changes, (std::vector{true}));
}

TEST(TimeFunctionsTests, TimeZoneOffsetsAreTruncatedToSeconds) {
    EXPECT_EQ(TimeFunctions([] { return -210min; }).GetTimeZoneOffsetSeconds(), -12600);
    EXPECT_EQ(TimeFunctions([] { return 90900ms; }).GetTimeZoneOffsetSeconds(), 90);
    EXPECT_EQ(TimeFunctions().GetTimeZoneOffsetSeconds(), std::nullopt);
}

}  // namespace
}  // namespace Vantor::CommonSdk
