#include <gmock/gmock.h>

#include <thread>

#include <unicode/locid.h>

#include "engine/core/Clock.h"
#include "engine/platform/Platform.h"
#include "engine/scene/World.h"
#include "game/Lives.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/hub/SdkStart.h"
#include "game/state/StateTest.h"
#include "sdk/common/logging/Logger.h"
#include "services/Services.h"
#include "services/logs/LogService.h"

namespace Corvex {
namespace {

using Engine::World;
using Services::LogService;
using testing::HasSubstr;
using Vantor::CommonSdk::Logger;
using Vantor::CommonSdk::LoggerManager;

const Logger& sdk = LoggerManager::GetLogger("Vantor.AuthSdk.AuthService");

// Sends log messages of an SDK through the game to the log service.
class SdkStartTests : public StateTest {
protected:
    SdkStartTests() {
        Services::Install();
        Engine::Clock::Stop();
    }

    static void Wait(double seconds) {
        for (double passed = 0; passed < seconds; passed += 0.05) World::Get().Step(0.05);
    }

    // Returns the SDK's messages that the service has received, as "text*count, ".
    static std::string TakeArrived() {
        std::string arrived;
        for (auto& batch : std::exchange(LogService::Get().batches, {})) {
            EXPECT_EQ(batch["context"]["analyticsGameName"], DataFramework::GetGameName());
            for (auto& entry : batch["logs"]) {
                if (entry["category"] != "Vantor.AuthSdk.AuthService") continue;
                arrived += fmt::format("{}*{}, ", entry["message"].get<std::string>(), entry["visits"].get<int>());
            }
        }
        return arrived;
    }
};

TEST_F(SdkStartTests, RepeatedErrorOfAnSdkArrivesOnceWithItsCount) {
    DataFramework::GetInstance();
    for (int i = 0; i < 100; ++i) sdk.Error("refused");
    sdk.Info("fine");
    Wait(1);
    EXPECT_EQ(TakeArrived(), "refused*100, ");
    EXPECT_THAT(TakeLog(), HasSubstr("Vantor.AuthSdk.AuthService.TestBody"));

    AddSdkLogLevels(R"({"Vantor.AuthSdk": 2})");
    sdk.Info("fine");
    sdk.Debug("too much");
    Wait(1);
    EXPECT_EQ(TakeArrived(), "fine*1, ");
}

// The language of the system may be unknown. Messages must arrive anyway.
TEST_F(SdkStartTests, MessagesArriveWithAnySystemLanguage) {
    UErrorCode status = U_ZERO_ERROR;
    const icu::Locale usual = icu::Locale::getDefault();
    for (const char* language : {"jp_JP", "cz_CZ", "ber_MA"}) {
        World::Reset();
        icu::Locale::setDefault(icu::Locale(language), status);
        DataFramework::GetInstance();
        Wait(0.1);
        sdk.Error(language);
        Wait(1);
        EXPECT_EQ(TakeArrived(), std::string(language) + "*1, ");
    }
    icu::Locale::setDefault(usual, status);
}

TEST_F(SdkStartTests, FirstErrorAlreadyHasItsContext) {
    DataFramework::GetInstance();
    Wait(0.1);
    sdk.Error("refused");
    Wait(1);
    ASSERT_FALSE(LogService::Get().batches.empty());
    EXPECT_THAT(LogService::Get().batches[0]["logs"].dump(), HasSubstr("popupStack"));
}

TEST_F(SdkStartTests, RejectedMessagesAreSentLaterEvenAfterAKill) {
    EXPECT_TRUE(RunUntilKilled([&] {   // the service doesn't answer, then returns errors, until the game is killed
        DataFramework::GetInstance();
        LogService::Get().simulatedTroubles.isSilent = true;
        sdk.Error("first");
        Wait(10);
        LogService::Get().simulatedTroubles = {.status = 500};
        Wait(60);
        sdk.Error("second");
        World::Get().SetPaused(true);
        raise(SIGKILL);
    }));

    DataFramework::GetInstance();
    LogService::Get().simulatedTroubles.status = 500;
    Wait(5);
    LogService::Get().simulatedTroubles = {};
    Wait(40);
    EXPECT_EQ(TakeArrived(), "first*1, second*1, ");
    EXPECT_TRUE(std::filesystem::is_empty(folder / "com.vantor.mirex" / "Logger"));
}

}  // namespace
}  // namespace Corvex
