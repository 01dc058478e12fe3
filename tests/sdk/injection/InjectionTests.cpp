#include <gmock/gmock.h>

#include "engine/core/Clock.h"
#include "engine/platform/Files.h"
#include "engine/scene/World.h"
#include "sdk/Folder.h"
#include "sdk/common/injection/ServiceInjector.h"
#include "sdk/executor/Frames.h"

namespace Vantor::CommonSdk {
namespace {

class InjectionTests : public testing::Test {
protected:
    InjectionTests() {
        Engine::Files::SetDataFolder(folder.path);
        settings->SetApplicationLocale("fr-CA");
    }
    const Folder folder;
    const LogLines lines;
    const std::shared_ptr<CommonSettings> settings = CommonSettings::Create("com.example.game");
};

struct IGreeter {
    virtual ~IGreeter() = default;
    virtual std::string Greet() = 0;
};
struct Greeter : IGreeter {
    explicit Greeter(std::string text) : text(std::move(text)) { ++alive; }
    ~Greeter() override { --alive; }
    std::string Greet() override { return text; }

    const std::string text;
    static inline int alive = 0;
};
struct GreeterSettings : ServiceSettings {
    GreeterSettings() : ServiceSettings("greeter", "v1") {}
};
class GreeterInjector : public ConfigurableServiceInjector<IGreeter, GreeterSettings> {
public:
    explicit GreeterInjector(std::shared_ptr<GreeterSettings> settings)
        : ConfigurableServiceInjector(std::move(settings), [this] {
              return std::make_shared<Greeter>(serviceSettings->GetServiceEndpoint().GetText());
          }) {}

    using ConfigurableServiceInjector::services;
};

TEST_F(InjectionTests, ServiceIsCreatedOnFirstUseAndSharesCommonServices) {
    EXPECT_THROW(ScopedService::Get<IGreeter>(), std::runtime_error);
    EngineCommonService::Init(settings);
    std::shared_ptr<GreeterInjector> injector;
    int created = 0;
    const auto init = [&] {
        ScopedService::Init<IGreeter>([&] {
            ++created;
            return injector = std::make_shared<GreeterInjector>(std::make_shared<GreeterSettings>());
        });
    };
    init();
    init();
    EXPECT_EQ(created, 1);
    EXPECT_EQ(Greeter::alive, 0);   // the service is created on first use
    EXPECT_EQ(ScopedService::Get<IGreeter>().Greet(), "https://greeter-com.example.game-prd.services.localhost/v1");
    EXPECT_EQ(injector->services, EngineCommonService::GetServices());
    EXPECT_EQ(injector->services->settings, settings);
    int runs = 0;
    Engine::Clock::Stop();
    injector->services->timerTaskFactory->Create(50, [&] { ++runs; });
    Engine::World::Get().Step(0.04);
    EXPECT_EQ(runs, 0);
    Engine::World::Get().Step(0.04);
    EXPECT_EQ(runs, 1);

    EngineCommonService::Dispose();
    EXPECT_THROW(EngineCommonService::GetServices(), std::runtime_error);
    init();   // the services of the new scope have default settings
    EXPECT_EQ(created, 2);
    EXPECT_NE(injector->services->settings, settings);
}

TEST_F(InjectionTests, SecondInitIsIgnoredUntilTheScopeIsReset) {
    EngineCommonService::Init(settings);
    EngineCommonService::Init(CommonSettings::Create("other"));
    EXPECT_EQ(EngineCommonService::GetServices()->settings, settings);
    Scope::ResetDefault();   // as if the game had been restarted
    EngineCommonService::Init(CommonSettings::Create("other"));
    EXPECT_EQ(EngineCommonService::GetServices()->settings->mirexGameId, "other");
}

TEST_F(InjectionTests, SharedServicesWorkWithTheEngine) {
    EngineCommonService::Init(settings);
    const auto services = EngineCommonService::GetServices();
    EXPECT_FALSE(services->httpService.IsMade());
    const auto answer = services->executor->Execute([] { return 7; });
    Engine::World::Get().Step();
    EXPECT_EQ(answer.GetValue(), 7);
    EXPECT_EQ(services->countryCodeProvider->GetCountryCode(), "US");
    EXPECT_EQ(services->commonContext->GetContextFuture().GetValue().at("locale"), "fr-CA");
    EXPECT_GT(services->storage->GetTotal(), services->storage->GetFree());
    services->storageQueueCache->Get<int>("a")->Enqueue(1);
    EXPECT_TRUE(std::filesystem::exists(settings->applicationDataPath / "LocalDictionary"));
    EXPECT_EQ(services->libraryBuildInfo->ForAssembly("Vantor.CommonSdk").version, "1.71.0");
}

struct Plain : IInjector {
    explicit Plain(std::function<void()> init) : init(std::move(init)) {}
    void InternalInit() override { init(); }
    std::function<void()> init;
};

TEST_F(InjectionTests, ScopeIsCurrentWhileItCreatesAnInjector) {
    const auto before = Scope::GetCurrent(), scope = Scope::Create();
    std::shared_ptr<Scope> during;
    scope->GetInjector<Plain>([&] { return std::make_shared<Plain>([&] { during = Scope::GetCurrent(); }); });
    EXPECT_EQ(during, scope);
    EXPECT_EQ(Scope::GetCurrent(), before);

    const auto failing = Scope::Create();
    const auto make = [] { return std::make_shared<Plain>([] { throw std::runtime_error("on purpose"); }); };
    EXPECT_THROW(failing->GetInjector<Plain>(make), std::runtime_error);
    EXPECT_EQ(Scope::GetCurrent(), before);
    EXPECT_TRUE(failing->GetInjector<Plain>());   // the failed injector is kept, and isn't initialized again

    scope->Dispose();
    EXPECT_THROW(scope->GetInjector<Plain>(), std::runtime_error);
    EXPECT_THROW(Scope::SetDefault(scope), std::runtime_error);
}

TEST(LazyTests, FailedInitializationIsRetried) {
    int tries = 0;
    const Lazy<int> lazy([&] {
        if (++tries == 1) throw std::runtime_error("on purpose");
        return tries;
    });
    EXPECT_THROW(lazy.Get(), std::runtime_error);
    EXPECT_FALSE(lazy.IsMade());
    EXPECT_EQ(*lazy + *lazy, 4);
}

}  // namespace
}  // namespace Vantor::CommonSdk
