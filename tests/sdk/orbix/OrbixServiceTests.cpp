#include "sdk/orbix/OrbixService.h"

#include <gtest/gtest.h>

#include "engine/platform/Files.h"
#include "engine/platform/Platform.h"
#include "engine/platform/Preferences.h"
#include "sdk/Folder.h"
#include "sdk/common/injection/CommonInjector.h"

namespace Vantor::OrbixSdk {
namespace {

namespace fs = std::filesystem;

struct Native : IOrbixNative {
    std::string GetOrbix() override { return orbix; }
    void PutOrbix(const std::string& newOrbix) override { orbix = newOrbix; }
    std::string orbix;
};

class OrbixServiceTests : public testing::Test {
protected:
    OrbixServiceTests() { Engine::Files::SetDataFolder(folder.path); }

    OrbixService Start() const { return {folder.path / "sdk" / "orbix", native}; }

    const CommonSdk::Folder folder;
    const std::shared_ptr<Native> native = std::make_shared<Native>();
};

TEST_F(OrbixServiceTests, ExistingDeviceIdIsReused) {
    const std::string made = Start().GetOrbix();
    EXPECT_EQ(made.size(), 36);
    EXPECT_EQ(native->orbix, made);
    native->orbix = "other";
    EXPECT_EQ(Start().GetOrbix(), made);

    const auto forget = [&] { Engine::Files::Write(folder.path / "sdk" / "orbix", ""); };
    forget();
    EXPECT_EQ(Start().GetOrbix(), "other");
    forget();
    Engine::Preferences::SetText("mirex.orbix", "legacy");
    EXPECT_EQ(Start().GetOrbix(), "legacy");
    Engine::Preferences::Delete("mirex.orbix");
    EXPECT_EQ(Start().GetOrbix(), "legacy");
    EXPECT_EQ(native->orbix, "other");

    OrbixService service = Start();
    const std::string renewed = service.GenerateNewOrbixForTestingOnly();
    EXPECT_NE(renewed, "legacy");
    EXPECT_EQ(Start().GetOrbix(), renewed);
    EXPECT_EQ(native->orbix, renewed);
}

TEST_F(OrbixServiceTests, DamagedIdIsReplaced) {
    const fs::path file = folder.path / "sdk" / "orbix";
    const std::string made = Start().GetOrbix();
    for (const std::string& damage : {std::string("\xff\x01\n"), std::string(5000, 'A')}) {
        Engine::Files::Write(file, damage);
        EXPECT_EQ(Start().GetOrbix(), made);
    }
    fs::remove(file);
    fs::create_directory(file);   // can't be read as a file
    EXPECT_EQ(Start().GetOrbix(), made);

    fs::remove(file);
    native->orbix = "\xff\x01\n";
    EXPECT_EQ(Start().GetOrbix().size(), 36);
}

TEST_F(OrbixServiceTests, DeviceIdExistsEvenIfItCannotBeSaved) {
    Engine::Files::Write(folder.path / "sdk", "no folder");
    OrbixService service = Start();
    const std::string made = service.GetOrbix();
    EXPECT_EQ(made.size(), 36);
    EXPECT_EQ(service.GetOrbix(), made);
}

TEST_F(OrbixServiceTests, LogServiceReceivesTheDeviceId) {
    const std::string& orbix = OrbixService::GetService().GetOrbix();
    EXPECT_EQ(orbix, Engine::Platform::GetDeviceId());
    const auto services = CommonSdk::CommonInjector::GetOrCreate()->GetServices();
    EXPECT_EQ(services->commonContext->GetContextFuture().GetValue().at("orbix"), orbix);
}

}  // namespace
}  // namespace Vantor::OrbixSdk
