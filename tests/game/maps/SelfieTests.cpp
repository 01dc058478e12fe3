#include "engine/platform/Files.h"
#include "game/Play.h"
#include "game/device/IShareSheet.h"
#include "game/foundation/hub/DeviceCapabilities.h"
#include "game/maps/MapScroll.h"
#include "game/maps/MapTest.h"
#include "game/maps/city/Landmark.h"
#include "game/state/GamesService.h"
#include "services/phone/FrontCamera.h"
#include "services/phone/PermissionService.h"

namespace Corvex {

// Opens the map at a claimed landmark, and records what the player shares.
class SelfieTest : public MapTest, public IShareSheet {
protected:
    SelfieTest() {
        std::filesystem::remove(Engine::Files::GetDataFolder() / "permissions.json");
        IFrontCamera::instance = std::make_shared<Services::FrontCamera>();
        IPermissionService::instance = std::make_shared<Services::PermissionService>();
        IShareSheet::instance = std::shared_ptr<IShareSheet>(std::shared_ptr<void>(), this);
        IGamesService::instance = games;
        games->isSignedIn = true;
        Reach({0, 32});
        GetProgress().GetWorld(0).GetLandmarks()[0].SetClaimed(true);
        OpenMap();
    }
    ~SelfieTest() override {
        IFrontCamera::instance = nullptr;
        IPermissionService::instance = nullptr;
        IShareSheet::instance = nullptr;
        IGamesService::instance = nullptr;
    }

    void Share(const Message& message) override {
        EXPECT_GT(std::filesystem::file_size(message.picture), 1000u);
        if (isBroken) throw std::runtime_error("no app takes it");
        texts.push_back(message.text);
    }
    void AskForSelfie(const char* answerToPhone) {
        const auto& landmark = map->GetLandmark(0);
        MapScroll& scroll = *map->GetComponent<MapScroll>();
        scroll.GetContent().SetAnchoredPosition({0, scroll.GetOffsetOf(landmark->GetTransform().GetLocalPosition().y)});
        Step();
        Answer(*landmark, answerToPhone);
    }
    void Answer(const Landmark& landmark, const char* answerToPhone) {
        TapOn(*landmark.GetSelfieButton());
        Step(1);
        TapPopup("Panel/Yes");
        Step(2);   // waits until the permission dialog is open
        TapPopup(answerToPhone);
        Step(3);
    }

    std::vector<std::string> texts;
    bool isBroken = false;
    std::shared_ptr<GamesService> games = std::make_shared<GamesService>();
};

TEST_F(SelfieTest, SelfieCanBeSharedOnceTheCameraIsAllowed) {
    AskForSelfie("Panel/No");
    EXPECT_TRUE(Play::IsShown("PopupMessage"));
    TapPopup("Panel/OkCloseButton");
    Step(1);
    AskForSelfie("Panel/Yes");
    Play::Tap("PopupSelfie/Buttons/Taking/Take");
    Step(1);
    EXPECT_FALSE(IFrontCamera::instance->IsPlaying());
    Play::Tap("PopupSelfie/Buttons/Choosing/Again");
    Step(1);
    Play::Tap("PopupSelfie/Buttons/Taking/Take");
    Step(1);
    Play::Tap("PopupSelfie/Buttons/Choosing/Share");
    Step(4);
    EXPECT_EQ(texts, std::vector<std::string>{"Greetings from Lantern Harbor! I'm here: Lisbon"});
    EXPECT_EQ(games->achievements, std::vector<std::string>{"landmark-selfie"});
    EXPECT_FALSE(Play::IsShown("PopupSelfie"));
    EXPECT_TRUE(Services::PermissionService().IsPermissionGranted(AndroidPermissionsManager::CAMERA_PERMISSION));
}

TEST_F(SelfieTest, SelfieNeedsStoragePermissionOnOldSystems) {
    DataFramework::Get<DeviceCapabilities>()->systemLevel = 23;
    AskForSelfie("Panel/Yes");
    EXPECT_FALSE(Play::IsShown("PopupSelfie"));
    TapPopup("Panel/No");
    Step(3);
    EXPECT_TRUE(Play::IsShown("PopupMessage"));
    TapPopup("Panel/OkCloseButton");
    Step(1);
    AskForSelfie("Panel/Yes");   // only asks for the permission that is still missing
    EXPECT_TRUE(Play::IsShown("PopupSelfie"));
}

TEST_F(SelfieTest, MessageAppearsIfSharingFails) {
    isBroken = true;
    AskForSelfie("Panel/Yes");
    Play::Tap("PopupSelfie/Buttons/Taking/Take");
    Step(1);
    Play::Tap("PopupSelfie/Buttons/Choosing/Share");
    Step(4);
    EXPECT_FALSE(Play::IsShown("PopupSelfie"));
    EXPECT_TRUE(Play::IsShown("PopupMessage"));
    EXPECT_EQ(std::exchange(errors, {}).size(), 1u);
}

}  // namespace Corvex
